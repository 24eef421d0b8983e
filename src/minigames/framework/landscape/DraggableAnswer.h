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
        type.Refers(&DraggableAnswer::onDragStarted)
            .Refers(&DraggableAnswer::onDragged)
            .Refers(&DraggableAnswer::onDragEnded)
            .Refers(&DraggableAnswer::onTapped);
    }

public:
    IEngineEvent<Ref<TItem>>& OnDragStarted() { return onDragStarted; }
    IEngineEvent<Ref<TItem>>& OnDragged() { return onDragged; }
    IEngineEvent<Ref<TItem>>& OnDragEnded() { return onDragEnded; }
    IEngineEvent<Ref<TItem>>& OnTapped() { return onTapped; }

    void OnBeginDrag(PointerData& data) final {
        finger = data.position;
        isHeld = true;
        if (CanBeDragged()) onDragStarted.Invoke(static_cast<TItem*>(this));
    }
    void OnDrag(PointerData& data) final {
        finger = data.position;
        if (!CanBeDragged()) return;
        Vector3 place = Host().Position();
        Host().SetPosition({place.x + data.delta.x, place.y + data.delta.y, 0});
        onDragged.Invoke(static_cast<TItem*>(this));
    }
    void OnEndDrag(PointerData& data) final {
        finger = data.position;
        isHeld = false;
        if (CanBeDragged()) onDragEnded.Invoke(static_cast<TItem*>(this));
    }
    void OnPointerClick(PointerData&) final {
        if (CanBeDragged()) onTapped.Invoke(static_cast<TItem*>(this));
    }

    /// Where the finger is, or was, that drags it. Others may rest on the screen.
    Vector2 Finger() const { return finger; }
    bool IsHeld() const { return isHeld; }

protected:
    virtual bool CanBeDragged() const = 0;

private:
    Event<Ref<TItem>> onDragStarted, onDragged, onDragEnded, onTapped;
    Vector2 finger;
    bool isHeld = false;
};

}
