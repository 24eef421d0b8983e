/*
 * Builds the tutorial's slides from the list of server versions and moves the learner through
 * them. Initialize builds the slides, and Started opens the panel by itself if the learner hasn't
 * seen the tutorial and no link to content or running module comes first. Buttons and drags move
 * the slide show, whose event brings the new index back into currentSlideIndex. Going on from the
 * last slide closes the panel and notes that the tutorial was seen.
 */
#include "app/shell/overlays/TutorialViewManager.h"

#include <set>

#include "app/AppUtils.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/shell/UiEvent.h"
#include "app/shell/components/Localized.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "engine/core/PerRun.h"
#include "engine/drawing/Screen.h"
#include "foundation/events/EventBus.h"
#include "services/config/Deeplink.h"
#include "services/content/VersionHandler.h"

namespace merivo {

static PerRun<bool> hasSlides;

bool TutorialViewManager::HasSlides() { return *hasSlides; }

void TutorialViewManager::Describe(TypeBuilder<TutorialViewManager>& type) {
    type.Implements<IInitializable>()
        .Field("slideShow", &TutorialViewManager::slideShow)
        .Field("slideTemplate", &TutorialViewManager::slideTemplate)
        .Refers(&TutorialViewManager::panel)
        .Property("CurrentSlideIndex", &TutorialViewManager::currentSlideIndex)
        .Property("CanGoBack", &TutorialViewManager::CanGoBack)
        .Method("PreviousSlide", &TutorialViewManager::PreviousSlide)
        .Method("NextSlide", &TutorialViewManager::NextSlide)
        .Method("Show", &TutorialViewManager::Show);
}

void TutorialViewManager::Initialize() {
    panel = GetComponent<XuiShowable>();
    DownloadAndSetSlides();
    EventBus::Subscribe<UiEvent::ShowTutorial>(Bind<&TutorialViewManager::Show>(this));
    // Subscribed after the slides are built, so index changes during the building don't touch
    // currentSlideIndex, which stays -1 until then.
    slideShow->OnSlideIndexChangedEvent().Subscribe(Bind<&TutorialViewManager::OnSlideChanged>(this));
}

void TutorialViewManager::Started() {
    const bool followsLink = Deeplink::LeadsToContent() || ModuleManager::CurrentModule();
    if (!LocalPlayerSettings::HasSeenTutorial() && !followsLink) Show();
}

void TutorialViewManager::DownloadAndSetSlides() {
    Utils::DestroyChildren(slideShow->Host());
    std::set<std::string> known; // a picture is listed once for each language
    for (auto& version : VersionHandler::ServerVersions().All()) {
        // With "tutorial_1" listed in two languages, the first entry makes a slide and the second
        // fails at insert.
        if (!version.name.starts_with(ResourceId) || !known.insert(version.name).second) continue;
        auto slide = Instantiate(slideTemplate, &slideShow->Host());
        slide->Host().SetActive(true);
        slide->Initialize();
        auto picture = slide->Host().FindBelow<LocalizedImage>(Inactive::Include);
        if (!picture) continue;
        picture->SetVersionName(version.name);
        slideShow->AddSlide(slide);
    }
    *hasSlides = slideShow->SlideCount() > 0;
    if (Allow(DebugFilter(), DebugLevel::Verbose))
        Console::Log("Downloaded " + std::to_string(slideShow->SlideCount()) + " slides.", this);
}

void TutorialViewManager::GoToStart() {
    if (slideShow->SlideCount() > 0) slideShow->JumpToSlideInstant(0);
    // Set here as well, since without slides there is no jump that could report the index.
    currentSlideIndex.Set(this, 0);
}

void TutorialViewManager::Show() {
    GoToStart();
    panel->Show();
}

// Who knows it already may also leave it that way.
bool TutorialViewManager::CanGoBack() const { return currentSlideIndex > 0 || LocalPlayerSettings::HasSeenTutorial(); }

void TutorialViewManager::PreviousSlide() {
    if (!panel->IsShown() || !CanGoBack()) return;
    if (currentSlideIndex > 0) slideShow->PreviousSlide();
    else panel->Hide();
}

bool TutorialViewManager::WantsDrag(const PointerData& data) const {
    // A drag of 40 across and 10 down is wanted; 10 by 40 or 20 by 20 is not.
    const Vector2 way = data.position - data.pressPosition;
    return std::abs(way.x) > std::abs(way.y);
}

void TutorialViewManager::OnEndDrag(PointerData& data) {
    constexpr float shortest = 30;
    // Divided by the density, so the limit doesn't shrink on finer screens. At density 2, 80
    // pixels to the right make 40 and go back, while 50 make 25 and do nothing. The index checks
    // keep a drag at either end from closing the tutorial, as the buttons can.
    const float way = (data.position.x - data.pressPosition.x) / Screen::Density();
    if (way > shortest && currentSlideIndex > 0) PreviousSlide();
    if (way < -shortest && currentSlideIndex < slideShow->SlideCount() - 1) NextSlide();
}

void TutorialViewManager::NextSlide() {
    if (panel->State() == TransitionState::HideTransition) return; // a second press
    if (currentSlideIndex < slideShow->SlideCount() - 1) return slideShow->NextSlide();
    panel->Hide().Then(this, [this] {
        // Noted before GoToStart, whose change of the index reports CanGoBack anew. Both wait for
        // the hiding, so the jump to the start isn't seen.
        LocalPlayerSettings::SetHasSeenTutorial(true); // it decides on the first slide's way back
        GoToStart();
    });
}

}
