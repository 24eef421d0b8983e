#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo {

class RichTextUi;

namespace portrait {

/// A place for one digit of a code, or what stands between digits.
class CodeBox final : public Component {
    TYPE(CodeBox, Component)
    static void Describe(TypeBuilder<CodeBox>& type);

public:
    const Ref<RichTextUi>& Label() const { return label; }
    const std::string& GetText() const;
    void SetText(const std::string& value);
    /// The next digit comes here.
    void SetIsNext(bool value);
    /// There is no box any more. It is as wide as its text, or narrow.
    void MakeSeparator(const std::string& text, bool isNarrow);

private:
    Ref<SceneObject> box, next;
    Ref<RichTextUi> label;
};

}

}
