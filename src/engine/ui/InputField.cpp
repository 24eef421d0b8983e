/*
 * Edits a line or a block of text that a label shows. Caret and anchor are byte offsets into the
 * text, and what lies between them is selected; ToShown and FromShown translate them for the
 * label, which may show bullets or a composition as well. Selecting, clicking or typing leads to
 * Begin, while Return, Escape, a closed keyboard, deselecting and disabling lead to End. Typed
 * changes go through Replace, which updates the label before it tells the listeners. ShowCaret
 * then scrolls the label and draws caret and selection on a child of it.
 */
#include "engine/ui/InputField.h"

#include "engine/drawing/Camera.h"
#include "engine/input/Clipboard.h"
#include "engine/text/Utf8.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/TextGraphic.h"

namespace merivo {

/// The caret and what is selected, drawn over the label.
class InputCaret final : public Graphic {
    TYPE(InputCaret, Graphic)
public:
    struct Box {
        merivo::Rect place;
        Color color;
        bool operator==(const Box&) const = default;
    };
    void Show(std::vector<Box> value) {
        // ShowCaret comes here after each move, so equal boxes must not cost a new mesh.
        if (boxes == value) return;
        boxes = std::move(value);
        SetDirty(Dirty::Vertices);
    }
    void BuildMesh(MeshBuilder& mesh) override {
        for (auto& box : boxes) mesh.AddQuad(box.place, box.color);
    }
    /// The text has other lines in a field of another width.
    void RectChanged() override { resized(); }

    Action<> resized;

private:
    std::vector<Box> boxes;
};

static constexpr std::string_view Bullet = "\u2022";

// Counts characters and not bytes, unlike the offsets that the field keeps.
static int CountCharacters(std::string_view text) { return static_cast<int>(ToCharacters(text).size()); }

void InputField::Describe(TypeBuilder<InputField>& type) {
    type.Field("text", &InputField::text)
        .Field("label", &InputField::label)
        .Field("placeholder", &InputField::placeholder)
        .Field("multiline", &InputField::isMultiline)
        .Field("secret", &InputField::isSecret)
        .Field("takesFocus", &InputField::takesFocus)
        .Field("selectsAll", &InputField::selectsAll)
        .Field("characterLimit", &InputField::characterLimit)
        .Field("keyboard", &InputField::keyboardKind)
        .Field("selectionColor", &InputField::selectionColor)
        .Field("caretWidth", &InputField::caretWidth)
        .Field("changed", &InputField::changed)
        .Field("submitted", &InputField::submitted)
        .Field("endedEdit", &InputField::endedEdit)
        .Field("selected", &InputField::selected)
        .Field("deselected", &InputField::deselected)
        .Refers(&InputField::mark)
        .Refers(&InputField::keyboard)
        .Property("text", &InputField::GetText, &InputField::SetText);
}

void InputField::SetText(std::string value) {
    if (value == text) return;
    // Label and caret are up to date before the listeners run.
    SetTextQuietly(std::move(value));
    changed.Invoke(text);
}

void InputField::SetTextQuietly(std::string value) {
    text = std::move(value);
    // The old offsets could lie beyond the new text or inside one of its characters.
    caret = anchor = text.size();
    ShowText();
}

std::string InputField::SelectedText() const {
    // The caret stands before the anchor when the selection was made backwards.
    auto [from, to] = std::minmax(caret, anchor);
    return text.substr(from, to - from);
}

// Editing

void InputField::Activate() {
    // A listener of submitted or endedEdit may call this while Finish still runs. Beginning there
    // would be undone by End or hidden from it, so the wish is only noted and Finish carries it
    // out last.
    wantsToGoOn = isFinishing;
    if (isFinishing) return;
    if (!IsSelected()) Select();
    // Selecting may have begun the edit already, in which case this does nothing; under a pressed
    // finger it has not.
    Begin();
}

void InputField::Begin() {
    if (isEditing || !TakesInput() || !IsSelected()) return;
    isEditing = true;
    wasCancelled = isTouched = false;
    // Escape goes back to this.
    textBefore = text;
    caret = anchor = text.size();
    keyboard = ScreenKeyboard::Open(keyboardKind);
    ShowCaret();
}

void InputField::End() {
    // The flag falls first, so that a listener which deselects or disables the field doesn't end
    // the edit twice.
    if (!std::exchange(isEditing, false)) return;
    // Has to be gone before ShowText, or the label would keep the unfinished characters.
    composition.clear();
    if (keyboard) keyboard->Close();
    ShowText();
    ShowCaret();
    endedEdit.Invoke(text);
    keyboard = nullptr;
}

// Ends the edit but leaves the field selected, so that typing can start another. The text is
// submitted before endedEdit is told.
void InputField::Finish(bool submits) {
    isFinishing = true;
    try {
        if (submits) submitted.Invoke(text);
        End();
    } catch (...) {
        // Otherwise one throwing listener would make Activate put off its work for good.
        isFinishing = false;
        throw;
    }
    isFinishing = false;
    if (std::exchange(wantsToGoOn, false)) Activate();
}

// A finger that comes down on a field may be about to scroll the page: it edits with a click.
void InputField::OnSelect() {
    Selectable::OnSelect();
    bool isPressed = Input::Down(MouseButton::Left);
    if (!isPressed || Input::HasMouse()) Begin();
    // Reached without a press, the whole text is selected: Begin has put the caret at the end, and
    // the anchor goes to the start.
    if (!isPressed) anchor = 0;
    ShowCaret();
    selected.Invoke(text);
}

void InputField::OnDeselect() {
    Selectable::OnDeselect();
    // Listeners hear endedEdit before deselected.
    End();
    deselected.Invoke(text);
}

void InputField::Enabled() {
    Selectable::Enabled();
    // Only noted here; Update selects the field once it takes input.
    isNew = takesFocus;
    if (!label) return;
    label->SetTags(false);
    label->SetWraps(isMultiline);
    ShowText();
}

void InputField::Disabled() {
    Selectable::Disabled();
    // Closes the keyboard and tells endedEdit even when the field goes away in the middle of an
    // edit.
    End();
}

// Keys

bool InputField::TakeKeys() {
    // After Return it is still selected: who goes on typing wants to write something else.
    auto isText = [](auto& stroke) { return !stroke.text.empty(); };
    if (!isEditing && std::ranges::any_of(Input::KeyStrokes(), isText) && IsWithinReach()) {
        Begin();
        // Selects everything, so the first character replaces the old text.
        anchor = 0;
    }
    if (!isEditing) return false;
    // The user has put the screen keyboard away, which ends the edit without submitting.
    if (keyboard && keyboard->Status() != KeyboardStatus::Visible) {
        Finish(false);
        return true;
    }
    if (composition != Input::Composition()) {
        // A secret field keeps its composition empty, so unfinished characters don't show in the
        // clear.
        composition = isSecret ? "" : Input::Composition();
        ShowText();
    }
    for (auto& stroke : Input::KeyStrokes())
        if (isEditing) Take(stroke);
    return true;
}

// Handles one stroke. Text goes to Write whatever the key is; otherwise the key moves the caret,
// erases or finishes.
void InputField::Take(const KeyStroke& stroke) {
    if (!stroke.text.empty()) return Write(stroke.text);
    auto [from, to] = std::minmax(caret, anchor);
    const TextLayout* layout = label ? &label->GetLayout() : nullptr;
    // Where the caret goes by one step: to a word edge with Control or without a label, else to
    // the neighbour that the layout knows, translated to the label's offsets and back.
    auto next = [&](bool forwards) {
        if (stroke.withControl || !layout) return WordEdge(caret, forwards);
        return FromShown(forwards ? layout->NextCaret(ToShown(caret)) : layout->PreviousCaret(ToShown(caret)));
    };
    switch (stroke.key) {
        case Key::Left:
            // Without Shift a selection collapses to its edge and the caret goes no further: with
            // anchor 2 and caret 5, Left gives 2 and Right gives 5.
            return MoveCaret(from != to && !stroke.withShift ? from : next(false), stroke.withShift);
        case Key::Right:
            return MoveCaret(from != to && !stroke.withShift ? to : next(true), stroke.withShift);
        case Key::Up:
            return MoveCaret(LineAway(-1), stroke.withShift);
        case Key::Down:
            return MoveCaret(LineAway(1), stroke.withShift);
        case Key::Home:
        case Key::End: {
            bool isEnd = stroke.key == Key::End;
            if (!isMultiline || !layout) return MoveCaret(isEnd ? text.size() : 0, stroke.withShift);
            constexpr float Far = 1e6f;
            // Asks for the caret nearest to a point far out to the side at the height of the
            // current line, which finds the ends of wrapped lines too.
            return MoveCaret(
                FromShown(layout->CaretAt({isEnd ? Far : -Far, layout->CaretBox(ToShown(caret)).Center().y})),
                stroke.withShift);
        }
        case Key::Backspace:
            return from != to ? Replace("") : Erase(next(false), caret);
        case Key::Delete:
            return from != to ? Replace("") : Erase(caret, next(true));
        case Key::Return:
        case Key::KeypadEnter:
            return isMultiline ? Write("\n") : Finish(true);
        case Key::Escape: {
            // Set before SetText and Finish, whose listeners run at once.
            wasCancelled = true;
            std::string before = textBefore;
            SetText(std::move(before));
            return Finish(false);
        }
        default:
            if (stroke.withControl) TakeWithControl(stroke.key);
    }
}

void InputField::TakeWithControl(Key key) {
    if (key == Key::A) {
        // Puts the anchor at 0 as well, where the second move leaves it.
        MoveCaret(0, false);
        return MoveCaret(text.size(), true);
    }
    if (key == Key::V) return Write(Clipboard::Text());
    // Without a selection the clipboard keeps what it has, and a secret never reaches it.
    if ((key != Key::C && key != Key::X) || isSecret || caret == anchor) return;
    Clipboard::SetText(SelectedText());
    if (key == Key::X) Replace("");
}

// Filters typed and pasted text alike, then puts it in place of the selection. What doesn't fit
// the limit is cut off; if nothing is left, text and selection stay as they are.
void InputField::Write(std::string_view typed) {
    std::string clean;
    // The selection is about to go, so it counts as room: with a limit of 10 and 9 characters, 3
    // of them selected, 4 may come in. A text already over the limit can make this negative, and
    // the loop then takes nothing.
    int room = characterLimit > 0 ? characterLimit - CountCharacters(text) + CountCharacters(SelectedText())
                                  : std::numeric_limits<int>::max();
    for (size_t at = 0; at < typed.size() && room > 0;) {
        char32_t character = TakeCharacter(typed, at);
        // Dropping the carriage return leaves one line break of a pasted pair. What is skipped
        // uses up no room.
        if (character == '\r' || character == 0x7F) continue;
        if (character < ' ') {
            if (character != '\n' && character != '\t') continue;
            if (character == '\t' || !isMultiline) character = ' ';
        }
        AppendCharacter(clean, character);
        room--;
    }
    if (!clean.empty()) Replace(clean);
}

void InputField::Replace(const std::string& with) {
    auto [from, to] = std::minmax(caret, anchor);
    // Nothing to remove and nothing to add, as for Backspace at the very start, must not tell
    // listeners of a change.
    if (from == to && with.empty()) return;
    text.replace(from, to - from, with);
    caret = anchor = from + with.size();
    ShowText();
    changed.Invoke(text);
}

// Selects the range and replaces it with nothing; the ends may come in either order.
void InputField::Erase(size_t from, size_t to) {
    anchor = from;
    caret = to;
    Replace("");
}

void InputField::MoveCaret(size_t position, bool selects) {
    caret = position;
    if (!selects) anchor = caret;
    if (composition.empty()) ShowCaret();
    else ShowText(); // it stands at the caret
}

// Forwards it passes the rest of the word and then the blanks, backwards the blanks and then the
// word: in "ab  cd" 0 leads to 4, and 6 back to 4. Blanks are single bytes that occur in no longer
// UTF-8 character, so the result never splits one.
size_t InputField::WordEdge(size_t position, bool forwards) const {
    auto isBlank = [this](size_t at) { return text[at] == ' ' || text[at] == '\n'; };
    if (forwards) {
        while (position < text.size() && !isBlank(position)) position++;
        while (position < text.size() && isBlank(position)) position++;
    } else {
        while (position > 0 && isBlank(position - 1)) position--;
        while (position > 0 && !isBlank(position - 1)) position--;
    }
    return position;
}

size_t InputField::LineAway(int lines) const {
    // With a single line, up means the start and down the end.
    if (!isMultiline || !label) return lines < 0 ? 0 : text.size();
    auto& layout = label->GetLayout();
    Rect place = layout.CaretBox(ToShown(caret));
    // Heights grow upwards, so -1 line adds the height of the caret and lands in the line above.
    return FromShown(layout.CaretAt(place.Center() - Vector2{0, place.height * static_cast<float>(lines)}));
}

// Pointer

size_t InputField::CaretAt(const PointerData& data) const {
    auto point = label ? label->Rect().ScreenToLocal(data.position, data.pressCamera.Get()) : std::nullopt;
    // Where the position can't be brought into the label, the end of the text is taken.
    return point ? FromShown(label->GetLayout().CaretAt(*point)) : text.size();
}

void InputField::OnPointerDown(PointerData& data) {
    Selectable::OnPointerDown(data);
    // A mouse places the caret on the press, so that a drag can select from there; a finger waits
    // for the click.
    if (data.button == MouseButton::Left && !data.IsFinger()) Touch(data);
}

void InputField::OnPointerClick(PointerData& data) {
    if (data.IsFinger()) Touch(data);
}

void InputField::Touch(const PointerData& data) {
    Begin();
    if (!isEditing) return;
    // Only the first touch of an edit selects everything, and Begin resets that; a second one
    // places the caret.
    if (!std::exchange(isTouched, true) && selectsAll) {
        MoveCaret(0, false);
        return MoveCaret(text.size(), true);
    }
    const bool hasShift = Input::Held(Key::LeftShift) || Input::Held(Key::RightShift);
    MoveCaret(CaretAt(data), hasShift && !data.IsFinger());
}

// A mouse selects from the first pixel on, while a finger has to pass the threshold.
void InputField::OnPotentialDrag(PointerData& data) { data.usesDragThreshold = data.IsFinger(); }

bool InputField::WantsDrag(const PointerData& data) const { return !data.IsFinger(); }

void InputField::OnDrag(PointerData& data) {
    // The anchor stays where the press has put it.
    if (isEditing && data.button == MouseButton::Left && !data.IsFinger()) MoveCaret(CaretAt(data), true);
}

// What shows

std::string InputField::ShownText() const {
    std::string shown;
    if (isSecret) {
        // One bullet for each character, not each byte, so the label's length matches what was
        // typed.
        for (int i = CountCharacters(text); i > 0; i--) shown += Bullet;
        return shown;
    }
    shown = text;
    return shown.insert(caret, composition);
}

// From an offset in the text to one in the label. With the caret at 4 and a composition of 3
// bytes, 6 becomes 9, while 4 stays in front of the composition. In a secret field characters are
// counted: 2 of them lie before byte 6 of the bullets, at 3 bytes each.
size_t InputField::ToShown(size_t position) const {
    if (isSecret) return CountCharacters(std::string_view(text).substr(0, position)) * Bullet.size();
    return position > caret ? position + composition.size() : position;
}

size_t InputField::FromShown(size_t position) const {
    if (isSecret) {
        size_t at = 0;
        for (size_t count = position / Bullet.size(); count > 0 && at < text.size(); count--) TakeCharacter(text, at);
        return at;
    }
    // Takes the composition out again, and whatever lies inside it becomes the caret: with the
    // caret at 4 and 3 bytes, 9 gives 6 and 5 gives 4. The inner minimum keeps the unsigned
    // difference from wrapping round.
    return position > caret ? std::max(caret, position - std::min(position, composition.size())) : position;
}

void InputField::ShowText() {
    if (label) label->SetText(ShownText());
    if (placeholder) placeholder->SetEnabled(text.empty() && composition.empty());
    ShowCaret();
}

void InputField::ShowCaret() {
    // Starts the blinking anew, so the caret is visible right after each move.
    blinkStart = Clock::UnscaledTime();
    // The mark is made only when an edit first needs it.
    if (!label || (!isEditing && !mark)) return;
    if (!mark) {
        mark = SceneObject::Create("Caret", &label->Host())->AddComponent<InputCaret>();
        mark->Host().AddComponent<LayoutElement>()->SetIgnoresLayout(true);
        mark->SetCatchesRays(false);
        FillParent(mark->Rect());
        // Filling the label and sharing its pivot gives the mark the same coordinates, so boxes
        // from the layout can be drawn as they are.
        mark->Rect().SetPivot(label->Rect().Pivot());
        // Bound last, so that placing the mark above doesn't come back here.
        mark->resized = Bind(this, [this] { ShowCaret(); });
    }
    // Also needed after an edit, when it slides the label back to its place.
    KeepCaretInView();
    if (!isEditing) return mark->Show({});

    auto& layout = label->GetLayout();
    std::vector<InputCaret::Box> boxes;
    const std::string& shown = label->GetText();
    // The layout asks for its range in characters, while the offsets count bytes.
    auto characterAt = [&](size_t position) { return CountCharacters(std::string_view(shown).substr(0, position)); };
    auto boxesBetween = [&](size_t from, size_t to) {
        return from == to ? std::vector<Rect>()
                          : layout.Boxes({characterAt(from), characterAt(to) - characterAt(from)});
    };
    auto [from, to] = std::minmax(caret, anchor);
    for (const Rect& box : boxesBetween(ToShown(from), ToShown(to))) boxes.push_back({box, selectionColor});
    // Underlines the composition. It starts at the caret itself, which has the same offset in the
    // label as in the text whenever there is a composition.
    for (const Rect& box : boxesBetween(caret, caret + composition.size()))
        boxes.push_back({{box.x, box.y, box.width, caretWidth / 2}, label->GetColor()});
    // The caret stands behind the composition, where the next character will appear.
    Rect place = layout.CaretBox(ToShown(caret) + composition.size());
    boxes.push_back({{place.x - caretWidth / 2, place.y, caretWidth, place.height}, label->GetColor()});
    mark->Show(std::move(boxes));

    auto camera = label->GetCanvas() ? label->GetCanvas()->ViewCamera() : nullptr;
    auto onScreen = [&](Vector2 point) { return Camera::ToScreen(camera.Get(), label->Host().ToWorld(point)); };
    // Tells the screen keyboard where on the screen the text is being written.
    ScreenKeyboard::ShowPlace(Rect::Between(onScreen(place.Min()), onScreen(place.Max())));
}

/// Long texts slide along under the edges of their label's place.
void InputField::KeepCaretInView() {
    auto& layout = label->GetLayout();
    Rect view = label->Rect().Rect(), place = layout.CaretBox(ToShown(caret) + composition.size());
    Vector2 before = scrolled;
    for (int axis : {0, 1}) {
        // The label has moved by the opposite of what is scrolled, so in its own coordinates the
        // visible part lies that much further on.
        float low = view.Min()[axis] + scrolled[axis], high = view.Max()[axis] + scrolled[axis];
        if (!isEditing || !layout.IsOverflowing() || (axis == 1 && !isMultiline)) scrolled[axis] = 0;
        else if (place.Min()[axis] < low) scrolled[axis] += place.Min()[axis] - low;
        else if (place.Max()[axis] + caretWidth > high) scrolled[axis] += place.Max()[axis] + caretWidth - high;
    }
    if (scrolled != before) label->Rect().Move(before - scrolled);
}

void InputField::Update() {
    // Kept up for as long as input is refused, so the field is selected again as soon as it takes
    // some.
    if (takesFocus && !TakesInput()) isNew = true; // its form has left, or waits for an answer
    else if (isNew) {
        isNew = false;
        Select();
    }
    if (!isEditing || !mark) return;
    // In each second the caret is lit for 0.55 and dark for the rest. A selection stays lit, as it
    // shares the tint with the caret.
    bool isDark = std::fmod(Clock::UnscaledTime() - blinkStart, 1.0) > 0.55 && caret == anchor;
    // The tint leaves the mesh alone, so blinking builds nothing.
    mark->SetTintAlpha(isDark ? 0 : 1);
}

}
