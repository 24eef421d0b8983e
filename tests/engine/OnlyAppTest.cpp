/*
 * Checks that a second start on the same folder hands its link to the running app and returns
 * false, or becomes the app once the first has gone. The other starts run on threads of their own,
 * because they wait while this one lets frames pass and takes the links.
 */
#include "engine/device/OnlyApp.h"

#include <filesystem>
#include <future>

#include "engine/files/Files.h"
#include "support/EngineTest.h"

namespace merivo {

using testing::ElementsAre;

namespace {

using OnlyAppTest = EngineTest;

TEST_F(OnlyAppTest, ASecondStartHandsItsLinkOverAndEnds) {
    const std::string folder = Files::DataFolder();
    std::filesystem::create_directories(folder);
    auto first = std::make_unique<OnlyApp>(folder);
    ASSERT_TRUE(first->Start("demo://first"));
    EXPECT_THAT(first->TakeLinks(), ElementsAre());

    auto startAnother = [&](const std::string& link) {
        return std::async(std::launch::async, [=] { return OnlyApp(folder).Start(link); });
    };
    auto isDone = [](auto& start) { return start.wait_for(std::chrono::seconds(0)) == std::future_status::ready; };
    // An empty link is handed over too, so the first learns of a start without one.
    for (auto* link : {"demo://open?access=x", ""}) {
        auto second = startAnother(link);
        std::vector<std::string> links;
        EXPECT_TRUE(RunUntil([&] {
            for (auto& each : first->TakeLinks()) links.push_back(each);
            return isDone(second);
        }));
        EXPECT_FALSE(second.get());
        EXPECT_THAT(links, ElementsAre(link));
    }

    // One that comes while the first is saving its last things waits, and is the app then.
    first->StopListening();
    auto next = startAnother("demo://next");
    Run(0.1);
    EXPECT_FALSE(isDone(next));
    // Destroying the first frees the folder, which lets the waiting start return true.
    first.reset();
    EXPECT_TRUE(next.get());
}

}

}
