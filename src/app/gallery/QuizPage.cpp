#include "app/gallery/QuizPage.h"

#include "app/gallery/Documents.h"
#include "minigames/framework/Minigame.h"
#include "minigames/framework/content/MinigameElements.h"
#include "services/config/App.h"

namespace merivo {

void QuizPage::Started() {
    ReadDocuments({"ScoringDefinitions", "CompetenceIndex"})
        .Then(this, [this] { Play(); })
        .Catch<CancelledException>([] {}) // somebody has left the page
        .Catch([](const std::exception_ptr& problem) { Console::Exception(problem); });
}

template <class... Kinds>
static bool IsAnyOf(const Ref<MinigameElementBase>& element) {
    return (As<Kinds>(element) || ...);
}

/// The others are played on portrait pages.
static bool IsForWideScreens(const Ref<MinigameElementBase>& element) {
    return IsAnyOf<MultipleChoiceTextMinigameElement, MultipleChoiceImagesMinigameElement, TrueFalseMinigameElement,
                   RankingMinigameElement, ConnectMinigameElement, HotspotMinigameElement, SwipeMinigameElement,
                   BubblesMinigameElement, InfoMinigameElement, SurveyMultipleChoiceMinigame>(element);
}

void QuizPage::Play() {
    const std::string wanted = App::TryGetArg("quiz").value_or("");
    std::vector<Ref<MinigameElementBase>> elements;
    if (auto element = Minigame::Elements::Get(wanted)) elements = {element};
    else if (auto container = Minigame::Containers::Get(wanted)) elements = container->elements;
    else elements = Minigame::Elements::All();
    std::erase_if(elements, [](auto& element) { return !IsForWideScreens(element); });
    if (elements.empty()) return;
    Minigamer::PlayMany(elements, [tester = tester](auto& result) {
        return tester->HandleMinigameResult(result);
    }).Then(this, [this] { Play(); });
}

}
