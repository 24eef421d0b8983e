/*
 * Reads the state of the shown quiz page, picks the one step that leads towards the best or the
 * worst result, and has the caller's Hand carry it out. Play is meant to be polled with time
 * passing between the calls: no progress is stored here, it is read back from the page each time.
 * Surveys are answered in their overlay, other pages in AnswerPage, which chooses by the type of
 * the minigame or panel. Once a page has nothing more to answer, Play turns to the button in the
 * foot.
 */
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Slider.h"
#include "foundation/extensions/Rects.h"
#include "minigames/kinds/blanks/BlanksMinigameElementControl.h"
#include "minigames/kinds/carousel/ImageCarousel.h"
#include "minigames/kinds/carousel/ImageCarouselMinigameElementControl.h"
#include "minigames/kinds/chain/ChoiceChainAnswerControl.h"
#include "minigames/kinds/chain/ChoiceChainAnswerPairControl.h"
#include "minigames/kinds/code/CodeBox.h"
#include "minigames/kinds/code/CodeInputMinigameElement.h"
#include "minigames/kinds/connect/ConnectMinigameElement.h"
#include "minigames/kinds/connect/ConnectTextButton.h"
#include "minigames/kinds/hotspot/HotspotPage.h"
#include "minigames/kinds/survey/SurveyMinigames.h"
#include "minigames/kinds/survey/SurveyPanels.h"
#include "minigames/kinds/swipe/IQuickSwipeButton.h"
#include "minigames/kinds/swipe/QuickSwipeElementControl.h"
#include "minigames/kinds/swipe/SwipeMinigameElement.h"
#include "minigames/kinds/text/UserInputMinigameElement.h"
#include "minigames/kinds/truefalse/TrueFalseMinigameElement.h"
#include "minigames/portrait/answers/QuizButton.h"
#include "minigames/portrait/answers/RankList.h"
#include "minigames/portrait/host/VerticalMinigameHandlerPanel.h"
#include "support/Devices.h"

namespace merivo::portrait {

/// Plays quiz pages as learners do, whole scenarios among them: the next step to the best result, or to the worst. The
/// hand is a fixture with `Tap(component)`, `TapAt(place)` and `Drag(component, component)`. A new kind of page adds a
/// branch to `AnswerPage`, unless its answers are `QuizButton`s that are only tapped.
template <class Hand>
class PageFinger {
public:
    PageFinger(Hand& hand, bool answersWell) : hand(hand), answersWell(answersWell) {}

    /// False when there was nothing to do yet.
    bool Play(const VerticalMinigameHandlerPanel& host) {
        auto page = host.CurrentQuestionPanel();
        if (!page || !page->IsShown()) return false;
        if (As<SurveyMinigameBase>(page->Minigame())) return AnswerSurvey(*host.Host().Find("SurveyOverlay"));
        // Answers come before the foot button. A page with several answers may enable that button
        // early, and it would be left half done the other way round.
        if (AnswerPage(*page)) return true;
        if (host.IsContinueButtonEnabled()) hand.Tap(Ref<Component>(host.Host().Find("Foot/Next")->Rect()));
        return host.IsContinueButtonEnabled();
    }

private:
    /// The overlay asks one thing after the other.
    bool AnswerSurvey(const SceneObject& overlay) {
        auto next = overlay.Find("Room/Dialog/Buttons/Next/Button");
        // An active overlay whose Next button takes input is moved on first. Only if that button
        // refuses is there something to fill in, and the following call then presses Next.
        if (!overlay.IsActiveInHierarchy() || Press(next)) return overlay.IsActiveInHierarchy();
        if (auto field = overlay.template FindBelow<InputField>()) field->SetText("More time");
        else if (auto slider = overlay.template FindBelow<Slider>()) {
            const Rect way = GetScreenRect(*slider->Host().Rect());
            // On a slider from x = 100 to x = 300 the tap lands at 280 for the best run and at 120
            // for the worst, halfway up.
            hand.TapAt(way.Min() + way.Size() * Vector2{answersWell ? 0.9f : 0.1f, 0.5f});
        } else if (auto answer = overlay.template FindBelow<SurveyMinigameRadioButton>()) {
            hand.Tap(Ref<Component>(answer));
        }
        return true;
    }

    /// False when the page has no more to answer.
    bool AnswerPage(QuestionPanel& page) {
        // Comparing with answersWell turns the choice around for the worst run: a false statement
        // gives false == false, so "Answers/True" is pressed, which is wrong.
        if (auto statement = As<TrueFalseMinigameElement>(page.Minigame()))
            return Press(page, statement->answer == answersWell ? "Answers/True" : "Answers/False");
        // The first branch that returns settles the page, so the loop over QuizButtons at the end
        // only sees pages that none of them has claimed.
        if (auto* blanks = dynamic_cast<BlanksMinigameElementControl*>(&page)) return FillBlank(*blanks);
        if (auto* picture = dynamic_cast<HotspotPage*>(&page)) return TapPicture(*picture);
        if (auto* strip = dynamic_cast<ImageCarouselMinigameElementControl*>(&page)) return TurnCarousel(*strip);
        if (auto* cards = dynamic_cast<QuickSwipeElementControl*>(&page)) return Sort(*cards);
        // One unanswered step per call. When all are answered, the search simply goes on below.
        for (auto& step : page.Host().template FindAllBelow<ChoiceChainAnswerPairControl>())
            if (!step->IsAnswered()) {
                auto& answer = answersWell ? step->CorrectAnswer() : step->IncorrectAnswer();
                hand.Tap(Ref<Component>(answer->Host().Rect()));
                return true;
            }
        if (auto question = As<UserInputMinigameElement>(page.Minigame())) {
            auto field = page.Host().template FindBelow<InputField>();
            // The worst run leaves the field untouched and submits it as it is. After the answer
            // the submit button takes no input, so Press returns false and Play moves on.
            if (answersWell && field->TakesInput()) field->SetText(question->answer.Value());
            return Press(page, "Words/View/All/Entry/Submit");
        }
        // The worst run types no code. It falls through to the end, and the foot button then
        // submits the empty boxes.
        if (auto code = As<CodeInputMinigameElement>(page.Minigame()); code && answersWell) return Type(page, *code);
        if (auto list = page.Host().template FindBelow<RankList>()) return Arrange(list->Buttons());
        if (As<ConnectMinigameElement>(page.Minigame()))
            return Connect(page.Host().template FindAllBelow<ConnectTextButton>());
        // With right, wrong, right, the best run taps the first answer, then the third, then finds
        // nothing and returns false. Selected answers are skipped, since a second tap could take
        // them back.
        for (auto& answer : page.Host().template FindAllBelow<QuizButton>())
            if (!answer->IsSelected() && !answer->IsDisabled() && answer->IsAnswerCorrect() == answersWell &&
                ScriptedPointer::CanPress(*answer)) { // bubbles drift over each other
                hand.Tap(Ref<Component>(answer->Host().Rect()));
                return true;
            }
        return false;
    }

    // Fills one free blank per call with a word that isn't in use yet. For blanks A and B with
    // words A and B, the worst run puts B into the first and A into the second. Words are compared
    // by their text, so two buttons with the same word are interchangeable.
    bool FillBlank(BlanksMinigameElementControl& page) {
        if (page.CurrentGameState() != BlanksMinigameElementControl::GameState::Started) return false;
        for (auto& blank : page.Placeholders())
            for (auto& word : page.Buttons())
                if (!blank->DelegatedButton() && !word->CurrentPlaceholder() &&
                    (word->Word() == blank->CorrectWord()) == answersWell) {
                    hand.Drag(Ref<Component>(word), Ref<Component>(blank));
                    return true;
                }
        // Reached when no fitting pair is left. The button is pressed only while it is visible.
        auto answer = page.Host().Find("Answer/Place/Button");
        return answer->IsActiveInHierarchy() && Press(answer);
    }

    bool TurnCarousel(ImageCarouselMinigameElementControl& page) {
        const auto picture = page.Carousel().SelectedImage();
        // The picture in the middle is the answer, so false means that it already suits the run
        // and Play can confirm it with the foot button. Otherwise the strip turns by one picture
        // per call.
        if (page.HasAnswered() || !picture || page.Answers()[picture->index]->IsCorrect() == answersWell) return false;
        return Press(page, "Words/View/All/Arrows/Right/RoundButton");
    }

    bool TapPicture(const HotspotPage& page) {
        if (!page.TakesTaps()) return false;
        const Rect picture = GetScreenRect(*page.Host().Find("Spots/Picture")->Rect());
        // A spot is empty when it lies outside the screen rectangles of all right hotspots.
        auto isEmpty = [&](Vector2 spot) {
            return std::ranges::none_of(page.CorrectHotspots(), [&](auto& place) {
                return GetScreenRect(*place.graphic->Host().Rect()).Contains(spot);
            });
        };
        // Needs at least one right hotspot, as front() has no meaning on an empty list.
        if (answersWell) hand.Tap(Ref<Component>(page.CorrectHotspots().front().graphic));
        // Tries ten spots down the middle of the picture, at 0.95, 0.85 and so on to 0.05 of its
        // height, and taps the first empty one.
        for (float y = 0.95f; !answersWell && y > 0; y -= 0.1f)
            if (const Vector2 spot = picture.Min() + picture.Size() * Vector2{0.5f, y}; isEmpty(spot))
                return hand.TapAt(spot), true;
        return true;
    }

    bool Sort(const QuickSwipeElementControl& page) {
        auto start = page.Host().Find("Lanes/Start/Card");
        const Ref<IQuickSwipeButton> card = page.Buttons().empty() ? nullptr : page.Buttons().front();
        // Without a card in play there is only the start card to drag, and only until the game has
        // started.
        if (!card && (!start || !start->IsActiveInHierarchy() || page.HasStarted())) return false;
        // A right card goes right in the best run and left in the worst. For the start card
        // isRight is false, so it goes left in the best run and right in the worst.
        const bool isRight =
            card && As<SwipeMinigameElement>(page.Minigame())->IsRight(card->Answer()->CompetenceAnswer());
        hand.Drag(Ref<Component>((card ? As<Component>(card)->Host() : *start).Rect()),
                  Ref<Component>(page.Host().Find(isRight == answersWell ? "Lanes/Right" : "Lanes/Left")->Rect()));
        return true;
    }

    /// The next digit of a code.
    bool Type(QuestionPanel& page, const CodeInputMinigameElement& code) {
        std::string digits = code.answer.Value();
        std::erase_if(digits, [](char character) { return character < '0' || character > '9'; });
        auto boxes = page.Host().template FindAllBelow<CodeBox>();
        // The number of empty boxes tells how far the code has got. For "12,50" the digits are
        // 1250: with four boxes open the next is digit 0, the 1, and with two open it is digit 2,
        // the 5. This needs as many empty boxes at the start as there are digits.
        const auto open = std::ranges::count_if(boxes, [](auto& box) { return box->GetText().empty(); });
        return open > 0 && Press(Util::FindDeepChild(page.Host(), digits.substr(digits.size() - open, 1)));
    }

    /// One row at a time, until all are in their places, or none is.
    bool Arrange(const std::vector<RankList::Row>& rows) {
        for (auto& row : rows) {
            if (row->Locked() || rows.size() < 2) return false;
            if (row->IsInPlace() == answersWell) continue;
            // The best run drags a misplaced row to its own rank. The worst run moves a row that
            // is in place one rank on, and the last one wraps around: (3 + 1) % 4 = 0.
            const size_t rank = answersWell ? row->CorrectIndex() : (row->Index() + 1) % rows.size();
            hand.Drag(Ref<Component>(row), Ref<Component>(rows[rank]));
            return true;
        }
        return false;
    }

    /// One pair, or two halves that don't belong together.
    bool Connect(const std::vector<Ref<ConnectTextButton>>& halves) {
        auto isFree = [](auto& half) { return half->ResolvedState() == ConnectTextButton::ResolvedStates::None; };
        for (auto& half : halves)
            for (auto& other : halves)
                if (isFree(half) && isFree(other) && half->Side() < other->Side() &&
                    (half->Counterpart() == other) == answersWell) {
                    hand.Drag(Ref<Component>(half), Ref<Component>(other));
                    return true;
                }
        return false;
    }

    bool Press(QuestionPanel& page, std::string_view path) { return Press(page.Host().Find(path)); }
    // The object must exist and carry a Button. False means that the button takes no input now,
    // which callers read as nothing to do.
    bool Press(const Ref<SceneObject>& object) {
        auto button = object->template GetComponent<Button>();
        if (!button->TakesInput()) return false;
        hand.Tap(Ref<Component>(button));
        return true;
    }

    // Only a reference, so the hand has to outlive the finger.
    Hand& hand;
    bool answersWell;
};

}
