/*
 * Runs one half of a pair in a matching game: it shows its answer as a picture or as text, glides
 * towards a placeholder, passes touches on to its owner and takes on the colours of the result.
 * Until Init has given it owner and placeholder and Started has run, Update leaves it where it is.
 * resolvedState decides what a finger can still do, for only None can be joined. A wrong try
 * leaves it at None, so the button calms down after shaking and can be tried again.
 */
#include "minigames/kinds/connect/ConnectTextButton.h"

#include <cmath>

#include "engine/drawing/Sprite.h"
#include "minigames/kinds/connect/ConnectMinigameElementControl.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "minigames/portrait/effects/UiShake.h"
#include "minigames/portrait/theme/ThemeColors.h"
#include "services/content/VersionedResources.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

void ConnectTextButton::Describe(TypeBuilder<ConnectTextButton>& type) {
    type.Field("leftConnectionPoint", &ConnectTextButton::leftConnectionPoint)
        .Field("rightConnectionPoint", &ConnectTextButton::rightConnectionPoint)
        .Field("fillImages", &ConnectTextButton::fillImages)
        .Field("textField", &ConnectTextButton::textField)
        .Field("imageResultOverlay", &ConnectTextButton::imageResultOverlay)
        .Property("HasImage", &ConnectTextButton::hasImage)
        .Property("HasText", &ConnectTextButton::hasText)
        .Property("Image", &ConnectTextButton::image)
        .Property("Text", &ConnectTextButton::text)
        .Refers(&ConnectTextButton::counterpart)
        .Refers(&ConnectTextButton::placeholder)
        .Refers(&ConnectTextButton::owner)
        .Refers(&ConnectTextButton::finger);
}

void ConnectTextButton::Init(Sides newSide, Ref<UiRect> newPlaceholder, Ref<ConnectMinigameElementControl> newOwner) {
    // The side has to be set before ShowCorrectVisuals runs, which reads it to choose the ring.
    side = newSide;
    placeholder = std::move(newPlaceholder);
    owner = std::move(newOwner);
    ShowCorrectVisuals();
}

void ConnectTextButton::MakePair(const Ref<ConnectTextButton>& left, const Ref<ConnectTextButton>& right) {
    left->counterpart = right;
    right->counterpart = left;
}

void ConnectTextButton::ShowCorrectVisuals() {
    leftConnectionPoint->Host().SetActive(side == Sides::Right);
    rightConnectionPoint->Host().SetActive(side == Sides::Left);
    const MediaElement alternative = Answer() ? Answer()->Alternative() : MediaElement();
    // hasText is read off the hasImage that was just set, so these two lines can't change places.
    hasImage.Set(this, alternative.HasImage());
    hasText.Set(this, !hasImage);
    if (!hasImage) {
        text.Set(this, alternative.text.Value());
        return;
    }
    // The picture comes later, while hasImage already holds. If it can't be loaded, both flags
    // flip and the answer is shown as words instead.
    VersionedSprite::Get(alternative.image)
        .Then(
            this, [this](const Ref<Sprite>& sprite) { image.Set(this, sprite); },
            [this](const std::exception_ptr& problem) {
                Console::Exception(problem, this);
                hasImage.Set(this, false);
                hasText.Set(this, true);
                text.Set(this, Answer()->Alternative().ToText());
            });
}

// Its place

void ConnectTextButton::Started() {
    isFollowing = true;
    SetFillColor(ThemeColors::Secondary().value_or(ThemeColors::Primary()));
}

void ConnectTextButton::Update() {
    // Each frame covers a share of the way that is left: at 0.25, a distance of 100 becomes 75,
    // then 56.25. Clamping to 1 keeps it from overshooting.
    if (isFollowing && owner && placeholder) Follow(Clamp01(owner->ButtonMovementSpeed()));
}

void ConnectTextButton::Follow(float share) {
    // Seen from the parent, since the page itself moves when it comes and goes.
    const auto goal = Host().Parent()->ToLocal(placeholder->Host().ToWorld(placeholder->Rect().Center()));
    auto& rect = *Host().Rect();
    if (!goal) return;
    const Vector3 way = *goal - rect.LocalPosition();
    if (way.Length() > 0.1f) rect.SetLocalPosition(rect.LocalPosition() + way * share);
    if (rect.SizeDelta() == placeholder->Size()) return;
    rect.SetSizeDelta(placeholder->Size());
    FitText();
}

constexpr float Smaller = 0.85f;
constexpr int SizesBelowUsual = 2;

float ConnectTextButton::LeastHeight() {
    constexpr float margins = 24;
    if (!hasText) return 0;
    textField->SetText(text);
    const float usual = textField->FontSize();
    // Two steps of shrinking lead to 0.85 * 0.85 = 0.7225 of the usual size. It is set only for
    // measuring, and put back below.
    textField->SetFontSize(usual * std::pow(Smaller, static_cast<float>(SizesBelowUsual)));
    const float height = textField->PreferredSize(Axis::Vertical) + margins;
    textField->SetFontSize(usual);
    return height;
}

void ConnectTextButton::FitText() {
    // Zero means that the authored size isn't known yet. Each fit starts from that size again, so
    // letters grow back in a larger button. 40 may go to 34 and then 28.9, and stays there even if
    // the text is still too high.
    if (fontSize == 0) fontSize = textField->FontSize();
    textField->SetFontSize(fontSize);
    for (int i = 0; i < SizesBelowUsual && textField->PreferredSize(Axis::Vertical) > textField->Rect().Size().y; i++)
        textField->SetFontSize(textField->FontSize() * Smaller);
}

Vector2 ConnectTextButton::ConnectionPoint() const {
    const Vector3 place = Host().LocalPosition();
    // Only the ring's x counts: a button at (100, 50) with its ring at x 80 gives (180, 50).
    return {place.x + ConnectionRect()->LocalPosition().x, place.y};
}

// How it was

void ConnectTextButton::SetFillColor(Color color) {
    for (auto& each : fillImages) each->SetColor(color);
}

void ConnectTextButton::Flash(Color color) {
    if (!imageResultOverlay || !hasImage) return;
    imageResultOverlay->SetColor(color.WithAlpha(0));
    Tweens::Sequence(imageResultOverlay)
        ->Append(TweenAlpha(imageResultOverlay, 0.6f, 0.2f)->SetEase(Ease::InOutQuad))
        ->Append(TweenAlpha(imageResultOverlay, 0, 1.3f)->SetEase(Ease::OutQuad));
}

void ConnectTextButton::SetPositive() {
    resolvedState = ResolvedStates::Positive;
    if (placeholder) placeholder->Host().SetSiblingIndex(0);
    SetFillColor(ThemeColors::Positive());
    AnswerLook::SetClass(*textField, AnswerLook::ContentClass);
    Mark(true);
    Flash(ThemeColors::Positive());
}

void ConnectTextButton::SetNegative() {
    Flash(ThemeColors::Negative());
    // A second call during the shake ends here, after its flash. Otherwise "before" would hold the
    // negative colour, and calming down would bring that back.
    if (fillImages.empty() || std::exchange(isShaking, true)) return;
    const Color before = fillImages.front()->GetColor();
    SetFillColor(ThemeColors::Negative());
    AnswerLook::SetClass(*textField, AnswerLook::ContentClass);
    Mark(false);
    isFollowing = false;
    auto calmDown = [this, before] {
        isFollowing = true;
        isShaking = false;
        // If it was resolved while it shook, the colours of that result must stay.
        if (resolvedState != ResolvedStates::None) return;
        ConnectionRect()->GetComponent<AnswerLook>()->Reset();
        SetFillColor(before);
        AnswerLook::SetClass(*textField, "primary-content");
    };
    Host().GetOrAddComponent<UiShake>()->Shake(1.5f, 30, 5, Bind(this, calmDown));
}

void ConnectTextButton::Mark(bool isRight) {
    auto joint = ConnectionRect()->GetComponent<AnswerLook>();
    joint->Fill(isRight);
    joint->Mark(isRight);
}

void ConnectTextButton::SetNotSelected(Color color, int number) {
    resolvedState = ResolvedStates::NotSelected;
    ConnectionRect()->GetComponent<AnswerLook>()->Number(number);
    SetFillColor(color);
    AnswerLook::SetClass(*textField, AnswerLook::ContentClass);
}

// The finger

bool ConnectTextButton::CanBeJoined() const {
    return resolvedState == ResolvedStates::None && owner && !owner->IsCompleted() &&
           (owner->IsPanelActive() || !owner->IsShown()); // not on its way out
}

void ConnectTextButton::OnPointerDown(PointerData& data) {
    // With a selection already made, the press is left to OnPointerClick, which hands it to Tap.
    // finger is set before Select, so Finger() is already right when the owner is called.
    if (!CanBeJoined() || owner->HasSelection()) return;
    finger = &data;
    owner->Select(this);
}

void ConnectTextButton::OnPointerUp(PointerData& data) {
    // CanBeJoined isn't asked here, so lifting the finger ends its line even when the round was
    // completed meanwhile.
    if (owner && owner->IsDrawnBy(data)) owner->Deselect();
}

void ConnectTextButton::OnPointerClick(PointerData&) {
    if (CanBeJoined()) owner->Tap(this);
}

void ConnectTextButton::SetPicked(bool value) { TweenScale(&Host(), value ? 1.08f : 1, 0.15f); }

void ConnectTextButton::OnPointerEnter(PointerData& data) {
    if (CanBeJoined() && owner->IsDrawnBy(data)) owner->Attach(this);
}

void ConnectTextButton::OnPointerExit(PointerData& data) {
    if (owner && owner->IsDrawnBy(data)) owner->Detach();
}

}
