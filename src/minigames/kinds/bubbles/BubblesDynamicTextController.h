#pragma once

#include <optional>

#include "engine/physics2d/Shape2D.h"
#include "engine/time/Routine.h"
#include "minigames/portrait/words/DynamicTextLine.h"

namespace merivo::portrait {

/// Sets a text in a block that is about as high as wide, and makes its bubble as large as that needs.
class BubblesDynamicTextController final : public Component {
    TYPE(BubblesDynamicTextController, Component)
    static void Describe(TypeBuilder<BubblesDynamicTextController>& type);

public:
    /// Two lines that could become one.
    struct UtilityCalculator {
        Ref<DynamicTextLine> lineA, lineB; ///< the upper one first

        float Height() const { return lineA->Height(); }
        float CombinedWidth() const { return lineA->Width() + lineB->Width(); }
        const Ref<DynamicTextLine>& LineDestroyedOnMigrate() const { return lineB; }
        void MigrateToA() const;
        void RebuildA(Color fill) const { lineA->Rebuild(fill); }
    };

    /// `onComplete` hears of the end, some frames later.
    void Init(const std::string& text, const Action<>& onComplete);
    /// Lays out the authored text, for templates.
    void DebugInit();
    void LogTextAmount() const;

    const std::string& ContentString() const { return contentString; }
    const Ref<UiRect>& LineParent() const { return lineParent; }
    const std::vector<Ref<DynamicTextLine>>& Lines() const { return lines; }

    // The steps of it.
    void DeleteChildrenEditModeEnabled();
    std::vector<UtilityCalculator> UtilityCalculators() const;
    /// The neighbours that make the shortest line together; none without neighbours.
    std::optional<UtilityCalculator> MinUtilityCalculator() const;
    void OptimizeBoxPass(const UtilityCalculator& calculator);
    void ScaleMainButtonToFitLines();
    void EncapsulateContentWithVisuals();
    void ResizeColliderRadius();
    /// Puts two lines together in each frame, until the block is as it should be.
    static Routine ContinuousBoxOptimizationRoutine(Ref<BubblesDynamicTextController> text);

private:
    /// Whether the block gets closer to a square with a line less.
    bool IsTooHigh(const UtilityCalculator& calculator) const;

    std::string contentString;
    float preferredLineHeight = 40;
    Color fillColor;
    Ref<DynamicTextLine> lineTemplate;
    Ref<UiRect> lineParent;              ///< is as large as the lines that it holds
    Ref<UiRect> visualsRect;             ///< the round part
    Ref<UiRect> mainButtonRectTransform; ///< what can be pressed, as large as the words
    float padding = 100;
    Ref<CircleShape2D> circle;
    Action<> onOptimizationComplete;
    std::vector<Ref<DynamicTextLine>> lines;
};

}
