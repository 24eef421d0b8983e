/*
 * Tells the bound interface what is being waited for and how far it has come. Show resets the
 * values and opens the panel, each IncrementLoadingPercentage moves the count on by one step, and
 * Hide empties the message and closes the panel.
 */
#include "minigames/portrait/actors/LoadingWindow.h"

#include "engine/ui/Button.h"
#include "gui/panels/FullscreenPanel.h"
#include "minigames/portrait/Util.h"

namespace merivo::portrait {

void LoadingWindow::Describe(TypeBuilder<LoadingWindow>& type) {
    type.Needs<FullscreenPanel>()
        .Field("backgroundButton", &LoadingWindow::backgroundButton)
        .Field("ring", &LoadingWindow::ring)
        .Refers(&LoadingWindow::panel)
        .Property("LoadingMessage", &LoadingWindow::loadingMessage)
        .Property("IsPercentage", &LoadingWindow::isPercentage)
        .Property("IsClickToHide", &LoadingWindow::isClickToHide)
        .Property("LoadingPercentage", &LoadingWindow::loadingPercentage)
        .Method("Hide", &LoadingWindow::Hide);
}

const Ref<ISupervisedPanel>& LoadingWindow::Panel() {
    if (!panel) panel = GetComponent<ISupervisedPanel>();
    return panel;
}

void LoadingWindow::Update() {
    if (ring) Util::TurnRing(*ring);
}

void LoadingWindow::SetLoadingPercentage(float value) {
    // Rounded to whole numbers: 33.3 is shown as "33%".
    loadingPercentage.Set(this, std::to_string(std::lround(value)) + "%");
}

void LoadingWindow::Show(const std::string& message, int max) {
    // Below 1 the old counts stay as they were, and isPercentage says that they don't matter.
    if (max >= 1) {
        maxLoadingAmount = max;
        currentLoadingAmount = 0;
        SetLoadingPercentage(0);
    }
    isPercentage.Set(this, max >= 1);
    isClickToHide.Set(this, false);
    if (backgroundButton) backgroundButton->Clicked().RemoveAllListeners();
    loadingMessage.Set(this, message);
    Panel()->Show();
}

// Needs a Show with at least 1 before it, which sets the divisor. After Show with 4, the first
// call works with 1 of 4.
Promise<> LoadingWindow::IncrementLoadingPercentage() {
    currentLoadingAmount++;
    SetLoadingPercentage(
        Util::GetPercentage(static_cast<float>(currentLoadingAmount), static_cast<float>(maxLoadingAmount)));
    return Promise<>::Resolved();
}

void LoadingWindow::Hide() {
    loadingMessage.Set(this, "");
    Panel()->Hide();
}

}
