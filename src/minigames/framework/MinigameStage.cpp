#include "minigames/framework/MinigameStage.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Screen.h"

namespace merivo {

static PerRun<std::vector<IMinigamePlayer*>> minigamePlayers;

void MinigamePlayers::Enlist(IMinigamePlayer& player) {
    Suspend(player);
    minigamePlayers->push_back(&player);
}

void MinigamePlayers::Suspend(IMinigamePlayer& player) { std::erase(*minigamePlayers, &player); }

MinigameStage MinigamePlayers::ChooseStage(const std::vector<Ref<MinigameElementBase>>& elements) {
    auto count = [&](MinigameStage stage) {
        return std::ranges::count_if(elements, [&](auto& element) {
            return std::ranges::any_of(
                *minigamePlayers, [&](auto* player) { return player->Stage() == stage && player->CanPlay(element); });
        });
    };
    const auto panels = count(MinigameStage::Panels), pages = count(MinigameStage::Pages);
    if (panels != pages) return panels > pages ? MinigameStage::Panels : MinigameStage::Pages;
    // In place of a video, panels have a picture at most, and they have no voice.
    const bool isRecorded =
        std::ranges::any_of(elements, [](auto& element) { return element && element->HasRecording(); });
    // Whole panels would be too small to read on a phone that lies on its side.
    const bool isLow = Screen::Size().y < 480 * Screen::Density();
    return isRecorded || isLow || Screen::IsUpright() ? MinigameStage::Pages : MinigameStage::Panels;
}

}
