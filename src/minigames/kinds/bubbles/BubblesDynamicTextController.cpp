#include "minigames/kinds/bubbles/BubblesDynamicTextController.h"

#include "engine/text/Utf8.h"
#include "engine/ui/Layout.h"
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
    DeleteChildren();
    auto addLines = [this](const std::string& part) {
        for (auto& word : DynamicTextWord::SplitIntoLines(part)) {
            auto line = Instantiate(lineTemplate, &lineParent->Host());
            line->SetPreferredHeight(preferredLineHeight);
            line->AppendWord(word, fillColor);
            lines.push_back(line);
        }
    };
    for (auto part : std::views::split(text, ' ')) addLines(std::string(part.begin(), part.end()));
    if (lines.empty()) addLines("");
    StartRoutine(ContinuousBoxOptimizationRoutine(this));
}

Routine BubblesDynamicTextController::ContinuousBoxOptimizationRoutine(Ref<BubblesDynamicTextController> text) {
    co_await Wait::EndOfFrame();
    Layout::RebuildNow(*text->lineParent);
    for (int upper = text->FindShortestPair(); upper >= 0 && text->IsTooHigh(*text->lines[upper]);
         upper = text->FindShortestPair()) {
        text->Merge(upper);
        co_await Wait::NextFrame();
        Layout::RebuildNow(*text->lineParent);
    }
    text->ScaleMainButtonToFitLines();
    text->EncapsulateContentWithVisuals();
    text->ResizeColliderRadius();
    text->onOptimizationComplete();
}

void BubblesDynamicTextController::DebugInit() {
    if (!contentString.empty()) Init(std::string(contentString), {});
}

void BubblesDynamicTextController::LogTextAmount() const {
    Console::Log("Optimizing for " + std::to_string(ToCharacters(contentString).size()) + " characters");
}

void BubblesDynamicTextController::DeleteChildren() {
    Util::DeleteChildren(lineParent->Host(), true);
    lines.clear();
}

int BubblesDynamicTextController::FindShortestPair() const {
    int shortest = -1;
    float least = 0;
    for (int i = 0; i + 1 < static_cast<int>(lines.size()); i++) {
        if (lines[i]->Words().back()->Word().ends_with('-')) continue; // its word goes on below
        const float width = lines[i]->Width() + lines[i + 1]->Width();
        if (shortest >= 0 && width >= least) continue;
        shortest = i;
        least = width;
    }
    return shortest;
}

bool BubblesDynamicTextController::IsTooHigh(const DynamicTextLine& line) const {
    const Vector2 size = lineParent->Size();
    return std::abs(size.x - (size.y - line.Height())) < std::abs(size.x - size.y);
}

void BubblesDynamicTextController::Merge(int upper) {
    auto line = lines[upper], next = lines[upper + 1];
    lines.erase(lines.begin() + upper + 1);
    for (auto& word : std::vector(next->Words())) word->ChangeParent(line);
    DestroyNow(&next->Host());
    line->Rebuild(fillColor);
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
