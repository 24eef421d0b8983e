#include "gui/scrolling/ScrollByKeys.h"

#include "engine/input/Focus.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"

namespace merivo {

void ScrollByKeys::Describe(TypeBuilder<ScrollByKeys>& type) { type.Needs<ScrollView>(); }

void ScrollByKeys::Update() {
    auto view = GetComponent<ScrollView>();
    auto viewport = view->Viewport();
    if (!viewport || !view->Content()) return;
    const float page = viewport->Size().y, hidden = view->Content()->Size().y - page;
    if (hidden <= 0) return;

    // Somebody who has asked a question reads the answer from there.
    const auto selected = Focus::Selected();
    const bool isTaken = selected && !selected->GetComponent<InputField>();
    constexpr float line = 60;
    float way = 0;
    for (auto& stroke : Input::KeyStrokes()) {
        if (stroke.key == Key::PageDown) way += page * 0.8f;
        if (stroke.key == Key::PageUp) way -= page * 0.8f;
        if (isTaken) continue;
        if (stroke.key == Key::Down) way += line;
        if (stroke.key == Key::Up) way -= line;
    }
    if (way != 0) view->SetVerticalPosition(std::clamp(view->VerticalPosition() - way / hidden, 0.0f, 1.0f));
}

}
