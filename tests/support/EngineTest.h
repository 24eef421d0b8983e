#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <source_location>

#include "engine/Engine.h"
#include "engine/log/Console.h"
#include "engine/scene/Scene.h"
#include "engine/time/Clock.h"

namespace merivo {

/// The scene of a test, made from documents such as `{"name": "Box", "components": ["Image"]}`.
class TestScene {
public:
    /// Part of the active scene, and awake, when the call returns.
    Ref<SceneObject> Load(std::string_view json);
    /// The first component of this class in it.
    template <class T>
    Ref<T> Load(std::string_view json) {
        return Load(json)->FindBelow<T>(Inactive::Include);
    }
};

/// A fresh engine for each test, with an empty data folder and the log to read. A warning or error that the test didn't
/// take from it fails the test. Only what tells of a server that the test has ended may come at any time. Chance is the
/// same in each run; GTEST_RANDOM_SEED=7 in the environment tries another.
class EngineTest : public testing::Test {
protected:
    EngineTest();
    ~EngineTest() override;

    /// The end is told too, to fixtures which are still whole: their destructors come later.
    void TearDown() override { EndEngine(); }

    void Step(double seconds = 1.0 / 60) { engine->Step(seconds); }
    /// Many frames of a sixtieth.
    void Run(double seconds);
    /// Frames in real time, for what comes from other processes; false when it took more than two minutes,
    /// which machines under load and sanitizers come close to. After one such failure the others come sooner.
    bool RunUntil(const std::function<bool()>& condition);
    /// For what the app does after a while: its clocks run fast, but never ahead of the demo servers, whose answers
    /// would come too late. False when it took longer than that by these clocks.
    bool HurryUntil(const std::function<bool()>& condition, double seconds = 300);

    /// The lines since the last call, without those of type Log unless asked for.
    std::vector<std::string> TakeLog(bool withPlainLines = false);
    /// Takes the same lines, and fails for each that begins otherwise.
    void LogsOnly(std::initializer_list<std::string_view> beginnings,
                  std::source_location caller = std::source_location::current());
    /// Ends the engine before the test does, to look at what that leaves.
    void EndEngine() { engine.reset(); }
    /// The app's next start on the same device: the data folder is as the last run left it.
    void Restart();

    TestScene scene;

    static Ref<SceneObject> Object(std::string name, const Ref<SceneObject>& parent = {}) {
        return SceneObject::Create(std::move(name), parent.Get());
    }

private:
    std::vector<LogLine> log;
    std::unique_ptr<Engine> engine;
};

}
