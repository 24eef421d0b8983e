#include "minigames/portrait/host/VerticalMinigameHandlerPanel.h"

#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Rects.h"
#include "minigames/portrait/actors/BigAssets.h"
#include "minigames/portrait/host/OverlayPanel.h"
#include "minigames/portrait/theme/ThemeColors.h"
#include "services/texts/Texts.h"
#include "ui/styling/Frondler.h"

namespace merivo::portrait {

void VerticalMinigameHandlerPanel::Describe(TypeBuilder<VerticalMinigameHandlerPanel>& type) {
    type.Field("contentTransforms", &VerticalMinigameHandlerPanel::contentTransforms)
        .Field("slideShow", &VerticalMinigameHandlerPanel::slideShow)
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

void VerticalMinigameHandlerPanel::UpdateTheme() const {
    auto frondler = Host().FindAbove<Frondler>(Inactive::Include);
    ThemeColors::Update(frondler ? frondler : Scenes::FindActive<Frondler>());
}

// Which page

static std::string PagePath(const MinigameElementBase& element) { return "Templates/Minigames/" + element.PageName(); }

bool VerticalMinigameHandlerPanel::CanPlay(const Ref<MinigameElementBase>& element) const {
    // The marks of elements choose among panels. Here they only keep special hosts to what is theirs.
    return element && (layout == MinigameLayout::Default || IsForThisLayout(*element)) &&
           Resources::HasText(PagePath(*element));
}

Ref<SceneObject> VerticalMinigameHandlerPanel::GetMinigamePanelFor(const Ref<MinigameElementBase>& element) {
    return element ? Resources::Load<SceneObject>(PagePath(*element)) : nullptr;
}

// Pages

void VerticalMinigameHandlerPanel::Preload(const Ref<MinigameElementBase>& element) {
    preloadedPanel = nullptr;
    preloadedUpdate = {};
    if (!element) return;
    auto pageTemplate = GetMinigamePanelFor(element);
    if (!pageTemplate) return Console::Error("Could not find QuestionPanel for " + element->GetType().FullName(), this);
    Console::Log("found panel for " + element->GetType().FullName(), this);

    auto& slot = contentTransforms.at(currentIndex % contentTransforms.size())->Host();
    Util::DeleteChildren(slot, true);
    auto object = Instantiate(pageTemplate);
    auto page = object->GetComponent<QuestionPanel>();
    if (!page) {
        Console::Error("The page of " + element->Whereabouts() + " has no QuestionPanel.", object);
        return DestroyNow(object);
    }
    page->ContinueButtonUpdate().Subscribe(Bind(this, [this, page = page.Get()](const ContinueButtonUpdate& update) {
        if (currentQuestionPanel == page) OnContinueButtonUpdate(update);
        else preloadedUpdate = update;
    }));
    if (!Console::Guard(page, [&] { page->SetMinigame(element); })) return DestroyNow(object);
    page->QuestionComplete().Subscribe(Bind(this, [this, page = page.Get()](const Result& result) {
        if (currentQuestionPanel == page) OnQuestionComplete(result);
    }));
    object->SetParent(&slot, Keep::LocalPlacement);
    FillParent(*object->Rect());
    preloadedPanel = page;
    if (auto consumer = As<IBigAssetConsumer>(page)) BigAssetFacilitator::Prepare(consumer).MarkHandled();
}

void VerticalMinigameHandlerPanel::PreloadNext(const Ref<QuestionPanel>& shown) {
    if (shown != currentQuestionPanel || preloadedPanel) return;
    if (auto next = GetNextMinigame(); CanPlay(next)) Preload(next);
}

void VerticalMinigameHandlerPanel::OnPopulate(const Ref<MinigameElementBase>& element) {
    currentResult = nullptr;
    const bool isFirst = !Minigamer::CurrentElement() || !currentQuestionPanel;
    if (isFirst) {
        UpdateTheme(); // the first page of all is built before the host has started
        UnloadAllPanels();
        currentIndex = 0;
    }
    if (isFirst || !preloadedPanel || preloadedPanel->Minigame() != element) Preload(element);
    ShowPreloadedQuestion(isFirst);
}

void VerticalMinigameHandlerPanel::ShowPreloadedQuestion(bool snap) {
    if (!preloadedPanel) {
        UnloadAllPanels();
        Hide();
        const std::string problem = CurrentElement()->Whereabouts() + " can't be shown. It is left out.";
        Console::Error(problem, this);
        throw InvalidMinigameElementException(problem);
    }
    lastQuestionPanel = currentQuestionPanel;
    const auto unloading = lastQuestionPanel ? lastQuestionPanel->StopMinigame() : Promise<>::Resolved();
    if (unloadQuestionPanel) Destroy(&unloadQuestionPanel->Host());
    auto page = currentQuestionPanel = std::exchange(preloadedPanel, nullptr);
    hasPage.Set(this, hasPage || page->HasGround());
    page->Host().Parent()->SetActive(true); // it begins awake
    if (preloadedUpdate) OnContinueButtonUpdate(*preloadedUpdate);
    isBeginning = true;
    if (!Console::Guard(page, [&] { page->BeginShowMinigame(); })) {
        Console::Error(page->Minigame()->Whereabouts() + " can't be played.", page);
        LetGoOn(); // nobody gets stuck there
    }
    isBeginning = false;
    currentIndex++;
    if (snap) {
        constexpr double untilItIsSeen = 0.3;
        slideShow->GoToSlide(0, Transition::Instant());
        // The host itself may appear only after this call.
        Execute::OnCondition([page] { return page->Host().IsActiveInHierarchy(); },
                             Bind<&QuestionPanel::EndShowMinigame>(page.Get()));
        Execute::Delayed(untilItIsSeen, Bind(this, [this, page] { PreloadNext(page); }));
    } else {
        slideShow->NextSlide(Bind(this, [this, page, left = lastQuestionPanel] { OnSlideChanged(page, left); }));
    }
    if (auto consumer = As<IBigAssetConsumer>(page)) BigAssetFacilitator::PrepareAndStart(consumer, unloading);
    onShowQuestion(page->Minigame());
    if (currentResult) HandleAutoContinue();
}

void VerticalMinigameHandlerPanel::OnSlideChanged(const Ref<QuestionPanel>& page, const Ref<QuestionPanel>& left) {
    if (page && !page->IsShown()) page->EndShowMinigame();
    unloadQuestionPanel = left;
    // Not before: building a page takes longer than a frame of the slide.
    PreloadNext(page);
}

void VerticalMinigameHandlerPanel::UnloadAllPanels() {
    hasPage.Set(this, false);
    for (auto* page : {&currentQuestionPanel, &lastQuestionPanel, &unloadQuestionPanel})
        Leave(std::exchange(*page, nullptr));
}

void VerticalMinigameHandlerPanel::Leave(const Ref<QuestionPanel>& page) {
    if (!page) return;
    const Ref<SceneObject> object = &page->Host();
    const auto stopped = page->IsPanelActive() ? page->StopMinigame() : Promise<>::Resolved();
    stopped.Finally([object] { Destroy(object); }).MarkHandled();
}

void VerticalMinigameHandlerPanel::OnBecameHidden() {
    if (CurrentElement()) return;
    UnloadAllPanels();
    Leave(std::exchange(preloadedPanel, nullptr));
}

void VerticalMinigameHandlerPanel::ForceQuit() {
    // Whoever hears of the result may begin another series at once.
    const std::array pages{std::exchange(currentQuestionPanel, nullptr), std::exchange(lastQuestionPanel, nullptr),
                           std::exchange(unloadQuestionPanel, nullptr), std::exchange(preloadedPanel, nullptr)};
    isContinueButtonEnabled.Set(this, false);
    hasPage.Set(this, false);
    if (CurrentElement()) Deliver(New<MinigameElementResult>(this, CurrentElement(), 0.0f, true));
    for (auto& page : pages) Leave(page);
}

// The button that goes on

void VerticalMinigameHandlerPanel::OnContinueButtonUpdate(const ContinueButtonUpdate& update) {
    if (update.isEnabled) {
        continueText.Set(this, update.text);
        hasClickedContinue = false;
    }
    isContinueButtonEnabled.Set(this, update.isEnabled);
}

void VerticalMinigameHandlerPanel::LetGoOn() {
    OnContinueButtonUpdate({true, Texts::Get(IsLastElement() ? "btn_finish_last_task" : "btn_next_task")});
}

void VerticalMinigameHandlerPanel::OnQuestionComplete(const Result& result) {
    LetGoOn();
    currentResult = result;
    if (!isBeginning) HandleAutoContinue();
}

void VerticalMinigameHandlerPanel::HandleAutoContinue() {
    if (!currentQuestionPanel->ShouldAutoContinue()) return;
    allowAutoContinue = true;
    OnContinueClicked();
}

void VerticalMinigameHandlerPanel::OnAutoContinue() {
    if (allowAutoContinue) OnContinueClicked();
}

void VerticalMinigameHandlerPanel::OnContinueClicked() {
    if (!currentQuestionPanel || (hasClickedContinue && !allowAutoContinue)) return;
    allowAutoContinue = false;
    hasClickedContinue = true;
    PreloadNext(currentQuestionPanel); // it may have been left before its slide had come to rest
    if (currentQuestionPanel->Continue(*this, preloadedPanel)) return;
    if (IsLastElement()) {
        currentQuestionPanel->StopMinigame(); // nothing of it is heard over what comes next
        isContinueButtonEnabled.Set(this, false);
        Hide();
    }
    // A page without anything to answer only shows the button.
    Deliver(currentResult ? currentResult : New<MinigameElementResult>(nullptr, CurrentElement(), 100.0f, false));
}

void VerticalMinigameHandlerPanel::Deliver(const Result& result) {
    result->SetIsVerticalGames(true);
    OnResultReady(result);
}

}
