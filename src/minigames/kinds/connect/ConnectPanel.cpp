/*
 * Checks the pairs, shows the question and hands the halves to the selection view, which runs the
 * round from there. HandleRequest lets the base class go first, because Spawns reads the current
 * element and the items that are already in the view.
 */
#include "minigames/kinds/connect/ConnectPanel.h"

namespace merivo {

void ConnectMinigamePanel::Describe(TypeBuilder<ConnectMinigamePanel>& type) {
    type.Field("questionMediaElementView", &ConnectMinigamePanel::questionMediaElementView)
        .Field("connectSelectionView", &ConnectMinigamePanel::connectSelectionView);
}

bool ConnectMinigamePanel::ValidateElement(const Ref<ConnectMinigameElement>& element, std::string& error) {
    const bool isWhole =
        std::ranges::all_of(element->answers, [](auto& pair) { return pair && pair->left && pair->right; });
    // An empty list would pass the check for whole pairs, so it is asked about first. An empty
    // error means that the element is valid.
    error = element->answers.empty() ? "has no pairs" : isWhole ? "" : "has a pair with one side only";
    return error.empty();
}

Promise<Minigamer::Result> ConnectMinigamePanel::HandleRequest(const Ref<ConnectMinigameElement>& element) {
    auto result = MinigameHandlerPanel::HandleRequest(element);
    PlaySound("TimerStarts");
    connectSelectionView->Spawns(this);
    return result;
}

void ConnectMinigamePanel::OnPopulate(const Ref<ConnectMinigameElement>& element) {
    PlaySound("Fanfare4");
    MediaElement question;
    question.text = element->question;
    questionMediaElementView->PopulateWith(question);
    std::vector<Ref<CompetenceAnswer>> pieces;
    // A pair yields two items, so the view halves its item count to get the number of attempts.
    for (auto& pair : element->answers) pieces.insert(pieces.end(), {pair->left, pair->right});
    connectSelectionView->Populate(
        pieces, {}, [](SelectableConnectMinigameAnswer& piece, auto& answer) { piece.SetMedia(answer->alternative); });
}

}
