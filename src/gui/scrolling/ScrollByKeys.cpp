/*
 * Scrolls a view by keys in `Update`, at once, or by `ReadOn`, in a glide. Both turn a way in
 * units of height into a share of the hidden height, since the view's position runs from 1 at the
 * top to 0 at the end. Where nothing is hidden they do nothing, which also keeps them from
 * dividing by zero.
 */
#include "gui/scrolling/ScrollByKeys.h"

#include "engine/input/Focus.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"

namespace merivo {

/// What was read last is still seen.
static constexpr float StepInPages = 0.8f;

void ScrollByKeys::Describe(TypeBuilder<ScrollByKeys>& type) {
    type.Needs<ScrollView>().Method("ReadOn", &ScrollByKeys::ReadOn).Refers(&ScrollByKeys::gliding);
}

float ScrollByKeys::PageHeight() const {
    auto viewport = GetComponent<ScrollView>()->Viewport();
    return viewport ? viewport->Size().y : 0;
}

float ScrollByKeys::HiddenHeight() const {
    auto content = GetComponent<ScrollView>()->Content();
    return content ? content->Size().y - PageHeight() : 0;
}

void ScrollByKeys::ReadOn() {
    const float hidden = HiddenHeight();
    // A call during a glide is dropped, so quick calls don't add up.
    if (hidden <= 0 || (gliding && gliding->IsActive())) return;
    auto view = GetComponent<ScrollView>();
    view->Stop();
    // With a page of 500 and 1000 hidden, a step is 400 / 1000, from 1 to 0.6.
    const float end = std::max(0.0f, view->VerticalPosition() - PageHeight() * StepInPages / hidden);
    gliding = Tweens::To(view, &ScrollView::VerticalPosition, &ScrollView::SetVerticalPosition, end, 0.35f);
    gliding->SetEase(Ease::InOutCubic);
}

void ScrollByKeys::Update() {
    const float page = PageHeight(), hidden = HiddenHeight();
    if (hidden <= 0) return;
    auto view = GetComponent<ScrollView>();

    // Somebody who has asked a question reads the answer from there.
    const auto selected = Focus::Selected();
    const bool isTaken = selected && !selected->GetComponent<InputField>();
    constexpr float line = 60;
    float way = 0;
    // All strokes of a frame are added up first, so opposite ones cancel out. The page keys work
    // even while a control has the focus.
    for (auto& stroke : Input::KeyStrokes()) {
        if (stroke.key == Key::PageDown) way += page * StepInPages;
        if (stroke.key == Key::PageUp) way -= page * StepInPages;
        if (isTaken) continue;
        if (stroke.key == Key::Down) way += line;
        if (stroke.key == Key::Up) way -= line;
    }
    if (way != 0) view->SetVerticalPosition(std::clamp(view->VerticalPosition() - way / hidden, 0.0f, 1.0f));
}

}
