/*
 * Asks a question with two answers and returns the choice as a promise. GetChoice makes the
 * promise and shows the panel; SetChoice hides the panel and resolves it. One question is open at
 * a time, and a new one rejects the promise of the one before.
 */
#include "startup/widgets/AcceptRejectPanel.h"

#include "services/backend/Avatars.h"
#include "services/backend/replies/UserInfo.h"
#include "services/texts/Texts.h"

namespace merivo {

void AcceptRejectPanel::Describe(TypeBuilder<AcceptRejectPanel>& type) {
    type.Property("Title", &AcceptRejectPanel::title)
        .Property("Question", &AcceptRejectPanel::question)
        .Property("AcceptButtonText", &AcceptRejectPanel::acceptButtonText)
        .Property("RejectButtonText", &AcceptRejectPanel::rejectButtonText)
        .Property("Picture", &AcceptRejectPanel::picture)
        .Property("HasPicture", &AcceptRejectPanel::hasPicture)
        .Property("AcceptCommand", &AcceptRejectPanel::AcceptCommand)
        .Property("RejectCommand", &AcceptRejectPanel::RejectCommand)
        .Refers(&AcceptRejectPanel::acceptCommand)
        .Refers(&AcceptRejectPanel::rejectCommand)
        .Refers(&AcceptRejectPanel::promptResultPromise);
}

void AcceptRejectPanel::ShowFace(const std::string& url) {
    // Reset first, so that the face of an earlier learner isn't seen while the new picture loads,
    // or if there is no address.
    hasPicture.Set(this, false);
    if (url.empty()) return;
    AvatarUtils::FetchPicture(url).Then(
        this,
        [this](const Ref<Texture>& texture) {
            picture.Set(this, New<Sprite>(texture, Vector2{0.5f, 0.5f}, 1));
            hasPicture.Set(this, true);
        },
        [](const std::exception_ptr&) {}); // the outline stays
}

Promise<bool> AcceptRejectPanel::AskWhetherStill(const backend::UserInfo& learner) {
    // Doesn't wait for the picture: the question is shown at once and the face appears when it has
    // been fetched.
    ShowFace(learner.avatarImageUrl);
    SetTitle(Texts::Get("login.returning_user.title"));
    SetAcceptButtonText(Texts::GetFilled("login.returning_user.continue_as_user", {learner.firstName}));
    SetRejectButtonText(Texts::Get("login.returning_user.login_as_different_user"));
    return GetChoice();
}

Promise<bool> AcceptRejectPanel::GetChoice() {
    // Whoever still waits for the earlier answer gets an exception instead of waiting for ever.
    if (promptResultPromise) promptResultPromise.Reject(CancelledException("Another question took its place."));
    promptResultPromise = Promise<bool>("AcceptRejectPanel");
    Show();
    return promptResultPromise;
}

const Ref<ButtonCommand>& AcceptRejectPanel::AcceptCommand() {
    return ButtonCommand::Once(acceptCommand, Bind<&AcceptRejectPanel::Accept>(this));
}

const Ref<ButtonCommand>& AcceptRejectPanel::RejectCommand() {
    return ButtonCommand::Once(rejectCommand, Bind<&AcceptRejectPanel::Reject>(this));
}

void AcceptRejectPanel::SetChoice(bool isAccepted) {
    // Held as a copy because promptResultPromise may belong to a newer question by the time the
    // panel is hidden; the answer must reach the one that was on show.
    auto asked = promptResultPromise;
    if (!asked || !asked.IsPending()) return;
    if (auto panel = Supervised()) {
        // Resolved only after the hiding has ended, so what follows the answer begins with the
        // panel gone. Without a supervised panel there is nothing to wait for, and it is resolved
        // at once.
        panel->HideP().Then(this, [=] { asked.Resolve(isAccepted); });
    } else {
        Hide();
        asked.Resolve(isAccepted);
    }
}

}
