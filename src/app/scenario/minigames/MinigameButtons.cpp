/*
 * Keeps a pool of quiz elements from which the buttons play one by chance. The pool is filled when
 * a module starts, if universalMinigames names any containers, or by a direct call of
 * SetupUniversalMinigames(), which also shows the buttons. A module reset hides them and empties
 * the pool again.
 */
#include "app/scenario/minigames/MinigameButtons.h"

#include "app/scenario/lifecycle/ModuleEvent.h"
#include "app/scenario/minigames/MinigameManager.h"
#include "engine/core/PerRun.h"
#include "engine/math/Random.h"
#include "engine/scene/SceneObject.h"
#include "foundation/events/EventBus.h"

namespace merivo {

// Holds raw pointers, so a button has to take itself out in Destroyed().
static PerRun<std::vector<MinigameGuiButton*>> allButtons;

void MinigameGuiButton::Describe(TypeBuilder<MinigameGuiButton>& type) {
    type.Method("ButtonPressed", &MinigameGuiButton::ButtonPressed);
}

void MinigameGuiButton::Created() {
    allButtons->push_back(this);
    // Stays hidden until SetGlobalActive(true) reaches it through the list.
    Host().SetActive(false);
}

void MinigameGuiButton::Destroyed() { std::erase(*allButtons, this); }

void MinigameGuiButton::SetGlobalActive(bool value) {
    // Goes through a copy, so that buttons which come or go while objects are switched don't
    // disturb the loop.
    for (auto* button : std::vector(*allButtons)) button->Host().SetActive(value);
}

void MinigameGuiButton::ButtonPressed() { MinigameGuiButtonManager::Instance()->PlayRandomMinigame(); }

void MinigameGuiButtonManager::Describe(TypeBuilder<MinigameGuiButtonManager>& type) {
    type.Field("minigameGuiButtonEnabeled", &MinigameGuiButtonManager::minigameGuiButtonEnabeled)
        .Field("universalMinigames", &MinigameGuiButtonManager::universalMinigames)
        .Method("PlayRandomMinigame", &MinigameGuiButtonManager::PlayRandomMinigame)
        .Method("DisableMinigameGUIButton", &MinigameGuiButtonManager::DisableMinigameGUIButton);
}

void MinigameGuiButtonManager::OnStart() {
    EventBus::Subscribe<ModuleEvent::Started>(Bind<&MinigameGuiButtonManager::HandleStarted>(this));
    EventBus::Subscribe<ModuleEvent::Reset>(Bind<&MinigameGuiButtonManager::ResetSettings>(this));
}

void MinigameGuiButtonManager::EnableMinigameGUIButton(bool enable) {
    Instance()->minigameGuiButtonEnabeled = enable;
    MinigameGuiButton::SetGlobalActive(enable);
}

void MinigameGuiButtonManager::SetupUniversalMinigames(Containers value) {
    EnableMinigameGUIButton(true);
    // Takes over the containers, then adds their elements to the pool; it is ResetSettings() that
    // empties it.
    containers = std::move(value);
    for (auto& container : containers)
        minigames.insert(minigames.end(), container->elements.begin(), container->elements.end());
}

void MinigameGuiButtonManager::SetupUniversalMinigames(const std::vector<std::string>& names) {
    Containers found;
    for (auto& name : names)
        if (auto container = Minigame::GetContainer(name)) found.push_back(container);
    Instance()->SetupUniversalMinigames(std::move(found));
}

std::vector<std::string> MinigameGuiButtonManager::UniversalMinigames() {
    // Asks Exists() first, so that without a manager the answer is an empty list.
    return Exists() ? Instance()->universalMinigames : std::vector<std::string>();
}

void MinigameGuiButtonManager::PlayRandomMinigame() {
    // Once the last element is drawn, a press does nothing.
    if (containers.empty() || minigames.empty()) return;
    auto drawn = minigames.begin() + Random::Range(0, static_cast<int>(minigames.size()));
    // Copied out before erase(), which makes the iterator invalid.
    auto minigame = *drawn;
    minigames.erase(drawn);
    minigamesHistory.push_back(minigame);
    MinigameManager::Play({minigame});
}

void MinigameGuiButtonManager::ResetSettings() {
    // universalMinigames is kept, so the next ModuleEvent::Started can fill the pool again.
    DisableMinigameGUIButton();
    containers.clear();
    minigames.clear();
}

}
