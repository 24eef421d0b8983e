/*
 * Follows a text bubble from press to release. PointerDown makes the bubble the page's active one
 * and shrinks it; PointerUp acts only on that same bubble, throws out letters for a wrong answer
 * or passes the text of a right one to the page, and then pops it. The page holds the active
 * bubble, so one press at a time is followed across the pool.
 */
#include "minigames/kinds/bubbles/BubbleTextAnswerButton.h"

#include "engine/physics2d/Body2D.h"
#include "foundation/extensions/Strings.h"
#include "minigames/kinds/bubbles/BubblesMinigameElementControl.h"
#include "minigames/portrait/answers/AnswerLook.h"

namespace merivo::portrait {

void BubbleTextAnswerButton::Describe(TypeBuilder<BubbleTextAnswerButton>& type) {
    type.Field("letterVelocity", &BubbleTextAnswerButton::letterVelocity)
        .Field("letterTemplate", &BubbleTextAnswerButton::letterTemplate)
        .Field("textController", &BubbleTextAnswerButton::textController);
}

Ref<BubblesTextMinigameElementControl> BubbleTextAnswerButton::Control() const {
    return As<BubblesTextMinigameElementControl>(Owner());
}

void BubbleTextAnswerButton::LayOutText(const Action<>& onComplete) {
    // Without the trim, outer spaces would become empty pieces, because the controller splits at
    // each space.
    textController->Init(std::string(Trim(AnswerText())), onComplete);
}

void BubbleTextAnswerButton::UpdateInteraction() {
    QuizBubblesButton::UpdateInteraction();
    if (!IsDisabled() || !IsAnswerCorrect()) return;
    for (auto& letter : textController->LineParent()->Host().FindAllBelow<RichTextUi>())
        AnswerLook::SetClass(*letter, AnswerLook::ContentClass);
}

void BubbleTextAnswerButton::PointerDown() {
    auto page = Control();
    if (!page) return;
    if (page->ActiveBobble()) return Console::Warning("ActiveBobble IS set", this);
    if (CanBePopped()) {
        Console::Log("OnPointerDown -> Valid", this);
        page->SetActiveBobble(this);
        Shrink();
    }
    Console::Log("OnPointerDown", this);
}

void BubbleTextAnswerButton::PointerUp() {
    auto page = Control();
    if (!page || !page->ActiveBobble()) return;
    if (page->ActiveBobble() != this) return Console::Warning("ActiveBobble NOT this", this);
    if (CanBePopped()) {
        IsAnswerCorrect() ? SpawnPositiveText() : SpawnLetters();
        Console::Log("OnPointerUp -> Valid", this);
        // The page lets go of this bubble before Pop, since PointerDown refuses a press while an
        // active one is set.
        page->SetActiveBobble(nullptr);
        Pop();
    }
    Console::Log("OnPointerUp"); // it may be gone
}

void BubbleTextAnswerButton::SpawnPositiveText() {
    if (auto page = Control()) page->AddPositiveText(AnswerText());
}

// The direction steps from -2 to 2 sideways with 1 upwards and then starts again, so the sixth
// letter flies like the first. Normalizing makes the force equal: at a letterVelocity of 10 the
// first gets about (-8.9, 4.5), the third (0, 10).
void BubbleTextAnswerButton::SpawnLetters() {
    constexpr int mostSideways = 2;
    int sideways = -mostSideways;
    textController->LineParent()->Host().SetActive(false);
    for (auto& characters : DynamicTextWord::SplitIntoKeys(AnswerText())) {
        // Letters are siblings of the bubble, so they stay when it goes.
        auto letter = Instantiate(letterTemplate, Host().Parent());
        letter->SetText(characters);
        letter->Host().SetPosition(Host().Position());
        const Vector2 way{static_cast<float>(sideways), 1};
        letter->GetComponent<Body2D>()->AddForce(way.Normalized() * letterVelocity);
        if (++sideways > mostSideways) sideways = -mostSideways;
    }
}

}
