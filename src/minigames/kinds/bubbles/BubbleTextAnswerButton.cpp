#include "minigames/kinds/bubbles/BubbleTextAnswerButton.h"

#include "engine/physics2d/Body2D.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "ui/components/GraphicTweens.h"
#include "ui/feedback/PunchTween.h"

namespace merivo::portrait {

void BubbleTextAnswerButton::Describe(TypeBuilder<BubbleTextAnswerButton>& type) {
    type.Field("letterVelocity", &BubbleTextAnswerButton::letterVelocity)
        .Field("letterTemplate", &BubbleTextAnswerButton::letterTemplate)
        .Field("positiveTextTemplate", &BubbleTextAnswerButton::positiveTextTemplate)
        .Field("textController", &BubbleTextAnswerButton::textController);
}

std::string BubbleTextAnswerButton::Text() const { return std::string(Trim(Answer()->Alternative().text.Value())); }

void BubbleTextAnswerButton::LayOutText() { textController->Init(Text(), {}); }

void BubbleTextAnswerButton::ShowBurst() {
    textController->LineParent()->Host().SetActive(false);
    IsAnswerCorrect() ? SpawnPositiveText() : SpawnLetters();
}

void BubbleTextAnswerButton::SpawnLetters() {
    constexpr double untilTheyAreOffScreen = 2.5;
    constexpr int mostSideways = 2;
    int sideways = -mostSideways;
    for (auto& characters : DynamicTextWord::SplitIntoKeys(Text())) {
        auto letter = Instantiate(letterTemplate, Host().Parent());
        letter->SetText(characters);
        letter->Host().SetPosition(Host().Position());
        const Vector2 way = Vector2{static_cast<float>(sideways), 1}.Normalized();
        letter->GetComponent<Body2D>()->SetVelocity(way * letterVelocity);
        Execute::Delayed(untilTheyAreOffScreen,
                         Bind(letter.Get(), [letter = letter.Get()] { Destroy(&letter->Host()); }));
        if (++sideways > mostSideways) sideways = -mostSideways;
    }
}

void BubbleTextAnswerButton::SpawnPositiveText() {
    constexpr float untilItIsRead = 0.8f, seconds = 0.4f;
    auto text = Instantiate(positiveTextTemplate, Host().Parent());
    text->SetText(Text());
    text->Host().SetPosition(Host().Position());
    text->GetComponent<PunchTweenBehaviour>()->Play();
    TweenAlpha(text, 0, seconds)->SetDelay(untilItIsRead)->OnComplete(Bind(text.Get(), [text = text.Get()] {
        Destroy(&text->Host());
    }));
}

}
