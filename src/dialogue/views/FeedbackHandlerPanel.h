#pragma once

#include "binding/Observable.h"
#include "gui/panels/ObservablePanel.h"
#include "model/notifications/FeedbackEventMessage.h"

namespace merivo {

/// Shows the cards that the app says something with, one after the other, each as long as it takes to read.
class FeedbackHandlerPanel final : public ObservablePanel {
    TYPE(FeedbackHandlerPanel, ObservablePanel)
    static void Describe(TypeBuilder<FeedbackHandlerPanel>& type);

public:
    std::string TitleText() const { return titleText; }
    void SetTitleText(std::string value) { titleText.Set(this, std::move(value), "TitleText"); }
    std::string FeedbackText() const { return feedbackText; }
    void SetFeedbackText(std::string value) { feedbackText.Set(this, std::move(value), "FeedbackText"); }
    merivo::Color Color() const { return color; }
    void SetColor(merivo::Color value) { color.Set(this, value, "Color"); }

    /// From the first moment of its coming to the last of its going.
    bool IsVisible() const { return isVisible; }
    /// On the object or below it.
    Ref<ISupervisedPanel> Panel();
    void ShowFeedback(const std::string& feedback, float displaySeconds, const std::string& title,
                      std::optional<merivo::Color> colour = {});

protected:
    void Created() override;
    void Enabled() override { SetSubscriptions(true); }
    void Disabled() override { SetSubscriptions(false); }
    void Update() override;
    void ShowInternal(Transition transition) override;
    void HideInternal(Transition transition) override;

private:
    void SetSubscriptions(bool subscribed);
    void HandleFeedback(const FeedbackEventMessage& message);
    void HandleDialogGone() { Hide(); }
    void HandleHidden();

    DebugLevel debugFilter = DebugLevel::Info;
    StringObservable titleText, feedbackText;
    ColorObservable color{merivo::Color::White()};
    Ref<ISupervisedPanel> panel;
    bool isVisible = false;
    merivo::Color defaultColor, nextColor;
    std::string nextTitle, nextText;
    double hideTime = 0;
};

}
