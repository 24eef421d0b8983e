#pragma once

#include "binding/Command.h"
#include "engine/drawing/Sprite.h"
#include "engine/promises/Promise.h"
#include "gui/panels/ObservablePanel.h"

namespace merivo {

namespace backend {
struct UserInfo;
}

/// Asks a question that has two answers.
///
///     panel->SetTitle("Welcome back!");
///     panel->GetChoice().Then(this, [this](bool isAccepted) { … });
class AcceptRejectPanel final : public ObservablePanel {
    TYPE(AcceptRejectPanel, ObservablePanel)
    static void Describe(TypeBuilder<AcceptRejectPanel>& type);

public:
    std::string Title() const { return title; }
    void SetTitle(std::string value) { title.Set(this, std::move(value)); }
    std::string Question() const { return question; }
    void SetQuestion(std::string value) { question.Set(this, std::move(value)); }
    std::string AcceptButtonText() const { return acceptButtonText; }
    void SetAcceptButtonText(std::string value) { acceptButtonText.Set(this, std::move(value)); }
    std::string RejectButtonText() const { return rejectButtonText; }
    void SetRejectButtonText(std::string value) { rejectButtonText.Set(this, std::move(value)); }

    /// True when it was accepted. Cancelled when somebody else asks before there was an answer.
    Promise<bool> GetChoice();
    /// Whether it is still the learner who was here the last time.
    Promise<bool> AskWhetherStill(const backend::UserInfo& learner);

    // Its answers. Nothing happens while nobody has asked.
    void Accept() { SetChoice(true); }
    void Reject() { SetChoice(false); }
    const Ref<ButtonCommand>& AcceptCommand();
    const Ref<ButtonCommand>& RejectCommand();

private:
    /// Until the picture is there, and without one, that is the outline of a person.
    void ShowFace(const std::string& url);
    void SetChoice(bool isAccepted);

    Ref<ButtonCommand> acceptCommand, rejectCommand;
    StringObservable title, question, acceptButtonText, rejectButtonText;
    SpriteObservable picture;
    BoolObservable hasPicture;
    Promise<bool> promptResultPromise{nullptr};
};

}
