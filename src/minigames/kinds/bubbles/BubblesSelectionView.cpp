/*
 * Moves answer bubbles by physics and keeps them in their list view. A bubble is prepared in two
 * steps: SetupBegin takes it out of layout and collisions, and Setup later gives it a size, a
 * shape and a velocity. From then on FixedUpdate keeps it going, OnContact makes it flinch, and
 * Reveal bursts it. The view resets the marks after populating, pulls bubbles back inside when its
 * rectangle changes, and keeps the count text up to date.
 */
#include "minigames/kinds/bubbles/BubblesSelectionView.h"

#include "engine/physics2d/Body2D.h"
#include "engine/time/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/LayoutElement.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Rects.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "ui/components/GraphicTweens.h"
#include "ui/feedback/BlingMaster.h"
#include "world/audio/AudioManager.h"

namespace merivo {

// The bubbles

void SelectableBubblesMinimageAnswer::Describe(TypeBuilder<SelectableBubblesMinimageAnswer>& type) {
    AddFields(type);
    type.Needs<Body2D, CircleShape2D>()
        .Field("debugMe", &SelectableBubblesMinimageAnswer::debugMe)
        .Refers(&SelectableBubblesMinimageAnswer::punch);
}

void SelectableBubblesMinimageAnswer::SetupBegin() {
    if (auto element = GetComponent<LayoutElement>()) element->SetEnabled(false);
    // Without its shape it cannot collide while its size is still provisional. Setup switches the
    // shape on again once the radius is known.
    GetComponent<CircleShape2D>()->SetEnabled(false);
    Host().SetLocalScale({1, 1, 1});
    SetWidth(*Host().Rect(), 180);
}

float SelectableBubblesMinimageAnswer::FitSize(float maxWidth) {
    if (auto element = GetComponent<LayoutElement>()) {
        const float width = Host().Rect()->Size().x;
        // Short text keeps the width it already has. Images and longer text get 0.85 of maxWidth
        // from the layout element, so 320 gives 272.
        if (!Media().HasImage() && width <= maxWidth) return width;
        element->SetEnabled(true);
        element->SetPreferredSize(Axis::Horizontal, 0.85f * maxWidth);
        return 0.85f * maxWidth;
    }
    auto label = Host().FindBelow<RichTextUi>(Inactive::Include);
    const float width = label ? label->PreferredSize(Axis::Horizontal) : 0;
    // Without a layout element and with maxWidth 320, text 100 wide gets a bubble of 160, text 200
    // wide gets 200, and text 400 wide gets 272. A missing label counts as width 0 and ends at the
    // lower bound of half maxWidth.
    const float diameter = Media().HasImage() || width > maxWidth ? 0.85f * maxWidth : std::max(0.5f * maxWidth, width);
    SetSize(*Host().Rect(), {diameter, diameter});
    return diameter;
}

void SelectableBubblesMinimageAnswer::Setup(float maxWidth) {
    const float diameter = FitSize(maxWidth);
    auto shape = GetComponent<CircleShape2D>();
    // The radius is set before the shape is enabled, so the bubble never collides with an outdated
    // size.
    shape->SetRadius(diameter / 2);
    shape->SetEnabled(true);
    Host().SetLocalPosition({});
    GetComponent<Body2D>()->SetVelocity({Random::Range(-150.0f, 150.0f), Random::Range(-150.0f, 150.0f)});
    GetCanvasGroup()->SetAlpha(1);
}

/// The drag of its body takes as much again, so that it neither stops nor gets faster.
void SelectableBubblesMinimageAnswer::FixedUpdate() {
    auto body = GetComponent<Body2D>();
    const Vector2 velocity = body->Velocity();
    if (debugMe)
        Console::Error(Value(velocity).ToText() + "   " + Value(velocity.Normalized()).ToText() + "  " +
                           Value(velocity.Length()).ToText(),
                       this);
    body->AddForce(velocity);
}

void SelectableBubblesMinimageAnswer::OnContact(const Contact2D& contact) {
    auto other = contact.other->GetComponent<SelectableBubblesMinimageAnswer>();
    const float now = static_cast<float>(Clock::Time());
    // Only other bubbles count, and for one second after a blow that counted, further ones are
    // ignored.
    if (!other || now <= lastCollisionTime + 1) return;
    lastCollisionTime = now;
    // Negative, so the bubble shrinks for a moment. A relative speed of 50 gives -0.04, a speed of
    // 10 would give -0.008 and is raised to -0.01, and from 100 upwards it stays at -0.08.
    float amount = std::clamp(contact.relativeVelocity.Length() / 125 / -10, -0.08f, -0.01f);
    auto speed = [](auto& bubble) { return bubble.template GetComponent<Body2D>()->Velocity().Length(); };
    // Both bubbles of a pair can get here, but only the faster one plays the sound, so it is not
    // doubled. The slower one flinches a third as much.
    if (speed(*this) > speed(*other)) AudioManager::Instance()->PlayClipByName("bubble_impact_01");
    else amount /= 3;
    // A punch killed halfway leaves its scale behind. Without the reset the next punch would start
    // from there and the bubble would slowly lose its size.
    if (punch) punch->Kill();
    Host().SetLocalScale({1, 1, 1});
    punch = PunchScale(&Host(), {amount, amount, amount}, 3, 2, 1);
}

void SelectableBubblesMinimageAnswer::Reveal() {
    BlingMaster::PlayParticleAndFitToUiRect(Data()->isCorrect ? "BubblesPopCorrect" : "BubblesPopIncorrect",
                                            *Host().Rect(), BlingMaster::EmitType::EllipseShell,
                                            BlingMaster::ScaleMethod::WidthBased);
    if (Data()->isCorrect) AudioManager::Instance()->PlayClipByName("BubblePop");
    // Switched off but not destroyed: the panel still reads its Data for the score after this
    // call.
    Host().SetActive(false);
}

// The view

void BubblesMinigameSelectionView::Describe(TypeBuilder<BubblesMinigameSelectionView>& type) {
    type.Field("numberOfAnswersText", &BubblesMinigameSelectionView::numberOfAnswersText);
}

void BubblesMinigameSelectionView::OnAfterPopulate() {
    ModifyItems([](SelectableBubblesMinimageAnswer& bubble) {
        bubble.HideSignals();
        if (auto look = bubble.GetComponent<portrait::AnswerLook>()) look->Reset();
    });
    LetPopIn(PopIn(PopIn::Punch::None, 0.1f));
    SetNumberOfSelectedString();
}

void BubblesMinigameSelectionView::RectChanged() {
    ModifyItems([room = Host().Rect()->Size()](SelectableBubblesMinimageAnswer& bubble) {
        // Places are measured from the middle. In a room 800 wide, a bubble of 200 may be at most
        // 300 to either side.
        const Vector2 most = (room - bubble.Host().Rect()->Size()) * 0.5f, place = bubble.Host().LocalPosition().Flat();
        auto inside = [&](int axis) {
            // A bubble larger than the room makes most negative. The bound of 0 then holds it in
            // the middle and keeps the lower limit of clamp from exceeding the upper one.
            return std::clamp(place[axis], -std::max(0.0f, most[axis]), std::max(0.0f, most[axis]));
        };
        if (const Vector2 next{inside(0), inside(1)}; next != place) bubble.Host().SetLocalPosition(next);
    });
}

int BubblesMinigameSelectionView::CountCorrect() {
    return CountItems([](auto& bubble) { return bubble.Data()->isCorrect; });
}

int BubblesMinigameSelectionView::CountSelected() {
    return CountItems([](auto& bubble) { return bubble.IsSelected(); });
}

void BubblesMinigameSelectionView::HandleOnItemSelected(const Item& alternative) {
    // The base goes first, so that the counts below already include this selection.
    Base::HandleOnItemSelected(alternative);
    if (CountSelected() == CountCorrect()) ShowTheCorrectOnes();
    SetNumberOfSelectedString();
}

// Marks the right answers that were not selected. The delayed call outlives the loop, so it keeps
// its own pointer instead of the loop's reference.
void BubblesMinigameSelectionView::ShowTheCorrectOnes() {
    for (auto& bubble : Items())
        if (bubble->Data()->isCorrect && !bubble->IsSelected())
            Execute::Delayed(0.1, Bind(bubble.Get(), [item = bubble.Get()] {
                                 item->ShowMissedSignal();
                                 if (auto look = item->GetComponent<portrait::AnswerLook>()) look->ShowMissed();
                             }));
}

void BubblesMinigameSelectionView::SetNumberOfSelectedString() {
    ShowCount(numberOfAnswersText, "a_out_of_b_selected", CountSelected(), CountCorrect());
}

}
