#pragma once

#include "engine/ui/RichTextUi.h"

namespace merivo::portrait {

class DynamicTextLine;

/// Base of the parts of a text that is built of objects, so that each can move on its own.
class DynamicTextComponent : public Component {
    TYPE(DynamicTextComponent, Component)
    static void Describe(TypeBuilder<DynamicTextComponent>& type);

public:
    UiRect& RectTransform() const { return *Host().Rect(); }
    float Width() const { return RectTransform().Size().x; }
    float Height() const { return RectTransform().Size().y; }
    void SetPreferredHeight(float value);

protected:
    /// Its parts stand in the order in which one reads the text.
    void ArrangeFor(const std::string& text);
};

/// A letter, or as many as hang together.
class DynamicTextKey final : public DynamicTextComponent {
    TYPE(DynamicTextKey, DynamicTextComponent)
    static void Describe(TypeBuilder<DynamicTextKey>& type);

public:
    void Init(const std::string& characters, Color fill);

    Ref<RichTextUi> text;
};

/// The gap between two words.
class DynamicTextSpace final : public DynamicTextComponent {
    TYPE(DynamicTextSpace, DynamicTextComponent)
};

class DynamicTextWord final : public DynamicTextComponent {
    TYPE(DynamicTextWord, DynamicTextComponent)
    static void Describe(TypeBuilder<DynamicTextWord>& type);

public:
    /// The line may be none.
    void Init(const Ref<DynamicTextLine>& parent, const std::string& text, Color fill);
    Ref<DynamicTextKey> AddKey(const Ref<DynamicTextLine>& parent, const std::string& characters, Color fill);
    void RemoveKey(size_t index);
    void ChangeParent(const Ref<DynamicTextLine>& newParentLine);

    const std::string& Word() const { return word; }
    std::string ToText() const override { return word; }
    const std::vector<Ref<DynamicTextKey>>& Keys() const { return keys; }
    /// Right at any time, unlike that of its rectangle.
    float TextWidth() const;

    /// One text for each key of a word. Cursive letters stay together: apart, they have other shapes.
    static std::vector<std::string> SplitIntoKeys(const std::string& word);
    /// A long word in parts to stand below each other, all but the last with a hyphen.
    static std::vector<std::string> SplitIntoLines(const std::string& word);

protected:
    void Destroyed() override;

private:
    Ref<DynamicTextKey> keyTemplate;
    std::vector<Ref<DynamicTextKey>> keys;
    std::string word;
    Ref<DynamicTextLine> currentParentLine;
};

}
