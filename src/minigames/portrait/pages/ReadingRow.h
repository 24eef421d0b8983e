#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/UiRect.h"

namespace merivo::portrait {

/// A row with its box, number or button on the side that suits English. Where one reads from right to left, it is
/// turned round.
class ReadingRow final : public Component {
    TYPE(ReadingRow, Component)
public:
    /// By the first letter.
    static bool IsReadFromRight(std::string_view words);
    /// Turns all rows of a page to the side where its words begin: these, or else the first that stand there.
    static void TurnAll(const SceneObject& page, std::string words = {});
    /// To the other side of what it lies on, and back.
    static void Mirror(UiRect& part);
};

}
