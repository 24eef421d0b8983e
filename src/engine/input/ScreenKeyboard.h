#pragma once

#include "engine/core/Ref.h"
#include "engine/math/Rect.h"
#include "engine/types/TypeBuilder.h"

namespace merivo {

enum class KeyboardKind { Default, PhonePad };
enum class KeyboardStatus {
    Visible,
    Closed,
    LostFocus ///< the app was left while it was open
};

/// The keyboard that a device without keys shows on its screen.
class ScreenKeyboard final : public Shared {
    TYPE(ScreenKeyboard, Shared)
public:
    explicit ScreenKeyboard(KeyboardKind kind) : kind(kind) {}

    /// None where keys do the work.
    static Ref<ScreenKeyboard> Open(KeyboardKind kind);
    void Close();
    /// Whether one is on the screen, or was when the app lost the focus.
    static bool IsAnyOpen();

    KeyboardKind Kind() const { return kind; }
    KeyboardStatus Status() const { return status; }

    /// Where text is being written, in pixels of the screen: what helps to write it opens beside that place.
    static void ShowPlace(const Rect& caret);

    /// The engine's call, before components hear of it.
    static void LoseFocus();
    /// For tests: a device with such a keyboard, or without.
    static void SetSupported(bool value);

private:
    KeyboardKind kind;
    KeyboardStatus status = KeyboardStatus::Visible;
};

}
