#pragma once

#include "binding/Observable.h"
#include "binding/scene/Highlander.h"
#include "engine/promises/Promise.h"

namespace merivo {

class Button;
class ISupervisedPanel;

namespace portrait {

/// Says what a page waits for, such as the people of a dialogue, and how far that is.
class LoadingWindow final : public Highlander<LoadingWindow> {
    TYPE(LoadingWindow, Highlander<LoadingWindow>)
    static void Describe(TypeBuilder<LoadingWindow>& type);

public:
    /// With the number of steps that it counts; below 1 it counts none.
    void Show(const std::string& message, int max);
    void Hide();
    Promise<> IncrementLoadingPercentage();

    std::string LoadingMessage() const { return loadingMessage; }
    /// "25%"
    std::string LoadingPercentage() const { return loadingPercentage; }
    bool IsPercentage() const { return isPercentage; }
    bool IsClickToHide() const { return isClickToHide; }

protected:
    void Update() override;

private:
    void SetLoadingPercentage(float value);
    const Ref<ISupervisedPanel>& Panel();

    Ref<Button> backgroundButton;
    Ref<SceneObject> ring; ///< turns while one waits
    StringObservable loadingMessage, loadingPercentage;
    BoolObservable isPercentage, isClickToHide;
    int maxLoadingAmount = 0, currentLoadingAmount = 0;
    Ref<ISupervisedPanel> panel;
};

}

}
