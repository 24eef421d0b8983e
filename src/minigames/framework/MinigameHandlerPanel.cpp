/*
 * Does the work that panels share whatever kind of element they play: enlisting for requests,
 * matching layouts, playing sounds and tying callbacks to the present element. Creation and
 * enabling subscribe the panel, and disabling and destruction suspend it. BeginRequest raises a
 * counter that ForThisRequest compares, which is how Later, OnNextClick and WhenContinued drop
 * actions whose element is over.
 */
#include "minigames/framework/MinigameHandlerPanel.h"

#include "engine/input/Unread.h"
#include "engine/math/Random.h"
#include "foundation/execution/Execute.h"
#include "ui/feedback/FloatyNotificationHandler.h"
#include "world/audio/AudioManager.h"

namespace merivo {

void MinigamePanelBase::Describe(TypeBuilder<MinigamePanelBase>& type) {
    type.Field("layout", &MinigamePanelBase::layout).Field("soundOnStart", &MinigamePanelBase::soundOnStart);
}

void MinigamePanelBase::Created() {
    // Enabled subscribes as well, so an override of Subscribe must bear being called repeatedly.
    Subscribe();
    OnAwake();
    // Comes last, and in MinigameHandlerPanel it sets both request filters, so one that OnAwake
    // sets is overwritten.
    UseLayoutFilter();
}

void MinigamePanelBase::Enabled() { Subscribe(); }

void MinigamePanelBase::Disabled() {
    if (IsEnabled()) return; // its object comes and goes with the panel
    Console::Log("Suspending " + GetType().Name(), this);
    Suspend();
}

void MinigamePanelBase::OnDestroyed() { Suspend(); }

void MinigamePanelBase::ShowInternal(Transition transition) {
    ObservablePanel::ShowInternal(transition);
    Unread::Mark(Host(), Unread::Kind::Question);
}

void MinigamePanelBase::Subscribe() {
    MinigamePlayers::Enlist(*this);
    EventBus::Subscribe<MinigameQuitMessage>(Bind<&MinigamePanelBase::ForceQuit>(this));
}

void MinigamePanelBase::Suspend() { MinigamePlayers::Suspend(*this); }

// An element marked for two layouts fits the panels of both. One marked only for BigImageLayout is
// refused by a default panel, because isMarked is then true; without a mark, only the default
// panel takes it.
bool MinigamePanelBase::LayoutFilterGeneric(const MinigameElementBase& element) const {
    bool isMarked = false;
    for (auto each : {MinigameLayout::Default, MinigameLayout::BigImageLayout, MinigameLayout::CustomLayout}) {
        if (!element.IsMarked(Value(each).ToText())) continue;
        if (each == layout) return true;
        isMarked = true;
    }
    return !isMarked && layout == MinigameLayout::Default;
}

void MinigamePanelBase::PlaySound(const std::string& clipName) { AudioManager::Instance()->PlayClipByName(clipName); }

void MinigamePanelBase::PlayStartSound() const {
    switch (soundOnStart) {
        case SoundOnStart::Default:
            return PlaySound("MinigameStart" + std::to_string(Random::Range(0, 3)));
        case SoundOnStart::Bubbles:
            return PlaySound("BubblesStart");
        case SoundOnStart::Off:
            return;
    }
    throw ArgumentOutOfRangeException("soundOnStart");
}

Action<> MinigamePanelBase::ForThisRequest(std::function<void()> action) {
    // The number is taken when the action is bound, not when it runs. Bound at request 4, it does
    // nothing once BeginRequest has made that 5, which happens both when an element begins and
    // when it ends.
    return Bind(this, [this, began = request, action = std::move(action)] {
        if (began == request) action();
    });
}

void MinigamePanelBase::Later(double seconds, std::function<void()> action) {
    Execute::Delayed(seconds, ForThisRequest(std::move(action)));
}

void MinigamePanelBase::ShowContinue(const Ref<Button>& button, bool isShown) {
    // Switches the button's parent, so what else lies in it comes and goes too. A button without a
    // parent is left as it is.
    if (button && button->Host().Parent()) button->Host().Parent()->SetActive(isShown);
}

void MinigamePanelBase::OnNextClick(const Ref<Button>& button, std::function<void()> action) {
    button->Clicked().AddOneTimeListener(ForThisRequest(std::move(action)));
}

void MinigamePanelBase::WhenContinued(const Ref<Button>& button, double secondsWithoutButton,
                                      std::function<void()> action) {
    // Without a button nothing is shown, and time alone moves the element on.
    if (!button) return Later(secondsWithoutButton, std::move(action));
    ShowContinue(button, true);
    // Where the element was ended meanwhile, a click still puts the button away.
    button->Clicked().AddOneTimeListener(Bind(this, [button, goOn = ForThisRequest(std::move(action))] {
        ShowContinue(button, false);
        FloatyNotificationHandler::ClearAll();
        goOn();
    }));
}

}
