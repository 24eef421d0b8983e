#pragma once

#include "app/scenario/dialogue/DialogueSelectionView.h"

namespace merivo {

/// Tells how keys get back to the shop, while a control beside it has them; or to the answers of a talk, for somebody
/// who uses keys.
class KeysHint final : public Component {
    TYPE(KeysHint, Component)
    static void Describe(TypeBuilder<KeysHint>& type);

protected:
    void Update() override;

private:
    bool IsNeeded();

    Ref<DialogueSelectionView> answers;
    bool isShown = false, usesKeys = false;
};

}
