/*
 * Starts quizzes by hand and logs how they went. Each starter turns away while a game is active,
 * and passes a handler to `Minigamer` that is called with the result of an element. The promise
 * from that handler holds up the series until the panel is gone, or fails it after a forced quit.
 */
#include "minigames/framework/MinigameTester.h"

#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/DecoratedString.h"
#include "foundation/extensions/NamedColors.h"
#include "foundation/logging/Log.h"
#include "minigames/framework/Minigame.h"

namespace merivo {

void MinigameTester::Describe(TypeBuilder<MinigameTester>& type) {
    type.Field("singleGameUniqueName", &MinigameTester::singleGameUniqueName)
        .Field("containerName", &MinigameTester::containerName)
        .Method("PlaySingleGame", &MinigameTester::PlaySingleGame)
        .Method("PlayContainer", &MinigameTester::PlayContainer)
        .Method("PlayCustomMadeContainer", &MinigameTester::PlayCustomMadeContainer)
        .Method("ForceQuitMinigames", &MinigameTester::ForceQuitMinigames);
}

void MinigameTester::Write(const std::string& text) {
    const std::string line = StringFormattingExtensions::C(text, C::Cyan);
    Console::Log(Log::Message(this, line), this);
}

bool MinigameTester::AlreadyPlaying() {
    // `Minigamer` keeps one state for all series and doesn't check it when it starts another, so
    // the starters have to ask here first.
    if (Minigamer::HasActiveGame()) Write("We are already playing minigames");
    return Minigamer::HasActiveGame();
}

Promise<> MinigameTester::MinigamesFinishedHandler() {
    Write("Minigames finished");
    return Promise<>::Resolved();
}

void MinigameTester::WhenFinished(const Promise<Minigamer::Results>& played) {
    // A series that fails, as after a forced quit, ends quietly here and isn't logged as finished.
    played.Then(this, [this] { return MinigamesFinishedHandler(); }, [](const std::exception_ptr&) {});
}

Minigamer::ResultHandler MinigameTester::Handler() {
    // The handler holds a counted reference, so the tester lives on for as long as the series
    // keeps the handler.
    return [self = Ref<MinigameTester>(this)](auto& result) { return self->HandleMinigameResult(result); };
}

void MinigameTester::PlaySingleGame() {
    if (AlreadyPlaying()) return;
    WhenFinished(Minigamer::PlaySingle(Minigame::Elements::Get(singleGameUniqueName), Handler()));
}

void MinigameTester::PlayContainer() {
    if (AlreadyPlaying()) return;
    WhenFinished(Minigamer::PlayContainer(containerName, Handler()));
}

void MinigameTester::PlayCustomMadeContainer() {
    auto container = Minigame::Containers::Get(containerName);
    // Must come before the elements are indexed. Two elements throw, five play the first three.
    if (!container || container->elements.size() < 3)
        throw ArgumentOutOfRangeException("containerName", "A container with three elements is needed.");
    if (AlreadyPlaying()) return;
    auto& elements = container->elements;
    WhenFinished(Minigamer::PlayMany({elements[0], elements[1], elements[2]}, Handler()));
}

void MinigameTester::ForceQuitMinigames() { EventBus::Publish(New<MinigameQuitMessage>()); }

Promise<> MinigameTester::HandleMinigameResult(const Minigamer::Result& result) {
    Write("Finising miningame with result.CorrectPercent: " + Value(result->CorrectPercent()).ToText());
    auto panel = result->Panel();
    if (result->IsForceQuit()) {
        // No pause here: the panel goes at once, and the rejection keeps this result out of the
        // series.
        if (panel && !result->IsVerticalGames()) panel->Hide();
        return Promise<>::Rejected(CancelledException("ForceQuit"));
    }
    if (result->IsVerticalGames()) return Promise<>::Resolved();
    // Only exactly 100 gets the short wait of 0.25; a result of 99 stays for 1. The promise
    // resolves after the panel has finished hiding, so the next element doesn't start over it.
    return Execute::Promise::Wait(result->CorrectPercent() == 100 ? 0.25 : 1).Then([panel] {
        return panel ? panel->HideP() : Promise<>::Resolved();
    });
}

}
