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
constexpr double PauseWhenRight = 0.25, PauseWhenWrong = 1;
PerRun<bool> perfectSequence;

Promise<bool> Refuse(const std::string& reason) {
    Console::Warning(Log::Class(TypeOf<MinigameManager>(), reason));
    return Promise<bool>::Resolved(false);
}

}

Promise<bool> MinigameManager::Play(const Elements& minigames) {
    if (minigames.empty()) return Refuse("Tried to play minigames, but none were provided");
    if (Minigamer::HasActiveGame()) {
        Console::Warning("Cannot play minigames when already playing.");
        return Promise<bool>::Resolved(false);
    }
    EventBus::Subscribe<ModuleEvent::Reset>(&MinigameManager::ForceEnd);
    PlayerFreeze::Hold(PlayerFreeze::Reason::Minigame);
    CameraEffects::BlurCamera(true);
    *perfectSequence = true;
    return Minigamer::PlayMany(minigames, HandleMinigameResult)
        .Then([] { return *perfectSequence; })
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
    return Play(elements);
}

Promise<bool> MinigameManager::PlayContainer(const std::string& containerResourceId) {
    auto container = Minigame::Containers::GetByResourceId(containerResourceId);
    return container ? PlayContainer(container)
                     : Refuse("There is no minigame container '" + containerResourceId + "'.");
}

Promise<bool> MinigameManager::PlayContainer(const Ref<MinigameContainer>& container) {
    return Play(container->elements);
}

void MinigameManager::ForceEnd() {
    if (Minigamer::HasActiveGame()) EventBus::Publish(New<MinigameQuitMessage>());
}

Promise<> MinigameManager::HandleMinigameResult(const Ref<MinigameElementResult>& result) {
    float percent = result->CorrectPercent();
    Console::Log("Finishing minigame with result.CorrectPercent: " + Value(percent).ToText());
    if (result->IsForceQuit()) {
        if (auto panel = result->Panel(); panel && !result->IsVerticalGames()) panel->Hide();
        return Promise<>::Rejected(CancelledException("Minigame ended early, the user may have quit the scenario."));
    }
    // Whoever fails to hear of it, the panel must go.
    Console::Guard(nullptr, [&] { EventBus::Publish(New<MinigameEvent::End>(result->Element(), result)); });
    if (percent < 100) *perfectSequence = false;
    bool isRight = std::abs(100 - percent) < 0.001f;
    return Execute::Promise::Wait(isRight ? PauseWhenRight : PauseWhenWrong).Then([result] {
        auto panel = result->Panel();
        return panel ? panel->HideP() : Promise<>::Resolved();
    });
}

}
