/*
 * Plays a series of elements, one page each, on slides that are used in turn. OnPopulate takes the
 * page that Preload has built ahead, or builds it now, and ShowPreloadedQuestion stops the old
 * page, makes the new one current and slides to it. The result that a page reports waits in
 * `currentResult` until OnContinueClicked delivers it, after a click or by itself. What pages
 * report is checked against `currentQuestionPanel`, so a page has to become current before it
 * begins. A page that is left is stopped first and destroyed later.
 */
#include "minigames/portrait/host/VerticalMinigameHandlerPanel.h"

#include "engine/input/Unread.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Rects.h"
#include "minigames/portrait/actors/BigAssets.h"
#include "minigames/portrait/host/OverlayPanel.h"
#include "minigames/portrait/theme/ThemeColors.h"
#include "services/texts/Texts.h"
#include "ui/feedback/FloatyNotificationHandler.h"
#include "ui/styling/Frondler.h"

namespace merivo::portrait {

/// The templates that a host can have in place of those of the package.
const std::vector<VerticalMinigameHandlerPanel::OwnTemplate>& VerticalMinigameHandlerPanel::OwnTemplates() {
    using Host = VerticalMinigameHandlerPanel;
    // Each row joins the field name for Describe, the page name for FindOwnTemplate and the member
    // that holds the template. The list is static, so the search and its end belong to the same
    // one although OwnTemplates is called for each.
    static const std::vector<OwnTemplate> templates{
        {"blanksMinigameElementTemplate", "blanks/Page", &Host::blanksMinigameElementTemplate},
        {"bubblesImageMinigameElementTemplate", "bubbles/PicturePage", &Host::bubblesImageMinigameElementTemplate},
        {"bubblesTextMinigameElementTemplate", "bubbles/TextPage", &Host::bubblesTextMinigameElementTemplate},
        {"choiceChainMinigameElementTemplate", "chain/Page", &Host::choiceChainMinigameElementTemplate},
        {"codeInputMinigameElementTemplate", "code/Page", &Host::codeInputMinigameElementTemplate},
        {"connectMinigameElementTemplate", "connect/Page", &Host::connectMinigameElementTemplate},
        {"dialogueMinigameElementTemplate", "dialogue/Page", &Host::dialogueMinigameElementTemplate},
        {"hotspotMinigameElementTemplate", "hotspot/Page", &Host::hotspotMinigameElementTemplate},
        {"imageCarouselMinigameElementTemplate", "carousel/Page", &Host::imageCarouselMinigameElementTemplate},
        {"infoMinigameElementTemplate", "info/Page", &Host::infoMinigameElementTemplate},
        {"multipleChoiceImagesMinigameElementTemplate", "choice/PicturePage",
         &Host::multipleChoiceImagesMinigameElementTemplate},
        {"multipleChoiceTextMinigameElementTemplate", "choice/TextPage",
         &Host::multipleChoiceTextMinigameElementTemplate},
        {"processStepMinigameElementTemplate", "hotspot/ProcessStepPage", &Host::processStepMinigameElementTemplate},
        {"quickSwipeMinigameElementTemplate", "swipe/Page", &Host::quickSwipeMinigameElementTemplate},
        {"rankingMinigameElementTemplate", "ranking/Page", &Host::rankingMinigameElementTemplate},
        {"storybookMinigameElementTemplate", "dialogue/StorybookPage", &Host::storybookMinigameElementTemplate},
        {"surveyMinigamePlaceholderTemplate", "survey/Page", &Host::surveyMinigamePlaceholderTemplate},
        {"trueFalseMinigameElementTemplate", "truefalse/Page", &Host::trueFalseMinigameElementTemplate},
        {"userInputMinigameElementTemplate", "text/Page", &Host::userInputMinigameElementTemplate}};
    return templates;
}

void VerticalMinigameHandlerPanel::Describe(TypeBuilder<VerticalMinigameHandlerPanel>& type) {
    for (auto& own : OwnTemplates()) type.Field(own.field, own.member);
    type.Field("contentTransforms", &VerticalMinigameHandlerPanel::contentTransforms)
        .Field("slideShow", &VerticalMinigameHandlerPanel::slideShow)
        .Field("continueButton", &VerticalMinigameHandlerPanel::continueButton)
        .Refers(&VerticalMinigameHandlerPanel::preloadedPanel)
        .Refers(&VerticalMinigameHandlerPanel::currentQuestionPanel)
        .Refers(&VerticalMinigameHandlerPanel::lastQuestionPanel)
        .Refers(&VerticalMinigameHandlerPanel::unloadQuestionPanel)
        .Refers(&VerticalMinigameHandlerPanel::currentResult)
        .Refers(&VerticalMinigameHandlerPanel::onShowQuestion)
        .Property("ContinueText", &VerticalMinigameHandlerPanel::continueText)
        .Property("IsContinueButtonEnabled", &VerticalMinigameHandlerPanel::isContinueButtonEnabled)
        .Property("HasPage", &VerticalMinigameHandlerPanel::hasPage)
        .Method("OnContinueClicked", &VerticalMinigameHandlerPanel::OnContinueClicked)
        .Method("OnAutoContinue", &VerticalMinigameHandlerPanel::OnAutoContinue);
}

void VerticalMinigameHandlerPanel::OnAwake() {
    // Where the pages join a scene that was loaded before, nobody else does it.
    for (auto& overlay : Host().FindAllBelow<OverlayPanel>(Inactive::Include)) overlay->Initialize();
}

void VerticalMinigameHandlerPanel::UpdateThemeColors() {
    if (hasThemeColors) return;
    auto frondler = Host().FindAbove<Frondler>(Inactive::Include);
    if (!frondler) frondler = Scenes::FindActive<Frondler>();
    // Stays false until a frondler with a style sheet is found, so the next first page tries
    // again.
    hasThemeColors = frondler && frondler->StyleSheet();
    ThemeColors::Update(frondler);
}

// Which page

bool VerticalMinigameHandlerPanel::CanPlay(const Ref<MinigameElementBase>& element) const {
    // Looks under the path that GetMinigamePanelFor loads from; the two have to change together.
    return element && IsForThisHost(*element) &&
           (FindOwnTemplate(*element) || Resources::HasText("Templates/Minigames/" + element->PageName()));
}

Ref<SceneObject> VerticalMinigameHandlerPanel::FindOwnTemplate(const MinigameElementBase& element) const {
    auto own = std::ranges::find(OwnTemplates(), element.PageName(), &OwnTemplate::page);
    // Null for a page that is not in the list as well as for a field that was left empty. Both
    // callers then turn to the templates of the package.
    return own == OwnTemplates().end() ? nullptr : this->*own->member;
}

Ref<SceneObject> VerticalMinigameHandlerPanel::GetMinigamePanelFor(const Ref<MinigameElementBase>& element) const {
    if (!element) return {};
    auto own = FindOwnTemplate(*element);
    return own ? own : Resources::Load<SceneObject>("Templates/Minigames/" + element->PageName());
}

// Pages

void VerticalMinigameHandlerPanel::Preload(const Ref<MinigameElementBase>& element) {
    // Emptied before anything can fail: each early return below leaves it so, and by that
    // ShowPreloadedQuestion knows that there is no page. `preloadedElement` stays set even then,
    // so PreloadNext doesn't try the same element again.
    preloadedPanel = nullptr;
    preloadedElement = element;
    preloadedUpdate = {};
    if (!element) return;
    auto pageTemplate = GetMinigamePanelFor(element);
    if (!pageTemplate) return Console::Error("Could not find QuestionPanel for " + element->GetType().FullName(), this);
    // At this level, so that it stands in each log, beside the line above.
    Console::Error("found panel for " + element->GetType().FullName(), this);

    // While a page is shown, `currentIndex` is already one further, so this is the slot after it:
    // with two slots, 3 gives slot 1. What an earlier page left there is cleared away.
    auto& slot = contentTransforms.at(currentIndex % contentTransforms.size())->Host();
    Util::DeleteChildren(slot, true);
    auto object = Instantiate(pageTemplate);
    auto page = object->GetComponent<QuestionPanel>();
    if (!page) {
        Console::Error("The page of " + element->Whereabouts() + " has no QuestionPanel.", object);
        return DestroyNow(object);
    }
    // Subscribed before SetMinigame, so that what the page says about the button while it is set
    // up is kept until it is shown.
    page->ContinueButtonUpdate().Subscribe(Bind(this, [this, page = page.Get()](const ContinueButtonUpdate& update) {
        if (currentQuestionPanel == page) OnContinueButtonUpdate(update);
        else preloadedUpdate = update;
    }));
    if (!Console::Guard(page, [&] { page->SetMinigame(element); })) return DestroyNow(object);
    // Only the page that is played can hand in a result; one from a page that still waits or was
    // left is dropped.
    page->QuestionComplete().Subscribe(Bind(this, [this, page = page.Get()](const Result& result) {
        if (currentQuestionPanel == page) OnQuestionComplete(result);
    }));
    object->SetParent(&slot, Keep::LocalPlacement);
    FillParent(*object->Rect());
    preloadedPanel = page;
    if (auto consumer = As<IBigAssetConsumer>(page)) BigAssetFacilitator::Prepare(consumer);
}

void VerticalMinigameHandlerPanel::PreloadNext(const Ref<QuestionPanel>& shown) {
    // This may be called late, when the assets have started. If another page is shown by then,
    // that one sees to its own successor.
    if (shown != currentQuestionPanel) return;
    if (auto next = GetNextMinigame(); next && next != preloadedElement && IsForThisHost(*next)) Preload(next);
}

void VerticalMinigameHandlerPanel::OnPopulate(const Ref<MinigameElementBase>& element) {
    // Has to be emptied before the page begins, since it may report a result as early as
    // BeginShowMinigame.
    currentResult = nullptr;
    // The next page would take the place of the one that is played.
    if (contentTransforms.size() < 2) throw ArgumentOutOfRangeException("contentTransforms");
    const bool isFirst = !Minigamer::CurrentElement() || !currentQuestionPanel;
    if (isFirst) {
        UpdateThemeColors(); // the first page of all is built before the host has started
        UnloadAllPanels();
        // Puts the page into slot 0, the one that the jump to slide 0 shows.
        currentIndex = 0;
    }
    if (isFirst || preloadedElement != element) Preload(element);
    // Showing uses the page up. If the same element came again, an entry left here would keep it
    // from being built anew.
    preloadedElement = nullptr;
    ShowPreloadedQuestion(isFirst);
}

void VerticalMinigameHandlerPanel::ShowPreloadedQuestion(bool snap) {
    // Nothing could be built for this element, so the host closes and the caller learns of it by
    // the exception.
    if (!preloadedPanel) {
        UnloadAllPanels();
        Hide();
        const std::string problem = CurrentElement()->Whereabouts() + " can't be shown.";
        Console::Error(problem, this);
        throw InvalidMinigameElementException(problem);
    }
    lastQuestionPanel = currentQuestionPanel;
    // Stopping may take its time. The slide doesn't wait for it; the promise goes to
    // PrepareAndStart further down.
    const auto unloading = lastQuestionPanel ? lastQuestionPanel->StopMinigame() : Promise<>::Resolved();
    if (unloadQuestionPanel) Destroy(&unloadQuestionPanel->Host());
    auto page = currentQuestionPanel = std::exchange(preloadedPanel, nullptr);
    hasPage.Set(this, hasPage || page->HasGround());
    page->Host().Parent()->SetActive(true); // it begins awake
    Unread::Mark(page->Host(), Unread::Kind::Question);
    MarkContinueButton(Unread::Kind::Question);
    // Comes before the page begins, so that an update sent while beginning has the last word.
    if (preloadedUpdate) OnContinueButtonUpdate(*preloadedUpdate);
    // While this is set, OnQuestionComplete only records the result. Going on by itself is then
    // left to the last line of this method, when the slide has been set going.
    isBeginning = true;
    if (!Console::Guard(page, [&] { page->BeginShowMinigame(); })) {
        Console::Error(page->Minigame()->Whereabouts() + " can't be played.", page);
        LetGoOn(); // nobody gets stuck there
    }
    isBeginning = false;
    // From here on Preload fills the next slot. Counted any later than PreloadNext, it would clear
    // away the page just shown.
    currentIndex++;
    if (snap) {
        slideShow->GoToSlide(0, Transition::Instant());
        // The host itself may appear only after this call.
        Execute::OnCondition([page] { return page->Host().IsActiveInHierarchy(); },
                             Bind<&QuestionPanel::EndShowMinigame>(page.Get()));
    } else {
        // Both pages travel with the callback, because the fields may have moved on by the time
        // the slide is over.
        slideShow->NextSlide(Bind(this, [this, page, left = lastQuestionPanel] { OnSlideChanged(page, left); }));
    }
    onShowQuestion(page->Minigame());
    auto consumer = As<IBigAssetConsumer>(page);
    const auto started = consumer ? BigAssetFacilitator::PrepareAndStart(consumer, unloading) : Promise<>::Resolved();
    started.Then(this, [this, page] { PreloadNext(page); });
    if (currentResult) HandleAutoContinue();
}

void VerticalMinigameHandlerPanel::OnSlideChanged(const Ref<QuestionPanel>& page, const Ref<QuestionPanel>& left) {
    if (page && !page->IsShown()) page->EndShowMinigame();
    // Now out of sight; the next ShowPreloadedQuestion destroys it.
    unloadQuestionPanel = left;
}

void VerticalMinigameHandlerPanel::UnloadAllPanels() {
    hasPage.Set(this, false);
    // Each field is emptied before its page is stopped, so a result that stopping sets off no
    // longer comes from the current page.
    for (auto* page : {&currentQuestionPanel, &lastQuestionPanel, &unloadQuestionPanel})
        Leave(std::exchange(*page, nullptr));
}

void VerticalMinigameHandlerPanel::Leave(const Ref<QuestionPanel>& page) {
    if (!page) return;
    const Ref<SceneObject> object = &page->Host();
    const auto stopped = page->IsPanelActive() ? page->StopMinigame() : Promise<>::Resolved();
    // The object goes whether stopping works or fails, but not before that is settled.
    stopped.Finally([object] { Destroy(object); }).MarkHandled();
}

void VerticalMinigameHandlerPanel::OnBecameHidden() {
    // The pages stay when the host is hidden in the middle of an element.
    if (CurrentElement()) return;
    UnloadAllPanels();
}

void VerticalMinigameHandlerPanel::ForceQuit() {
    // Whoever hears of the result may begin another series at once. The page that lies ready makes room for its own.
    const std::array pages{std::exchange(currentQuestionPanel, nullptr), std::exchange(lastQuestionPanel, nullptr),
                           std::exchange(unloadQuestionPanel, nullptr)};
    isContinueButtonEnabled.Set(this, false);
    hasPage.Set(this, false);
    // As no page is current any more, an OnPopulate that comes out of this call counts as a first
    // one and begins at slot 0. UnloadAllPanels can't find the old pages then, which is why they
    // are left below, from the array.
    if (CurrentElement()) Deliver(New<MinigameElementResult>(this, CurrentElement(), 0.0f, true));
    for (auto& page : pages) Leave(page);
}

// The button that goes on

void VerticalMinigameHandlerPanel::MarkContinueButton(Unread::Kind kind) {
    if (continueButton) Unread::Mark(*continueButton, kind);
}

void VerticalMinigameHandlerPanel::OnContinueButtonUpdate(const ContinueButtonUpdate& update, Unread::Kind kind) {
    // Compared before the new text is set. A change from "Check" to "Next" marks the button; the
    // same text once more doesn't.
    if (update.isEnabled && update.text != continueText.Value()) MarkContinueButton(kind);
    continueText.Set(this, update.text);
    // Only an enabled update makes the button take another click.
    if (update.isEnabled) hasClickedContinue = false;
    isContinueButtonEnabled.Set(this, update.isEnabled);
}

void VerticalMinigameHandlerPanel::LetGoOn() {
    // Whoever has answered only looks at the result.
    OnContinueButtonUpdate({true, Texts::Get(IsLastElement() ? "btn_finish_last_task" : "btn_next_task")},
                           isBeginning ? Unread::Kind::Question : Unread::Kind::Plain);
}

void VerticalMinigameHandlerPanel::OnQuestionComplete(const Result& result) {
    LetGoOn();
    currentResult = result;
    if (isBeginning || !currentQuestionPanel->ShouldAutoContinue()) return;
    // Not inside the page's call: what it still has to score belongs to this element, which may end the run.
    Execute::OnEndOfFrame(Bind(this, [this, page = currentQuestionPanel] {
        // Someone may have gone on before the frame ended, and then the click would hit the next
        // page.
        if (page && page == currentQuestionPanel) HandleAutoContinue();
    }));
}

void VerticalMinigameHandlerPanel::HandleAutoContinue() {
    if (!currentQuestionPanel->ShouldAutoContinue()) return;
    // Lets OnContinueClicked through even if a click was taken before, and tells it that this one
    // is not the learner's.
    allowAutoContinue = true;
    OnContinueClicked();
}

void VerticalMinigameHandlerPanel::OnAutoContinue() {
    if (allowAutoContinue) OnContinueClicked();
}

void VerticalMinigameHandlerPanel::OnContinueClicked() {
    // After one click the others are dropped until an enabled update arrives; otherwise a quick
    // double click could deliver two results.
    if (!currentQuestionPanel || (hasClickedContinue && !allowAutoContinue)) return;
    // Read and reset in one go, so that the permission holds for this call alone.
    const bool isByLearner = !std::exchange(allowAutoContinue, false);
    hasClickedContinue = true;
    PreloadNext(currentQuestionPanel); // it may be left before it has all that it needs
    // The page has used the click for itself, and nothing is delivered. Another click counts only
    // after it has sent an enabled update.
    if (currentQuestionPanel->Continue(*this, preloadedPanel)) return;
    if (isByLearner) FloatyNotificationHandler::ClearAll(); // they have seen their points
    else isContinueButtonEnabled.Set(this, false);          // it would only flash up
    if (IsLastElement()) {
        currentQuestionPanel->StopMinigame(); // nothing of it is heard over what comes next
        isContinueButtonEnabled.Set(this, false);
        Hide();
    }
    // A page without anything to answer only shows the button.
    Deliver(currentResult ? currentResult : New<MinigameElementResult>(nullptr, CurrentElement(), 100.0f, false));
}

void VerticalMinigameHandlerPanel::Deliver(const Result& result) {
    // Set before the result goes out, so that whoever gets it from OnResultReady finds it marked.
    // Results of a click and of ForceQuit both pass here.
    result->SetIsVerticalGames(true);
    OnResultReady(result);
}

}
