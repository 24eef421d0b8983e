/*
 * Runs an endless strip of pictures in which the one nearest the middle is selected. Dragging,
 * flicking and gliding all end in Move, which shifts every picture, takes one from the far end to
 * the other where a gap opens, and then selects anew. The images vector is kept in order from left
 * to right and so rotates, while each picture's index keeps its place in the original list. Drags
 * and flicks begin with Stop, as do glides, so that only one of them moves the strip at a time.
 */
#include "minigames/kinds/carousel/ImageCarousel.h"

#include <numeric>

#include "engine/drawing/Sprite.h"
#include "engine/input/TakesKeys.h"
#include "engine/time/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LayoutElement.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Rects.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "minigames/portrait/theme/ThemeColors.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

// A picture

void CarouselImage::Describe(TypeBuilder<CarouselImage>& type) {
    type.Needs<UiRect, AnswerLook, TakesKeys>()
        .Field("fadeImage", &CarouselImage::fadeImage)
        .Field("button", &CarouselImage::button)
        .Property("Image", &CarouselImage::image);
}

void CarouselImage::SetImage(const Ref<Sprite>& sprite) { image.Set(this, sprite); }

void CarouselImage::SetOnClickAction(const Action<>& action) {
    if (!button) return;
    // Clears earlier listeners first, so that a click runs one action however often this is set.
    button->Clicked().RemoveAllListeners();
    button->Clicked().Subscribe(action);
}

void CarouselImage::SetIsSelected(bool value) {
    constexpr float seconds = 0.2f, larger = 1.1f, dimmed = 0.5f;
    GetComponent<TakesKeys>()->SetEnabled(value);
    // The selected picture is drawn larger and would otherwise be partly covered by its
    // neighbours.
    if (value) DrawLast(Host());
    TweenScale(&Host(), value ? larger : 1, seconds);
    TweenAlpha(fadeImage, value ? 0 : dimmed, seconds);
}

void CarouselImage::SetColor(Color color) {
    // The fill is completed at once, so that a mark set right afterwards comes on top of the
    // finished colour.
    if (auto fill = GetComponent<AnswerLook>()->Fill(color, 0)) fill->Complete();
}

// The strip

void ImageCarousel::Describe(TypeBuilder<ImageCarousel>& type) {
    type.Needs<UiRect>()
        .Field("buttonTemplate", &ImageCarousel::buttonTemplate)
        .Field("padding", &ImageCarousel::padding)
        .Field("decelerationRate", &ImageCarousel::decelerationRate)
        .Field("clickToMoveTime", &ImageCarousel::clickToMoveTime)
        .Field("moveToSideVelocity", &ImageCarousel::moveToSideVelocity)
        .Field("parentLayoutElement", &ImageCarousel::parentLayoutElement)
        .Refers(&ImageCarousel::images)
        .Refers(&ImageCarousel::selectedImage)
        .Refers(&ImageCarousel::glide)
        .Method("GoLeft", &ImageCarousel::GoLeft)
        .Method("GoRight", &ImageCarousel::GoRight);
}

Promise<> ImageCarousel::SetSprites(const std::vector<Ref<Sprite>>& sprites) {
    images.clear();
    for (auto& sprite : sprites) {
        auto image = Instantiate(buttonTemplate, &Host());
        // The index is taken before the picture is added, so it counts from 0. Find and
        // ShowFeedback rely on it, since the position in images changes.
        image->index = static_cast<int>(images.size());
        image->SetImage(sprite);
        image->SetOnClickAction(Bind(this, [this, image] { MoveTo(image, clickToMoveTime); }));
        images.push_back(image);
    }
    // Sizes are read only at the end of the frame. Whoever needs the pictures in place has to wait
    // for this promise.
    return Execute::Promise::OnFrameEnd().Then(this, [this] { UpdateLayout(); });
}

Vector2 ImageCarousel::Middle() const {
    constexpr float halfWidthUntilLaidOut = 522;
    const Vector2 size = Host().Rect()->Size();
    const float height =
        size.y > 0 || !parentLayoutElement ? size.y : parentLayoutElement->PreferredSize(Axis::Vertical);
    // The height is negated because positions count downwards from the top edge. Before the layout
    // has run the width can be 0, and then the fixed half width stands in.
    return {size.x > 0 ? size.x / 2 : halfWidthUntilLaidOut, -height / 2};
}

float ImageCarousel::X(const CarouselImage& image) { return image.RectTransform().AnchoredPosition().x; }
float ImageCarousel::Width(const CarouselImage& image) { return image.RectTransform().Size().x; }
void ImageCarousel::Place(const CarouselImage& image, float x) const {
    image.RectTransform().SetAnchoredPosition({x, Middle().y, 0});
}

void ImageCarousel::UpdateLayout() {
    if (images.empty()) return CheckSelected();
    // Where the strip is lower, its pictures are smaller.
    constexpr float roomAround = 1.2f;
    // The second value is the height of the strip divided by 1.2, so a strip 240 high allows
    // pictures of at most 200.
    const float side = std::min(buttonTemplate->Host().Rect()->Size().x, -2 * Middle().y / roomAround);
    for (auto& image : images) image->RectTransform().SetSizeDelta({side, side});
    float length = padding * static_cast<float>(images.size() - 1);
    for (auto& image : images) length += Width(*image);
    float x = Middle().x - length / 2;
    for (auto& image : images) {
        // With pictures of 100, a padding of 20 and the middle at 500, two pictures land at 450
        // and 570. The first is 50 away and gets selected.
        Place(*image, x + (padding + Width(*image)) / 2); // the left one of two is nearer to the middle
        x += Width(*image) + padding;
    }
    // After SetSprites the selection can still be a picture of the previous set. It is renewed
    // here, before its position is used.
    if (std::ranges::find(images, selectedImage) == images.end()) CheckSelected();
    const float way = Middle().x - X(*selectedImage);
    Move(way);
    // One call of WrapAround shifts at most one picture, and Move has made one call already. The
    // loop makes the others, up to one less than there are pictures.
    for (size_t i = 2; i < images.size(); i++) WrapAround(way);
}

void ImageCarousel::CheckSelected() {
    const float middle = Middle().x;
    // An empty strip yields the end iterator and so clears the selection. Of two equally near
    // pictures the left one wins.
    auto nearest = std::ranges::min_element(images, {}, [=](auto& image) { return std::abs(X(*image) - middle); });
    auto found = nearest == images.end() ? nullptr : *nearest;
    // Move comes here at every step, and without this return the selection tweens would start
    // again each time.
    if (found == selectedImage) return;
    if (selectedImage) selectedImage->SetIsSelected(false);
    selectedImage = found;
    if (selectedImage) selectedImage->SetIsSelected(true);
}

Vector2 ImageCarousel::GetSelectedPosition() const {
    constexpr float above = 100;
    if (!selectedImage) return {};
    const Vector2 center = GetScreenRect(*selectedImage->Host().Rect()).Center();
    return {center.x, center.y + above};
}

// Moving

void ImageCarousel::Move(float deltaX) {
    for (auto& image : images) Place(*image, X(*image) + deltaX);
    WrapAround(deltaX);
    CheckSelected();
}

void ImageCarousel::WrapAround(float deltaX) {
    if (images.size() < 2) return;
    auto first = images.front(), last = images.back();
    // The distance between the centres of two neighbours: with pictures of 100 and a padding of 20
    // it is 120.
    const float pitch = (Width(*first) + Width(*last)) / 2 + padding;
    if (deltaX < 0) {
        // Moving left, nothing happens while the last picture still reaches the right edge. Once
        // it has come inside, the first one is placed behind it.
        if (X(*last) >= Host().Rect()->Size().x - Width(*last) / 2) return;
        Place(*first, X(*last) + pitch);
        // Keeps the vector in order from left to right, as front and back are taken for the
        // outermost pictures.
        std::ranges::rotate(images, images.begin() + 1);
    } else {
        if (X(*first) <= Width(*first) / 2) return;
        Place(*last, X(*first) - pitch);
        std::ranges::rotate(images, images.end() - 1);
    }
}

void ImageCarousel::MoveBy(float distance, float time) {
    Stop();
    glided = 0;
    glide = Tweens::To<float>(
        this, [this] { return glided; },
        [this](float value) {
            // The tween runs over the distance covered, and only the difference since the last
            // step is applied. That way pictures can wrap around during a glide without disturbing
            // it.
            const float before = std::exchange(glided, value);
            Move(value - before);
        },
        distance, time);
}

void ImageCarousel::MoveTo(const Ref<CarouselImage>& target, float time) {
    if (target) MoveBy(Middle().x - X(*target), time);
}

Ref<CarouselImage> ImageCarousel::Find(int index) const {
    auto found = std::ranges::find(images, index, &CarouselImage::index);
    return found == images.end() ? nullptr : *found;
}

void ImageCarousel::Stop() {
    useVelocity = false;
    // The member is emptied before the tween is killed, so it never refers to a dead glide.
    if (glide) std::exchange(glide, nullptr)->Kill();
}

// The speed is the distance moved in one Update, positive to the right.
void ImageCarousel::Flick(float speed) {
    Stop();
    velocity = speed;
    useVelocity = true;
}

void ImageCarousel::Update() {
    constexpr float slow = 10, secondsToRest = 0.5f;
    if (!useVelocity) return;
    // Once slow enough, the flick turns into a glide that brings the nearest picture to the
    // middle. With a decelerationRate of 3, a speed of 12 moves the strip by 12 and drops to 9,
    // and the next Update starts the glide.
    if (std::abs(velocity) <= slow) {
        useVelocity = false;
        return MoveTo(selectedImage, secondsToRest);
    }
    Move(velocity);
    // Stops at 0, since a rate above the remaining speed would otherwise send the strip back the
    // other way.
    velocity = velocity < 0 ? std::min(0.0f, velocity + decelerationRate) : std::max(0.0f, velocity - decelerationRate);
}

void ImageCarousel::GoLeft(const Ref<PointerData>& pointerEvent) {
    // A drag that ends on the button is not taken as a press. A call without an event is.
    if (!pointerEvent || !pointerEvent->isDragging) Flick(moveToSideVelocity);
}
void ImageCarousel::GoRight(const Ref<PointerData>& pointerEvent) {
    if (!pointerEvent || !pointerEvent->isDragging) Flick(-moveToSideVelocity);
}

void ImageCarousel::ShowFeedback(int correctIndex) {
    if (!selectedImage) return;
    const bool isCorrect = selectedImage->index == correctIndex;
    selectedImage->GetComponent<AnswerLook>()->Mark(isCorrect);
    selectedImage->SetColor(isCorrect ? ThemeColors::Positive() : ThemeColors::Negative());
    if (isCorrect) return;
    auto correct = Find(correctIndex);
    if (!correct) return;
    // The right picture travels to the middle and becomes the selected one on its way, so
    // selectedImage is no longer the given answer afterwards.
    MoveTo(correct, 1);
    correct->SetColor(ThemeColors::Positive());
    correct->GetComponent<AnswerLook>()->ShowMissed(); // over that colour
}

// The finger

bool ImageCarousel::WantsDrag(const PointerData& data) const {
    const Vector2 way = data.position - data.pressPosition;
    // Compares the whole way since the press: 30 across and 20 down is a drag for the strip, 20
    // across and 30 down is not.
    return std::abs(way.x) >= std::abs(way.y);
}
void ImageCarousel::OnBeginDrag(PointerData&) {
    Stop(); // the finger leads now
    lastDeltas.clear();
}

void ImageCarousel::OnDrag(PointerData& data) {
    constexpr size_t most = 10;
    auto canvas = Host().FindAbove<Canvas>();
    // Turns screen pixels into canvas units, so the pictures keep up with the finger: 30 pixels at
    // a scale factor of 1.5 are 20 units.
    const float delta = data.delta.x / (canvas ? canvas->ScaleFactor() : 1);
    lastDeltas.push_back(delta);
    // Only the last ten steps are kept, so the flick follows how the finger moved at the end and
    // not over the whole drag.
    if (lastDeltas.size() > most) lastDeltas.erase(lastDeltas.begin());
    Move(delta);
}

void ImageCarousel::OnEndDrag(PointerData&) {
    constexpr float least = 0.5f;
    // A drag without a single step has no mean, and dividing by its size would be a division by
    // zero.
    if (lastDeltas.empty()) return;
    const float mean =
        std::accumulate(lastDeltas.begin(), lastDeltas.end(), 0.0f) / static_cast<float>(lastDeltas.size());
    // Steps of 4, 6 and 8 give a flick of 6. That is already below the slow limit in Update, so
    // the strip glides straight to its nearest picture.
    if (std::abs(mean) > least) Flick(mean);
}

}
