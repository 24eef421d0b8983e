/*
 * Breaks a text into short lines and joins neighbours until the block is nearly square, then sizes
 * the bubble around it. Init builds the lines and starts a routine that joins one pair per frame:
 * it lays out, picks the narrowest pair, checks whether one line less helps, and merges. The list
 * of lines and the objects under lineParent must stay in step, as pairs come from the one and the
 * size of the block from the other.
 */
#include "minigames/kinds/bubbles/BubblesDynamicTextController.h"

#include <utility>

#include "engine/text/Utf8.h"
#include "engine/ui/Layout.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Rects.h"
#include "minigames/portrait/Util.h"

namespace merivo::portrait {

void BubblesDynamicTextController::Describe(TypeBuilder<BubblesDynamicTextController>& type) {
    type.Field("ContentString", &BubblesDynamicTextController::contentString)
        .Field("PrefferedLineHeight", &BubblesDynamicTextController::preferredLineHeight)
        .Field("Fillcolor", &BubblesDynamicTextController::fillColor)
        .Field("LineTemplate", &BubblesDynamicTextController::lineTemplate)
        .Field("LineParent", &BubblesDynamicTextController::lineParent)
        .Field("visualsRect", &BubblesDynamicTextController::visualsRect)
        .Field("mainButtonRectTransform", &BubblesDynamicTextController::mainButtonRectTransform)
        .Field("padding", &BubblesDynamicTextController::padding)
        .Field("Collider", &BubblesDynamicTextController::circle)
        .Refers(&BubblesDynamicTextController::lines)
        .Refers(&BubblesDynamicTextController::onOptimizationComplete)
        .Method("DebugInit", &BubblesDynamicTextController::DebugInit)
        .Method("LogTextAmount", &BubblesDynamicTextController::LogTextAmount);
}

void BubblesDynamicTextController::Init(const std::string& text, const Action<>& onComplete) {
    contentString = text;
    onOptimizationComplete = onComplete;
    DeleteChildrenEditModeEnabled();
    auto addLines = [this](const std::string& part) {
        for (auto& word : DynamicTextWord::SplitIntoLines(part)) {
            auto line = Instantiate(lineTemplate, &lineParent->Host());
            line->SetPreferredHeight(preferredLineHeight);
            line->AppendWord(word, fillColor);
            lines.push_back(line);
        }
    };
    for (auto part : std::views::split(text, ' ')) addLines(std::string(part.begin(), part.end()));
    // An empty text splits into no pieces, so an empty word is asked for in their place.
    if (lines.empty()) addLines("");
    Execute::Routine(ContinuousBoxOptimizationRoutine(this));
}

// Static with a Ref, since the controller can be destroyed while the routine waits; after each
// wait the Ref is tested before use.
Routine BubblesDynamicTextController::ContinuousBoxOptimizationRoutine(Ref<BubblesDynamicTextController> text) {
    co_await Wait::EndOfFrame();
    while (text) {
        // The sizes compared below would be stale without a layout after the last merge.
        Layout::RebuildNow(*text->lineParent);
        const auto calculator = text->MinUtilityCalculator();
        if (!calculator || !text->IsTooHigh(*calculator)) break;
        text->OptimizeBoxPass(*calculator);
        co_await Wait::NextFrame();
    }
    if (!text) co_return; // its bubble has burst
    // The collider comes last because its radius is read from the visuals. A block of 200 by 180
    // with a padding of 100 gives a visual side of 300 and, at a scale of 1, a radius of 150.
    text->ScaleMainButtonToFitLines();
    text->EncapsulateContentWithVisuals();
    text->ResizeColliderRadius();
    std::exchange(text->onOptimizationComplete, {})(); // once, also when another text came meanwhile
}

void BubblesDynamicTextController::DebugInit() {
    if (!contentString.empty()) Init(std::string(contentString), {});
}

void BubblesDynamicTextController::LogTextAmount() const {
    Console::Log("Optimizing for " + std::to_string(ToCharacters(contentString).size()) + " characters");
}

void BubblesDynamicTextController::DeleteChildrenEditModeEnabled() {
    Util::DeleteChildren(lineParent->Host(), true);
    lines.clear();
}

std::vector<BubblesDynamicTextController::UtilityCalculator> BubblesDynamicTextController::UtilityCalculators() const {
    std::vector<UtilityCalculator> calculators;
    for (size_t i = 0; i + 1 < lines.size(); i++) {
        auto& words = lines[i]->Words();
        const std::string last = words.empty() ? "" : words.back()->Word();
        // A hyphen that the content lacks came in when a long word was broken, so its two parts
        // must stay apart: "Donau-" from "Donaudampfer" blocks the pair, while a "T-" written in
        // the text does not.
        const bool goesOnBelow = last.ends_with('-') && contentString.find(last) == std::string::npos;
        if (!goesOnBelow) calculators.push_back({lines[i], lines[i + 1]});
    }
    return calculators;
}

std::optional<BubblesDynamicTextController::UtilityCalculator> BubblesDynamicTextController::MinUtilityCalculator()
    const {
    const auto all = UtilityCalculators();
    // Of equal widths the upper pair wins. Lines of 50, 80 and 60 give 130 and 140, so the first
    // two are joined.
    const auto least = std::ranges::min_element(all, {}, &UtilityCalculator::CombinedWidth);
    return least == all.end() ? std::nullopt : std::optional(*least);
}

// The width gained by the merge is left out. At 100 by 200 with lines of 40 the gap falls from 100
// to 60, so merging goes on; at 100 by 120 it stays 20 and the loop ends.
bool BubblesDynamicTextController::IsTooHigh(const UtilityCalculator& calculator) const {
    const Vector2 size = lineParent->Size();
    return std::abs(size.x - (size.y - calculator.Height())) < std::abs(size.x - size.y);
}

void BubblesDynamicTextController::OptimizeBoxPass(const UtilityCalculator& calculator) {
    if (!calculator.lineB) Console::Error("There is no line to migrate on the calculator", this);
    else if (std::erase(lines, calculator.lineB) == 0) Console::Error("Failed to remove line from cache", this);
    calculator.MigrateToA();
    calculator.RebuildA(fillColor);
}

void BubblesDynamicTextController::UtilityCalculator::MigrateToA() const {
    if (!lineB) return;
    // Walks a copy, as ChangeParent may change the list itself, and moves the words out before
    // their old line is destroyed.
    for (auto& word : std::vector(lineB->Words())) word->ChangeParent(lineA);
    DestroyNow(&lineB->Host());
}

void BubblesDynamicTextController::ScaleMainButtonToFitLines() {
    SetSize(*mainButtonRectTransform, lineParent->Size());
}

void BubblesDynamicTextController::EncapsulateContentWithVisuals() {
    const float side = std::max(lineParent->Size().x, lineParent->Size().y) + padding;
    SetSize(*visualsRect, {side, side});
}

void BubblesDynamicTextController::ResizeColliderRadius() {
    circle->SetRadius(visualsRect->Size().x * visualsRect->Host().LocalScale().x * 0.5f);
}

}
