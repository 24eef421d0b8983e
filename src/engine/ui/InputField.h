#pragma once

#include "engine/events/Event.h"
#include "engine/input/Input.h"
#include "engine/input/ScreenKeyboard.h"
#include "engine/ui/Selectable.h"

namespace merivo {

class InputCaret;
class TextGraphic;

/// Takes a text from the keyboard. All its events carry the text as it is then.
class InputField final : public Selectable, public IPointerClick, public IPotentialDrag, public IDrag, public ISubmit {
    TYPE(InputField, Selectable)
    static void Describe(TypeBuilder<InputField>& type);

public:
    const std::string& GetText() const { return text; }
    void SetText(std::string value);
    /// Nobody hears of it.
    void SetTextQuietly(std::string value);

    /// Starts editing. Called while editing ends, it starts again right after.
    void Activate();
    bool IsEditing() const { return isEditing; }
    /// Whether Escape has ended the last editing; the text is what it was before.
    bool WasCancelled() const { return wasCancelled; }
    std::string SelectedText() const;

    void SetKeyboardKind(KeyboardKind value) { keyboardKind = value; }
    /// While it is edited on a device that shows one on its screen.
    const Ref<ScreenKeyboard>& Keyboard() const { return keyboard; }

    /// Also when code has changed it.
    Event<std::string>& Changed() { return changed; }
    /// Return was pressed. The end of editing comes right after.
    Event<std::string>& Submitted() { return submitted; }
    Event<std::string>& EndedEdit() { return endedEdit; }
    Event<std::string>& Selected() { return selected; }
    Event<std::string>& Deselected() { return deselected; }

    bool TakeKeys() override;
    void OnSelect() override;
    void OnDeselect() override;
    void OnSubmit() override { Begin(); }
    void OnPointerDown(PointerData& data) override;
    void OnPointerClick(PointerData& data) override;
    void OnPotentialDrag(PointerData& data) override;
    bool WantsDrag(const PointerData& data) const override;
    void OnDrag(PointerData& data) override;

protected:
    void Enabled() override;
    void Disabled() override;
    void Update() override;
    bool ShowsFocus() const override { return IsSelected(); }

private:
    void Begin();
    void End();
    void Finish(bool submits);
    void Touch(const PointerData& data);

    void Take(const KeyStroke& stroke);
    void TakeWithControl(Key key);
    void Write(std::string_view typed);
    /// In place of what is selected.
    void Replace(const std::string& with);
    void Erase(size_t from, size_t to);
    /// The other end of the selection comes along, unless it grows.
    void MoveCaret(size_t position, bool selects);
    size_t WordEdge(size_t position, bool forwards) const;
    size_t LineAway(int lines) const;

    // The label shows bullets in place of secrets, and what an input method has not finished. Its positions are its
    // own.
    std::string ShownText() const;
    size_t ToShown(size_t position) const;
    size_t FromShown(size_t position) const;
    size_t CaretAt(const PointerData& data) const;

    void ShowText();
    void ShowCaret();
    void KeepCaretInView();

    std::string text;
    Ref<TextGraphic> label;
    Ref<Graphic> placeholder; ///< shows while there is no text
    bool isMultiline = false, isSecret = false;
    bool takesFocus = false; ///< as soon as it is there
    bool selectsAll = false; ///< with the first touch: what stands there is written anew, not mended
    int characterLimit = 0;  ///< 0 for none
    KeyboardKind keyboardKind = KeyboardKind::Default;
    Color selectionColor{0.2f, 0.5f, 1, 0.35f};
    float caretWidth = 2;
    Event<std::string> changed, submitted, endedEdit, selected, deselected;

    bool isNew = false, isEditing = false, isFinishing = false, wantsToGoOn = false, wasCancelled = false;
    bool isTouched = false; ///< since the editing began
    std::string textBefore, composition;
    size_t caret = 0, anchor = 0; ///< the selection lies between them
    Vector2 scrolled;
    double blinkStart = 0;
    Ref<InputCaret> mark;
    Ref<ScreenKeyboard> keyboard;
};

}
