#pragma once

#include "engine/drawing/Screen.h"
#include "minigames/QuizTest.h"
#include "minigames/portrait/host/VerticalMinigameHandlerPanel.h"

namespace merivo::portrait {

/// The quiz pages on a phone, played by a finger:
///
///     PlaySeries({"tf-fish-week"});
///     Tap("Answers/False");
///     Continue();
///     EXPECT_EQ(Percents(), std::vector{100.0f});
struct PortraitTest : QuizTest {
    /// In pixels; a point has one and a half, and a unit of the pages half of one on a screen that is 540 wide.
    explicit PortraitTest(int width = 540, int height = 960, float density = 1.5f) : QuizTest(width, height) {
        Screen::Resize(width, height, density);
        DestroyNow(panels);
        auto scaler = canvas->GetComponent<CanvasScaler>();
        scaler->SetReferenceSize({1080, 1920});
        scaler->SetLeastSize({0, 1440});
        scaler->SetLargestUnit(0.44f);
        panels = Instantiate(Resources::Load<SceneObject>("Templates/Minigames/Portrait/Pages"), &canvas->Host());
        host = panels->GetComponent<VerticalMinigameHandlerPanel>();
        Step();
    }

    /// By their names in the demo product. The first one can be answered when it returns.
    void PlaySeries(const std::vector<std::string>& names) {
        if (Minigame::Containers::All().empty()) LoadQuizzes();
        std::vector<Ref<MinigameElementBase>> elements;
        for (auto& name : names) elements.push_back(Minigame::Elements::Get(name));
        PlayElements(elements);
    }
    void PlayElements(const std::vector<Ref<MinigameElementBase>>& elements) {
        scores.clear();
        places.clear();
        played = Minigamer::PlayMany(elements, [](auto& result) {
            return result->IsForceQuit() ? Promise<>::Rejected(CancelledException()) : Promise<>::Resolved();
        });
        played.MarkHandled();
        Run(1);
    }

    const Ref<QuestionPanel>& Page() const { return host->CurrentQuestionPanel(); }
    template <class T>
    Ref<T> PageAs() const {
        return As<T>(Page());
    }
    /// A part of the present page, by its path.
    Ref<SceneObject> PartOfPage(std::string_view path) {
        auto part = Page()->Host().Find(path);
        EXPECT_TRUE(part) << path;
        return part;
    }
    void Tap(std::string_view path) { Click(PartOfPage(path)->Rect()); }
    void Drag(std::string_view path, Vector2 to) { QuizTest::Drag(PartOfPage(path)->Rect(), to); }
    /// Presses the button that goes on, and waits until the next page is there, or nothing more.
    void Continue() {
        ASSERT_TRUE(host->IsContinueButtonEnabled());
        Run(1.2); // or it would be a second tap on what was there before
        Click("Foot/Next");
        Run(1);
    }

    bool IsOver() const { return !played.IsPending(); }
    /// Of all pages of the series, once it is over.
    std::vector<float> Percents() const {
        std::vector<float> percents;
        EXPECT_TRUE(played.IsResolved());
        if (played.IsResolved())
            for (auto& each : played.Value()) percents.push_back(each->CorrectPercent());
        return percents;
    }

    Ref<VerticalMinigameHandlerPanel> host;
    Promise<Minigamer::Results> played;
};

/// With which a `PageFinger` plays there.
struct PortraitHand {
    void Tap(const Ref<Component>& target) { test.Click(target); }
    void TapAt(Vector2 place) { test.Click(place); }
    void Drag(const Ref<Component>& what, const Ref<Component>& to) { test.QuizTest::Drag(what, QuizTest::Middle(to)); }

    PortraitTest& test;
};

}
