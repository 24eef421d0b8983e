/*
 * Plays a series of quiz elements on top of a scenario and tells with one bool whether all were
 * fully right. Play() freezes the player, blurs the camera and hands the elements to Minigamer,
 * which reports to HandleMinigameResult(). The promise returned there holds the series back until
 * the pause is over and the panel is hidden. The shared state in series links these steps with
 * ForceEnd(), so only one series can run at a time.
 */
#include "app/scenario/minigames/MinigameManager.h"

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "app/scenario/lifecycle/PlayerFreeze.h"
#include "app/scenario/scene/ScenarioCameras.h"
#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "foundation/events/Requests.h"
#include "foundation/execution/Execute.h"
#include "foundation/logging/Log.h"
#include "minigames/framework/Minigame.h"

namespace merivo {

namespace {

constexpr float BlurTime = 0.8f;
// A wrong answer stays on screen four times as long as a right one, 1 against 0.25.
constexpr double PauseWhenRight = 0.25, PauseWhenWrong = 1;

struct SeriesState {
    bool isPerfect = false;
    bool isAnswered = false; ///< all of the present element
    /// Settled when the pause after an element is over, or with false by who quits then.
    Promise<bool> goesOn = nullptr;
};
PerRun<SeriesState> series;

Promise<bool> Refuse(const std::string& reason) {
    Console::Warning(Log::Class(TypeOf<MinigameManager>(), reason));
    return Promise<bool>::Resolved(false);
}

// The rejection breaks the series off, and Play() turns it into false. The panel is hidden here
// because the pause that would otherwise do it is skipped or cut short.
Promise<> EndEarly(const Ref<MinigameElementResult>& result) {
    if (auto panel = result->Panel(); panel && !result->IsVerticalGames()) panel->Hide();
    return Promise<>::Rejected(CancelledException("Minigame ended early, the user may have quit the scenario."));
}

}

Promise<bool> MinigameManager::Play(const Elements& minigames) {
    if (minigames.empty()) return Refuse("Tried to play minigames, but none were provided");
    // Refused before anything is touched, as the freeze, the blur and the series state belong to
    // the quiz that is running.
    if (Minigamer::HasActiveGame()) {
        Console::Warning("Cannot play minigames when already playing.");
        return Promise<bool>::Resolved(false);
    }
    EventBus::Subscribe<ModuleEvent::Reset>(&MinigameManager::ForceEnd);
    PlayerFreeze::Hold(PlayerFreeze::Reason::Minigame);
    CameraEffects::BlurCamera(true);
    series->isPerfect = true;
    series->isAnswered = false;
    // The order counts: expected exceptions are turned into false first, the general handler logs
    // what is left, and so the last step runs after every outcome and undoes the blur and the
    // freeze.
    return Minigamer::PlayMany(minigames, HandleMinigameResult)
        .Then([] { return series->isPerfect; })
        .Catch<CancelledException>([] { return false; })
        // Whoever refused it has said why.
        .Catch<InvalidMinigameElementException>([] { return false; })
        .Catch<MissingReplyRequestHandlerException>([] { return false; })
        .Catch([](const std::exception_ptr& failure) {
            Console::Exception(failure);
            return false;
        })
        .Then([](bool isPerfect) {
            CameraEffects::BlurCamera(false, BlurTime);
            PlayerFreeze::Release(PlayerFreeze::Reason::Minigame);
            return isPerfect;
        });
}

Promise<bool> MinigameManager::Play(const std::vector<std::string>& minigameResourceIds) {
    Elements elements;
    for (auto& id : minigameResourceIds)
        if (auto element = Minigame::GetMinigameByResourceId(id)) elements.push_back(element);
        else Console::Warning("There is no minigame '" + id + "'.");
    // If no id was known, the list is empty and gets refused there.
    return Play(elements);
}

Promise<bool> MinigameManager::PlayContainer(const std::string& containerResourceId) {
    auto container = Minigame::Containers::GetByResourceId(containerResourceId);
    return container ? PlayContainer(container)
                     : Refuse("There is no minigame container '" + containerResourceId + "'.");
}

Promise<bool> MinigameManager::PlayContainer(const Ref<MinigameContainer>& container) {
    // A missing container becomes an empty list, which Play() refuses with a warning.
    return Play(container ? container->elements : Elements());
}

bool MinigameManager::IsAsking() { return Minigamer::HasActiveGame() && !series->isAnswered; }

void MinigameManager::ForceEnd() {
    if (!Minigamer::HasActiveGame()) return;
    EventBus::Publish(New<MinigameQuitMessage>());
    // No panel plays then, and the rest of the series would go on in the next run.
    if (series->goesOn) series->goesOn.Resolve(false);
}

Promise<> MinigameManager::HandleMinigameResult(const Ref<MinigameElementResult>& result) {
    float percent = result->CorrectPercent();
    Console::Log("Finishing minigame with result.CorrectPercent: " + Value(percent).ToText());
    // Comes before the steps below, so an element that was quit neither counts as answered nor
    // sends MinigameEvent::End.
    if (result->IsForceQuit()) return EndEarly(result);
    series->isAnswered = true;
    // Whoever fails to hear of it, the panel must go.
    Console::Guard(nullptr, [&] { EventBus::Publish(New<MinigameEvent::End>(result->Element(), result)); });
    // This is only ever cleared during a series: results of 100, 75 and 100 make it false in the
    // end.
    if (percent < 100) series->isPerfect = false;
    bool isRight = std::abs(100 - percent) < 0.001f;
    // Each element gets a promise of its own, captured by value, so that a late timer can't settle
    // the one of a later element.
    const Promise<bool> goesOn = series->goesOn = Promise<bool>();
    Execute::Promise::Wait(isRight ? PauseWhenRight : PauseWhenWrong).Then([result, goesOn] {
        // Whoever quit during the pause has settled it with false already, and EndEarly() sees to
        // the panel.
        if (!goesOn.IsPending()) return;
        auto panel = result->Panel();
        goesOn.Follow((panel ? panel->HideP() : Promise<>::Resolved()).Then([] { return true; }));
    });
    return goesOn.Then([result](bool value) {
        // Reset before the next element begins, so that IsAsking() holds for it again.
        series->isAnswered = false;
        return value ? Promise<>::Resolved() : EndEarly(result);
    });
}

}
