#pragma once

#include "engine/math/Rect.h"
#include "minigames/framework/content/MinigameAnswers.h"
#include "minigames/framework/content/MinigameElementBase.h"

namespace merivo {

/// An area of a picture, in shares of its size.
class HotspotShape : public Shared {
    TYPE(HotspotShape, Shared)
public:
    /// What it covers, counted from the lower left corner of the picture.
    virtual Rect Area() = 0;

protected:
    HotspotShape() = default;
};

/// How far it stays away from each edge.
class HotspotRectangle final : public HotspotShape {
    TYPE(HotspotRectangle, HotspotShape)
    static void Describe(TypeBuilder<HotspotRectangle>& type);

public:
    Rect Area() override;

    double left = 0, right = 0, top = 0, bottom = 0;
};

/// Its middle counts from the upper left corner. One without an end gets a radius of 0.2.
class HotspotCircle final : public HotspotShape {
    TYPE(HotspotCircle, HotspotShape)
    static void Describe(TypeBuilder<HotspotCircle>& type);

public:
    Rect Area() override;

    double centerX = 0, centerY = 0, radius = 0;
};

class HotspotAnswer : public CompetenceAnswer {
    TYPE(HotspotAnswer, CompetenceAnswer)
    static void Describe(TypeBuilder<HotspotAnswer>& type);

public:
    Ref<HotspotShape> hotspot;
};

/// The question's picture has places to find.
class HotspotMinigameElement final : public MinigameElementBase {
    TYPE(HotspotMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<HotspotMinigameElement>& type);

public:
    int GetNumAnswers() const override {
        return numCorrectRequired != 0 ? numCorrectRequired : static_cast<int>(answers.size());
    }
    std::vector<Ref<ResourceElement>> ScoredAnswers() const override { return {answers.begin(), answers.end()}; }
    std::string ScoreGroup() const override { return "Hotspot"; }
    std::string PageName() const override {
        return IsMarked("IsProcessStep") ? "hotspot/ProcessStepPage" : "hotspot/Page";
    }
    std::string IconName() const override { return "Hotspot"; }

    MediaElement question;
    std::vector<Ref<HotspotAnswer>> answers;
    int numCorrectRequired = 0;
};

}
