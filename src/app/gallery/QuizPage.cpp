/*
 * Reads the documents that quizzes need, then either repeats what the launch arguments choose or
 * lists the elements of all containers to be played one by one. Open makes that choice, and it
 * runs only after the reading has succeeded. Both ways lead through Play, which hands the results
 * to the tester.
 */
#include "app/gallery/QuizPage.h"

#include "app/gallery/Documents.h"
#include "app/gallery/PanelsModel.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "foundation/events/EventBus.h"
#include "minigames/framework/Minigame.h"
#include "services/config/App.h"

namespace merivo {

void QuizPage::Describe(TypeBuilder<QuizPage>& type) {
    type.Field("tester", &QuizPage::tester)
        .Field("panels", &QuizPage::panels)
        .Field("freeTexts", &QuizPage::freeTexts)
        .Field("pages", &QuizPage::pages)
        .Field("list", &QuizPage::list)
        .Field("row", &QuizPage::row)
        .Method("Back", &QuizPage::Back);
}

void QuizPage::Started() {
    ReadDocuments({"ScoringDefinitions", "CompetenceIndex", "Dialogs", "Characters", "CharacterIndex"})
        .Then(this, [this] { Open(); })
        .Catch<CancelledException>([] {}) // somebody has left the page
        .Catch([](const std::exception_ptr& problem) { Console::Exception(problem); });
}

void QuizPage::Open() {
    const std::string stage = App::TryGetArg("stage").value_or("");
    if (stage == "panels") freeTexts->SetActive(true);
    // Not before, since they take their colours from a document.
    else Instantiate(Resources::Load<SceneObject>("Templates/Minigames/Portrait/Pages"), pages.Get());
    // Comes before the choice below, so the panels are gone by the time an element is started.
    if (stage == "pages") DestroyNow(panels);
    const std::string wanted = App::TryGetArg("quiz").value_or("");
    if (wanted.empty()) Fill();
    else if (auto element = Minigame::Elements::Get(wanted)) PlayAgainAndAgain({element});
    else if (auto container = Minigame::Containers::Get(wanted)) PlayAgainAndAgain(container->elements);
    else Fill();
}

void QuizPage::Fill() {
    list->Root().SetActive(true);
    for (auto& container : Minigame::Containers::All())
        for (auto& element : container->elements) {
            auto entry = Instantiate(row, list.Get());
            entry->Find("Label")->GetComponent<Text>()->SetText(element->resourceId);
            entry->Find("Value")->GetComponent<Text>()->SetText(element->PageName());
            // Copies are captured, since a click comes long after the loop's references have
            // ended.
            auto play = [this, element, container] {
                list->Root().SetActive(false);
                // Finally, not Then: the list has to come back after a cancelled or failed game,
                // too.
                Play({element}).Finally(this, [this] { list->Root().SetActive(true); });
            };
            entry->GetComponent<Button>()->Clicked().AddListener(Bind(this, play));
        }
}

// The callback holds its own reference to the tester instead of going through the page. The empty
// Then drops the result of PlayMany to give a plain Promise<>.
Promise<> QuizPage::Play(const Elements& elements) {
    return Minigamer::PlayMany(elements,
                               [tester = tester](auto& result) { return tester->HandleMinigameResult(result); })
        .Then([] {});
}

// Each round starts the next once it has succeeded, so a cancelled one ends the loop. The elements
// are copied into the callback because the caller's list may be a temporary.
void QuizPage::PlayAgainAndAgain(const Elements& elements) {
    Play(elements).Then(this, [this, elements] { PlayAgainAndAgain(elements); }).Catch<CancelledException>([] {});
}

void QuizPage::Back() {
    // Quitting a game started from the list settles its promise, and Fill's Finally shows the list
    // again. In all other cases the page is left.
    const bool isFromList = !list->Children().empty() && Minigamer::HasActiveGame();
    if (isFromList) EventBus::Publish(New<MinigameQuitMessage>());
    else GetComponent<PageOpener>()->Open("Scenes/Gallery");
}

}
