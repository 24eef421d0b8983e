#pragma once

#include "minigames/framework/content/MinigameAnswers.h"
#include "minigames/framework/landscape/AnswerList.h"

namespace merivo {

/// An answer that follows the finger. What a tap does is up to its view.
template <class TItem>
class DraggableAnswer : public MediaAlternative<Ref<CompetenceAnswer>>,
                        public IBeginDrag,
                        public IDrag,
                        public IEndDrag {
    TYPE(DraggableAnswer, MediaAlternative<Ref<CompetenceAnswer>>)
    static void Describe(TypeBuilder<DraggableAnswer>& type) {
        type.Refers(&DraggableAnswer::dragStarted)
            .Refers(&DraggableAnswer::dragging)
            .Refers(&DraggableAnswer::dragEnded)
            .Refers(&DraggableAnswer::tapped);
    }

public:
    using ItemEvent = IEngineEvent<Ref<TItem>>;
    ItemEvent& OnTapped() { return tapped; }

    void OnBeginDrag(PointerData& data) final {
        finger = data.position;
        isHeld = true;
        if (CanBeDragged()) dragStarted.Invoke(static_cast<TItem*>(this));
    }
    void OnDrag(PointerData& data) override {
        finger = data.position;
        if (!CanBeDragged()) return;
        Vector3 place = Host().Position();
        Host().SetPosition({place.x + data.delta.x, place.y + data.delta.y, 0});
        dragging.Invoke(static_cast<TItem*>(this));
    }
    void OnEndDrag(PointerData& data) final {
        finger = data.position;
        isHeld = false;
        if (CanBeDragged()) dragEnded.Invoke(static_cast<TItem*>(this));
    }
    void OnPointerClick(PointerData&) final {
        if (CanBeDragged()) tapped.Invoke(static_cast<TItem*>(this));
    }

    /// Where the finger is, or was, that drags it. Others may rest on the screen.
    Vector2 Finger() const { return finger; }
    bool IsHeld() const { return isHeld; }

protected:
    virtual bool CanBeDragged() const = 0;

    // Each kind of answer tells of those that its view needs.
    Event<Ref<TItem>> dragStarted, dragging, dragEnded;

private:
    Event<Ref<TItem>> tapped;
    Vector2 finger;
    bool isHeld = false;
};

}
