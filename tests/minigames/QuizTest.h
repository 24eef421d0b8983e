/*
 * Sets up the screen, types, texts and scores that quizzes need, and plays them with a simulated
 * pointer. Play loads the quizzes when there are none yet, starts one and keeps its promise in
 * result; a test then clicks or drags, and End or Quit takes the result and hides the panel. Score
 * messages are collected along the way with their places, and Play empties both lists first. Time
 * passes only through steps, so input and waiting happen in a fixed order.
 */
#pragma once

#include <filesystem>

#include "binding/BindingTypes.h"
#include "engine/drawing/DrawingTypes.h"
#include "engine/files/Files.h"
#include "engine/physics2d/Physics2D.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/Rects.h"
#include "gui/Gui.h"
#include "minigames/Minigames.h"
#include "minigames/framework/Minigame.h"
#include "minigames/framework/Minigamer.h"
#include "minigames/framework/content/MinigameElementBase.h"
#include "model/Model.h"
#include "model/scoring/ScoreEventMessage.h"
#include "services/backend/Analytics.h"
#include "services/config/App.h"
#include "services/config/Settings.h"
#include "services/content/VersionHandler.h"
#include "services/texts/Texts.h"
#include "support/DemoServer.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "world/World.h"

namespace merivo {

/// The panels of all kinds on a tablet, with the quizzes of the demo product, played by pointer.
struct QuizTest : ScreenTest {
    // The order matters: types are registered before templates that name them are loaded, and
    // PackDocuments adds the product's folder before texts and scores are read. The last step lets
    // the new objects start.
    explicit QuizTest(int width = 1280, int height = 800) : ScreenTest(width, height) {
        canvas->Host().AddComponent<CanvasScaler>()->SetReferenceSize({1920, 1200});
        AddDrawingTypes();
        AddPhysics2DTypes();
        AddBindingTypes();
        AddModel();
        AddWorld();
        AddGui();
        AddUi();
        AddMinigames();
        PackDocuments();
        Settings::Get<AnalyticsSettings>().trackMinigameSelections = false;
        Instantiate(Resources::Load<SceneObject>("Templates/World/Sounds"));
        panels = Instantiate(Resources::Load<SceneObject>("Templates/Minigames/All"), &canvas->Host());
        Instantiate(Resources::Load<SceneObject>("Templates/UI/Bling"), &canvas->Host());
        Texts::HandleTextsReady(Document("Texts.xml"));
        ScoringDefinition::Initialize(Document("ScoringDefinitions.json"));
        // Keeps both lists in step, so the score at an index belongs to the place at the same
        // index.
        EventBus::Subscribe<ScoreEventMessage>([this](const ScoreEventMessage& message) {
            scores.push_back(message.Score());
            places.push_back(message.Location()->Position().Flat());
        });
        Step();
    }

    /// The app finds the texts and pictures of the product as if it was built with them.
    static void PackDocuments() {
        namespace fs = std::filesystem;
        // Get is copied here, so the change takes effect only with SetConfig.
        auto config = App::AppConfig::Get();
        config.isOfflineApp = true;
        App::AppConfig::SetConfig(config);
        const fs::path content = DemoServer::DemoProduct() / "content", folder = Files::DataFolder() + "/package";
        fs::create_directories(folder / "Versioned");
        // Links instead of copies, under the names the app looks for. Making a link that exists
        // already throws, so the data folder has to be a fresh one for each test.
        fs::create_directory_symlink(content / "Pictures", folder / "Versioned/Images");
        fs::create_directory_symlink(content / "Quizzes", folder / "Versioned/Texts");
        Resources::AddFolder(folder);
        // Comes after the folder is filled and added, so that the versioned files can be found.
        VersionHandler::SelfInit();
    }
    static std::string Document(const std::string& file) {
        // The result is used without asking whether there is one, so the file must exist.
        return *Files::Read(DemoServer::DemoProduct() / "content" / file);
    }
    void LoadQuizzes() {
        auto loaded = Minigame::Initialize(Document("CompetenceIndex.xml"));
        while (loaded.IsPending()) Step();
        // Loading needs frames to go on, hence the steps before this. The error is read only when
        // the assertion fails.
        ASSERT_TRUE(loaded.IsResolved()) << MessageOf(loaded.Error());
    }

    /// Asks the panels to play it, and waits until it can be answered.
    template <class T>
    Ref<T> Play(const Ref<T>& element) {
        scores.clear();
        places.clear();
        // The promise stays pending while the learner answers; marking it as handled leaves it to
        // the test to look at a failure.
        result = Minigamer::PlayInternal(element);
        result.MarkHandled();
        Run(1);
        return element;
    }
    template <class T = MinigameElementBase>
    Ref<T> Play(const std::string& name) {
        // Loads once per test, however many quizzes are played by name.
        if (Minigame::Containers::All().empty()) LoadQuizzes();
        return Play(Minigame::Elements::Get<T>(name));
    }
    /// Takes the result, as those who play quizzes do.
    float End() {
        // An assertion can't be used in a method that returns a value, so a missing result is
        // reported and -1 returned, which is no possible share.
        EXPECT_TRUE(result.IsResolved());
        if (!result.IsResolved()) return -1;
        // Hidden without a transition, so the next quiz can be played right away.
        result.Value()->Panel()->Hide(Transition::Instant());
        Step();
        return result.Value()->CorrectPercent();
    }
    float Quit() {
        EventBus::Publish(New<MinigameQuitMessage>());
        // The result must be there as soon as the message is published, without a step in between.
        EXPECT_TRUE(result.IsResolved() && result.Value()->IsForceQuit());
        return End();
    }

    Ref<SceneObject> Part(std::string_view path) { return panels->Find(path); }
    void Click(Vector2 place) {
        // Moving, pressing and releasing get a step each, so the interface sees them as separate
        // events in this order.
        pointer.MoveTo(place);
        Step();
        pointer.Press();
        Step();
        pointer.Release();
        Step();
    }
    void Click(const Ref<Component>& target) { Click(Middle(target)); }
    void Click(std::string_view path) { Click(Part(path)->Rect()); }
    static Vector2 Middle(const Ref<Component>& target) {
        auto& rect = *target->Host().Rect();
        // Goes from the centre of the rectangle through the object's transform, so the pivot,
        // scale and parents are taken into account.
        return target->Host().ToWorld(rect.Rect().Center()).Flat();
    }
    void Drag(const Ref<Component>& what, Vector2 to) {
        pointer.MoveTo(Middle(what));
        Step();
        pointer.Press();
        Step();
        Vector2 from = pointer.Position();
        for (int i = 1; i <= 12; i++) {
            // Twelve equal parts of the way from where the press began: the third move is at a
            // quarter, and the twelfth exactly at the goal. A single jump would give those who
            // follow the drag no places in between.
            pointer.MoveTo(from + (to - from) * (static_cast<float>(i) / 12));
            Step();
        }
        pointer.Release();
        Step();
    }
    /// With a question of another canvas, as when the learner wants to leave.
    Ref<SceneObject> CoverScreen() {
        auto above = SceneObject::Create("Question")->AddComponent<Canvas>();
        // Above the quiz's canvas, with an image over the whole screen, so that clicks meet it
        // first.
        above->SetSortingOrder(10);
        auto dark = SceneObject::Create("Dark", &above->Host())->AddComponent<Image>();
        FillParent(dark->Rect());
        return &above->Host();
    }
    /// The answers on the screen, in the order of the scene.
    template <class Item>
    std::vector<Ref<Item>> Items() {
        return panels->FindAllBelow<Item>();
    }

    Ref<SceneObject> panels;
    Promise<Minigamer::Result> result;
    std::vector<int> scores;
    std::vector<Vector2> places;
};

}
