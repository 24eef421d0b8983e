#pragma once

#include "engine/ui/LayoutGroup.h"

namespace merivo::portrait {

/// Two answers side by side. In the end one of them takes the middle of the row, which becomes lower, while the other
/// leaves by its own side.
class ChoiceChainRowLayout final : public LayoutGroup {
    TYPE(ChoiceChainRowLayout, LayoutGroup)
    static void Describe(TypeBuilder<ChoiceChainRowLayout>& type);

public:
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
    float spacing = 0;
    float openHeight = 0, closedHeight = 0; ///< at least
    float closedWidth = 0;                  ///< 0: as before
    Ref<SceneObject> kept;
    float entry = 0, gathering = 0, exit = 0;
    float height = 0; ///< of the answers
};

}
