/*
 * Moves, scales and colours the card that shows a word, driven by a state that is set from
 * outside. Update runs the step for that state, then matches the card's size to its button and
 * picks colours for the new position. Sleep turns into DeepSleep by itself on arrival; other
 * changes come through SetCurrentOverlayState. For the solution, the state ResolutionAnimation
 * leaves scale and alpha alone, so that the animation methods can set them without Update working
 * against them.
 */
#include "minigames/kinds/blanks/BlanksTextButtonOverlay.h"

#include "engine/time/Clock.h"
#include "engine/ui/Selectable.h"
#include "foundation/execution/PromiseAdapters.h"
#include "foundation/extensions/Rects.h"
#include "minigames/kinds/blanks/BlanksMinigameElementControl.h"
#include "minigames/portrait/Util.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

void BlanksTextButtonOverlay::Describe(TypeBuilder<BlanksTextButtonOverlay>& type) {
    type.Field("text", &BlanksTextButtonOverlay::text)
        .Field("ground", &BlanksTextButtonOverlay::ground)
        .Field("boardColor", &BlanksTextButtonOverlay::boardColor)
        .Field("group", &BlanksTextButtonOverlay::group)
        .Field("card", &BlanksTextButtonOverlay::card)
        .Field("aimedFrame", &BlanksTextButtonOverlay::aimedFrame)
        .Field("look", &BlanksTextButtonOverlay::look)
        .Refers(&BlanksTextButtonOverlay::owner)
        .Refers(&BlanksTextButtonOverlay::targetButton)
        .Refers(&BlanksTextButtonOverlay::shakeTween)
        .Refers(&BlanksTextButtonOverlay::fontTween);
}

void BlanksTextButtonOverlay::Init(const Ref<BlanksMinigameElementControl>& parent, const Ref<BlanksTextButton>& target,
                                   const std::string& content) {
    owner = parent;
    targetButton = target;
    text->SetText(content);
    groundColor = ground->GetColor();
    group->SetAlpha(0);
}

void BlanksTextButtonOverlay::SetCurrentOverlayState(OverlayState value) {
    // The first state set, whichever it is, ends PreInit and brings the card to its starting
    // point.
    if (state == OverlayState::PreInit) {
        // It comes in from one of the sides.
        const float width = targetButton->ParentRectTransform().Size().x;
        // Taking the button's position first gives the card the right height; the next line then
        // replaces only the sideways part.
        Host().SetPosition(targetButton->Host().Position());
        Host().SetLocalPosition({Random::Range(0, 2) == 0 ? width : -width, Host().LocalPosition().y, 0});
    }
    state = value;
    // The solution keeps the alpha as it was, so a word that lay in a blank stays hidden until
    // SetTextEnabled shows it.
    if (state != OverlayState::ResolutionAnimation) SetTextEnabled(state != OverlayState::PlacedInPlaceholder);
    // The card hides the blank, together with the finger.
    aimedFrame->SetActive(state == OverlayState::InPreviewOnPlaceholder);
}

void BlanksTextButtonOverlay::Update() {
    switch (state) {
        case OverlayState::Sleep:
        case OverlayState::DeepSleep: // its place can move
            ScaleTowards({1, 1, 1});
            if (MoveTo(targetButton->Host().Position().Flat())) state = OverlayState::DeepSleep;
            break;
        case OverlayState::Follow:
        case OverlayState::InPreviewOnPlaceholder:
            ScaleTowards(owner->ExpandedScale());
            if (auto& finger = owner->Finger()) MoveTo(finger->position);
            break;
        case OverlayState::PlacedInPlaceholder:
            SetScale({1, 1, 1});
            if (auto& blank = targetButton->CurrentPlaceholder()) MoveTo(blank->Box().Position().Flat());
            break;
        case OverlayState::ResolutionAnimation:
            // Without a provider the card stays where a running animation puts it; calling an
            // empty function would throw.
            if (positionProvider) Host().SetPosition(positionProvider());
            break;
        case OverlayState::PreInit:
            break;
    }
    // Fitting the text measures it repeatedly, so it is done only when the button's size has
    // changed.
    if (const Vector2 size = targetButton->Host().Rect()->Size(); Host().Rect()->Size() != size) {
        SetSize(*Host().Rect(), size);
        FitText();
    }
    UpdateColor();
}

void BlanksTextButtonOverlay::FitText() {
    constexpr float smaller = 0.95f, least = 0.4f;
    // Dividing by the last scale gives back the unshrunk size, so repeated fits don't add up: 38
    // at a scale of 0.95 is 40 again.
    const float usual = text->FontSize() / textScale;
    text->SetFontSize(usual);
    // Shrinks by 5 percent a step until the text fits, with one unit of tolerance. The limit is
    // tested before a step, so the scale can end just below it: 18 steps give about 0.397.
    for (textScale = 1; text->PreferredSize(Axis::Horizontal) > text->Rect().Size().x + 1 && textScale > least;) {
        textScale *= smaller;
        text->SetFontSize(usual * textScale);
    }
}

bool BlanksTextButtonOverlay::MoveTo(Vector2 target) {
    constexpr float near = 0.1f;
    const Vector2 place = Host().Position().Flat(), way = target - place;
    // Covers a share of the remaining way, so the card slows down as it nears: a speed of 10 and a
    // frame of 0.02 seconds give a fifth. The upper bound keeps a long frame from overshooting.
    const float share = std::clamp(owner->ReturnSpeed() * Clock::DeltaTime(), 0.0f, 1.0f);
    // Shares of the rest never quite add up to the whole way, so the last bit is a jump. Arrival
    // is judged before the step, hence reported by the call after the one that came close.
    const bool isThere = way.Length() <= near;
    const Vector2 next = isThere ? target : place + way * share;
    if (next != place) Host().SetPosition(Vector3(next));
    return isThere;
}

void BlanksTextButtonOverlay::ScaleTowards(const Vector3& target) {
    constexpr float near = 0.01f;
    const Vector3 scale = Host().LocalScale(), way = target - scale;
    const float share = std::clamp(owner->ScalingSpeed() * Clock::DeltaTime(), 0.0f, 1.0f);
    SetScale(way.Length() < near ? target : scale + way * share);
}

void BlanksTextButtonOverlay::SetScale(const Vector3& scale) {
    if (Host().LocalScale() == scale) return;
    Host().SetLocalScale(scale);
    // The frame of the keys is around its place, where a card that was only lifted would cover it.
    auto place = targetButton->GetComponent<Selectable>();
    if (place && place->FocusMark()) place->FocusMark()->Host().SetLocalScale(scale);
}

void BlanksTextButtonOverlay::UpdateColor() {
    const bool isOverBoard = owner->IsOverBoard(Host().Position());
    // Once there is a score colour, its own lightness decides about the letters and the board no
    // longer matters.
    const bool isDark = scoreColor ? !ColorUtility::IsLightColor(*scoreColor) : isOverBoard;
    text->SetColor(isDark ? Color::White() : Color::Black());
    ground->SetColor(scoreColor.value_or(isOverBoard ? boardColor : groundColor));
}

void BlanksTextButtonOverlay::Shake(std::optional<float> overrideDuration) {
    if (shakeTween) shakeTween->Kill();
    auto* object = &Host();
    shakeTween = Tweens::Shake(
        object, [object] { return object->LocalEulerAngles(); },
        [object](Vector3 value) { object->SetLocalEulerAngles(value); }, {0, 0, owner->ShakeStrength()},
        overrideDuration.value_or(owner->ShakeDuration()), owner->ShakeVibrato());
    // Ends upright, even if this shake began at a tilt left by one that was cut off.
    shakeTween->OnComplete(Bind(this, [this] { Host().SetLocalEulerAngles({}); }));
}

// The solution

Promise<> BlanksTextButtonOverlay::AnimateTextColor(Color targetColor, float duration) {
    // Starting from the colour now shown avoids a jump, and fills the optional before the tween
    // reads it. Nothing here empties it again, so the card keeps its score colour.
    scoreColor = ground->GetColor();
    return AsPromise(Tweens::To<Color>(
        this, [this] { return *scoreColor; },
        [this](Color color) {
            scoreColor = color;
            // Run at every step, so the letters turn black or white as soon as the ground crosses
            // between dark and light.
            UpdateColor();
        },
        targetColor, duration * 0.5f));
}

Promise<> BlanksTextButtonOverlay::AnimateFontSize(int newSize, float duration) {
    constexpr float near = 0.001f;
    constexpr float margins = 36;
    const float room = Host().Rect()->Size().x - margins, width = text->PreferredSize(Axis::Horizontal);
    // The smaller of the wanted size and the one that fills the room. With a card 336 wide the
    // room is 300; a text 400 wide at size 40 may have 30, so a wanted 36 becomes 30. The lower
    // bound for the width avoids dividing by zero for an empty text.
    const float size =
        std::min(static_cast<float>(newSize) * textScale, text->FontSize() * room / std::max(width, 1.0f));
    if (std::abs(text->FontSize() - size) <= near) return Promise<>::Resolved();
    if (fontTween) fontTween->Kill();
    fontTween = Tweens::To(text, &RichTextUi::FontSize, &RichTextUi::SetFontSize, size, duration);
    return AsPromise(fontTween);
}

void BlanksTextButtonOverlay::HideCard(float duration) {
    const float scale = BlanksPlaceholder::ScaleFor(text->PreferredSize(Axis::Horizontal));
    // Set at once, while only the card fades. The scale lasts only in ResolutionAnimation, since
    // the carried, resting and placed states set their own in Update.
    Host().SetLocalScale({scale, scale, 1});
    TweenAlpha(card, 0, duration);
}

void BlanksTextButtonOverlay::Mark(bool isRight) { look->Mark(isRight); }

}
