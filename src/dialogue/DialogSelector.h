#pragma once

#include "dialogue/IDialogParticipant.h"
#include "dialogue/model/Dialog.h"

namespace merivo {

/// Chooses what an NPC talks about: what was not talked about yet, what fits its state, and chance among the rest.
class DialogSelector final : public Shared {
    TYPE(DialogSelector, Shared)
public:
    using CharacterBasedDialogSelector = std::function<Ref<Dialog>(const Ref<IDialogParticipant>&)>;

    explicit DialogSelector(std::vector<Ref<Dialog>> dialogs) : dialogs(std::move(dialogs)) {}

    /// Chooses one and starts it.
    bool SelectDialogFor(const Ref<IDialogParticipant>& participant);
    /// The participant's default dialogue, else the best one that was written for it alone; none without any.
    Ref<Dialog> GetBestDialogFor(const Ref<IDialogParticipant>& participant);
    int RankDialog(const Ref<Dialog>& dialog, const Ref<IDialogParticipant>& participant) const;
    Ref<Dialog> GetRandomDialog(bool includeGroupDialogs);
    /// Makes one of the category the character's default dialogue; each comes once before any comes again.
    Ref<Dialog> OverrideByCategory(const Ref<IDialogParticipant>& character, const std::string& category);

    void AddDialog(const std::string& name, int weight);
    void RemoveDialog(const std::string& dialogName);

    const std::vector<Ref<Dialog>>& GetDialogs() const { return dialogs; }
    Ref<Dialog> GetDialog(std::string_view name) const;
    Ref<Dialog> GetDialog(int id) const;
    Ref<DialogNode> GetDialogNode(int dialogId, int nodeId) const;

    /// Decides in place of the ranking; for whom it gives none the ranking still does.
    const CharacterBasedDialogSelector& DialogSelectionOverride() const { return selectionOverride; }
    void SetDialogSelectionOverride(CharacterBasedDialogSelector value);

private:
    struct DialogsAndCategory {
        std::string category;
        std::vector<int> dialogsIds; ///< those that were given away
    };
    /// Of those with the highest rank, in their order.
    std::vector<Ref<Dialog>> FindBest(const std::vector<Ref<Dialog>>& candidates,
                                      const Ref<IDialogParticipant>& participant) const;

    std::vector<Ref<Dialog>> dialogs;
    CharacterBasedDialogSelector selectionOverride;
    std::vector<DialogsAndCategory> dialogsAndCategories;
};

}
