/*
 * Keeps option texts and the index of the chosen one, shows that one in a caption and offers them
 * all in a list. Open() puts a cover behind the list and adds a copy of the template toggle for
 * each option; `shown` holds these objects, the cover first, until Close() destroys them. An
 * option leads to Choose(), a press on the cover to Close(). `isOpen` is checked along the way,
 * because showing an option can close the list while it is being filled.
 */
#include "engine/ui/DropDown.h"

#include "engine/core/Exceptions.h"
#include "engine/input/Focus.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/TextGraphic.h"
#include "engine/ui/Toggle.h"

namespace merivo {

void DropDown::Describe(TypeBuilder<DropDown>& type) {
    type.Field("options", &DropDown::options)
        .Field("value", &DropDown::value)
        .Field("caption", &DropDown::caption)
        .Field("list", &DropDown::list)
        .Field("item", &DropDown::item)
        .Field("changed", &DropDown::changed)
        .Refers(&DropDown::shown)
        .Property("value", &DropDown::Value, &DropDown::SetValue);
}

void DropDown::ClearOptions() {
    options.clear();
    // Set directly, so listeners to the change hear nothing of it.
    value = 0;
    if (caption) caption->SetText("");
}

void DropDown::AddOption(std::string text) {
    options.push_back(std::move(text));
    // True when the new option is the chosen one: after ClearOptions() the value is 0, and the
    // first option added brings the caption back.
    if (value == static_cast<int>(options.size()) - 1) ShowCaption();
}

void DropDown::RemoveOption(int index) {
    if (!IsOption(index)) throw ArgumentOutOfRangeException("index");
    options.erase(options.begin() + index);
}

void DropDown::SetValue(int index) {
    // With three options 7 becomes 2; without options the result is 0. An index that ends up at
    // the present value raises no event.
    index = std::clamp(index, 0, std::max(0, static_cast<int>(options.size()) - 1));
    if (value == index) return;
    value = index;
    ShowCaption();
    changed.Invoke(value);
}

void DropDown::ShowCaption() {
    if (caption && IsOption(value)) caption->SetText(options[value]);
}

void DropDown::Enabled() {
    Selectable::Enabled();
    ShowCaption();
}

void DropDown::Disabled() {
    Selectable::Disabled();
    Close();
}

// The list

int DropDown::DrawingOrder() const {
    // A canvas with order 0 is drawn as part of the one above it, so the search goes on upwards
    // until it meets one with another order.
    const Canvas* canvas = nullptr;
    for (auto* object = &Host(); object; object = object->Parent())
        if (auto above = object->GetComponent<Canvas>(); above && (!canvas || canvas->SortingOrder() == 0))
            canvas = above.Get();
    return canvas ? canvas->SortingOrder() : 0;
}

void DropDown::Open() {
    if (isOpen || !list || !item || !TakesInput()) return;
    isOpen = true;
    int order = DrawingOrder();
    // With the control at order 3 the cover gets 4 and the list 5: the cover catches presses meant
    // for the control and what is around it, but not those for the list.
    CoverScreen(order + 1);
    item->Host().SetActive(false);
    // What an option has on it may switch the control off as soon as it shows.
    for (int i = 0; isOpen && IsOption(i); i++) AddItem(i);
    if (!isOpen) return;
    list->Host().GetOrAddComponent<Canvas>()->SetSortingOrder(order + 2);
    list->Host().SetActive(true);

    // The corners read below are right only once the layout has given the list the height of its
    // options.
    Layout::RebuildNow(*list);
    auto canvas = Host().FindAbove<Canvas>();
    if (canvas && canvas->Mode() == CanvasMode::Overlay && list->WorldCorners()[0].y < 0) {
        TurnList();
        // If the list stands out at the top after turning, it goes back below the control.
        if (list->WorldCorners()[1].y > canvas->Root().Host().Rect()->WorldCorners()[1].y) TurnList();
    }
    // The cover is at index 0, so option i is at i + 1.
    if (isOpen && IsOption(value)) Focus::Select(shown[value + 1]);
}

void DropDown::AddItem(int index) {
    auto copy = Instantiate(item, item->Host().Parent());
    shown.push_back(&copy->Host());
    copy->Host().SetName(options[index]);
    if (auto label = copy->Host().FindBelow<TextGraphic>(Inactive::Include)) label->SetText(options[index]);
    // Set before the listener is added, so that marking the present option doesn't choose it and
    // close the list.
    copy->SetOn(index == value);
    copy->Changed().AddListener(Bind(this, [this, index] { Choose(index); }));
    copy->Host().SetActive(true);
}

/// A press beside the list closes it, and does nothing else.
void DropDown::CoverScreen(int order) {
    auto canvas = Host().FindAbove<Canvas>();
    auto cover = SceneObject::Create("Cover", canvas ? &canvas->Root().Host() : &Host());
    cover->AddComponent<Canvas>()->SetSortingOrder(order);
    // Invisible, but the press needs a graphic to hit.
    cover->AddComponent<Image>()->SetColor(Color::Clear());
    FillParent(*cover->Rect());
    auto button = cover->AddComponent<Button>();
    button->SetNavigationMode(NavigationMode::None);
    button->Clicked().AddListener(Bind<&DropDown::Close>(this));
    shown.push_back(cover);
}

// Mirrors the placement vertically, so a second call undoes the first. Anchors at y 0, pivot 1 and
// position -2 become anchors at 1, pivot 0 and position 2.
void DropDown::TurnList() {
    isTurned = !isTurned;
    Vector2 min = list->AnchorMin(), max = list->AnchorMax(), pivot = list->Pivot();
    Vector3 position = list->AnchoredPosition();
    list->SetAnchorMin({min.x, 1 - max.y});
    list->SetAnchorMax({max.x, 1 - min.y});
    list->SetPivot({pivot.x, 1 - pivot.y});
    list->SetAnchoredPosition({position.x, -position.y, position.z});
}

void DropDown::Close() {
    if (!std::exchange(isOpen, false)) return;
    auto selected = Focus::Selected();
    // Must be found out before `shown` is emptied. The focus returns to the control only if it was
    // in the list.
    bool hadFocus = std::ranges::find(shown, selected) != shown.end();
    for (auto& object : std::exchange(shown, {})) Destroy(object);
    if (list) {
        list->Host().SetActive(false);
        if (isTurned) TurnList();
    }
    if (hadFocus && TakesInput()) Select();
}

void DropDown::Choose(int index) {
    // Closes first, so that listeners to the change find the list closed and may open it again.
    Close();
    SetValue(index);
}

void DropDown::Update() {
    if (isOpen && Input::Down("Cancel")) Close();
}

void DropDown::OnPointerClick(PointerData& data) {
    if (data.button == MouseButton::Left) Open();
}

void DropDown::OnSubmit() { Open(); }

}
