#pragma once

#include "engine/ui/LayoutGroup.h"

namespace merivo::portrait {

/// Two answers side by side. In the end one of them takes the middle of the row, which becomes lower, while the other
/// leaves by its own side.
class ChoiceChainRowLayout final : public LayoutGroup {
    TYPE(ChoiceChainRowLayout, LayoutGroup)
    static void Describe(TypeBuilder<ChoiceChainRowLayout>& type);

public:
    /// Each pair is that of the left and of the right answer. They are parts of the row that the layout leaves alone.
    void SetAnchors(std::vector<Ref<UiRect>> in, std::vector<Ref<UiRect>> out, Ref<UiRect> middle);
    /// A picture stays as large as it is.
    void SetKept(const Ref<SceneObject>& answer, bool isPicture);

    // How far each way has been gone, from 0 to 1.
    /// From both sides into the row, which opens for them.
    float Entry() const { return entry; }
    void SetEntry(float value) { Set(entry, value); }
    float Gathering() const { return gathering; }
    void SetGathering(float value) { Set(gathering, value); }
    float Exit() const { return exit; }
    void SetExit(float value) { Set(exit, value); }

    void CalculateSize(Axis axis) override;

protected:
    void ArrangeChildren(Axis axis) override;

private:
    float openHeight = 0, closedHeight = 0; ///< at least
    std::vector<Ref<UiRect>> inAnchors, outAnchors;
    Ref<UiRect> middleAnchor;
    Ref<SceneObject> kept;
    bool isPictureKept = false;
    float entry = 0, gathering = 0, exit = 0;
    float height = 0; ///< of the answers
};

}
