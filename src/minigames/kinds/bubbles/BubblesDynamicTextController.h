#pragma once

#include "engine/physics2d/Shape2D.h"
#include "minigames/portrait/words/DynamicTextLine.h"

namespace merivo::portrait {

/// Sets a text in a block that is about as high as wide, and makes its bubble as large as that needs.
class BubblesDynamicTextController final : public Component {
    TYPE(BubblesDynamicTextController, Component)
    static void Describe(TypeBuilder<BubblesDynamicTextController>& type);

public:
    /// `onComplete` hears of the end inside the call.
    void Init(const std::string& text, const Action<>& onComplete);
    /// Lays out the authored text, for templates.
    void DebugInit();
    void LogTextAmount() const;

    const std::string& ContentString() const { return contentString; }
    const Ref<UiRect>& LineParent() const { return lineParent; }
    const std::vector<Ref<DynamicTextLine>>& Lines() const { return lines; }

private:
    void DeleteChildren();
    /// The upper one of the two neighbours that make the shortest line together; -1 without neighbours.
    int FindShortestPair() const;
    /// Whether the block gets closer to a square with a line less.
    bool IsTooHigh(const DynamicTextLine& line) const;
    void Merge(int upper);
    void FitBubble();

    std::string contentString;
    float preferredLineHeight = 40;
    Color fillColor;
    Ref<DynamicTextLine> lineTemplate;
    Ref<UiRect> lineParent;  ///< is as large as the lines that it holds
    Ref<UiRect> visualsRect; ///< the round part, which is seen and pressed
    float padding = 100;
    float leastDiameter = 0;
    Ref<CircleShape2D> circle;
    std::vector<Ref<DynamicTextLine>> lines;
};

}
