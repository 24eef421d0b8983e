/*
 * Plays whole scenarios and measures how near other characters come to the learner's eyes. Watch
 * sorts the characters in each frame: Note opens or extends a meeting for one who is too near, and
 * Tell prints and closes it as soon as that is no longer so. Of these measurements only
 * closeSeconds is checked in the end; the printed meetings are there to be read.
 */
#include "app/PlayTest.h"
#include "dialogue/DialogManager.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Screen.h"
#include "engine/math/Random.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"
#include "world/player/Player.h"

namespace merivo {

namespace {

/// Who comes nearer than a metre to the learner's eyes in whole runs, when, where, and whether they can be seen. SEED=7
/// in the environment plays another run, and PICTURES names a folder for what the learner sees meanwhile.
struct RoomForEyesTest : PlayTest, testing::WithParamInterface<const char*> {
    // The nearest distance starts at 9, above any that is noted, so the first frame of a meeting
    // always replaces it.
    struct Meeting {
        float nearest = 9, seconds = 0, seenSeconds = 0;
        std::string text;
    };

    void Watch() {
        auto camera = Camera::Main();
        // While any of this is missing nothing is measured, and an open meeting stays open.
        if (!Player::Exists() || !camera || Frame() != "Scenario" || Minigamer::HasActiveGame()) return;
        const Vector3 eye = camera->Host().Position(), learner = Player::Instance()->Host().Position();
        const bool isOwnEye = std::hypot(eye.x - learner.x, eye.z - learner.z) < 0.1f; // no other camera
        for (auto& who : Character::Tracker::All()) {
            if (!who->Head() || who->Virtual()) continue;
            const float distance = Distance(who->Head()->Position(), eye);
            const bool talks = who->GetDialogContext() && DialogManager::Instance()->IsInDialog();
            if (distance < 1 && isOwnEye && !talks) Note(*who, distance, learner);
            else Tell(who->Archetype());
        }
        if (!meetings.empty() && getenv("PICTURES")) Look();
    }
    void Note(const Character& who, float distance, Vector3 learner) {
        auto& meeting = meetings[who.Archetype()];
        const Vector3 place = who.Host().Position(), point = Camera::Main()->WorldToViewport(who.Head()->Position());
        auto feet = who.GetComponent<NPCNavigator>();
        const bool walks = feet && !feet->Stands();
        // Written once, so the text tells where both were when the meeting began.
        if (meeting.text.empty())
            meeting.text = std::to_string(std::lround(Clock::Time())) + " s: " + who.Archetype() +
                           (walks ? " walks at " : " stands at ") + ToText(place) + ", the learner " +
                           (PlayerExtensions::IsNavigating(Player::Instance()) ? "walks at " : "stands at ") +
                           ToText(learner);
        meeting.nearest = std::min(meeting.nearest, distance);
        meeting.seconds += Clock::DeltaTime();
        // A point behind the camera can fall within the view's rectangle too, so its depth is
        // asked first.
        if (point.z > 0 && Rect{0, 0, 1, 1}.Contains(point.Flat())) meeting.seenSeconds += Clock::DeltaTime();
        // Stricter than a meeting: below 0.9 m, and only for those who walk. Two at once count
        // double.
        if (walks && distance < 0.9f) closeSeconds += Clock::DeltaTime();
    }
    void Tell(const std::string& archetype) {
        auto found = meetings.find(archetype);
        if (found == meetings.end()) return;
        auto& [nearest, seconds, seenSeconds, text] = found->second;
        printf("%s, %s; %.2f m, for %.1f s, seen for %.1f s\n", GetParam(), text.c_str(), nearest, seconds,
               seenSeconds);
        // Comes last, as the names above refer into the entry. A later approach then begins a new
        // meeting.
        meetings.erase(found);
    }

    std::map<std::string, Meeting> meetings;
    float closeSeconds = 0; ///< of people who walk
};

TEST_P(RoomForEyesTest, PeopleWhoPassKeepTheirDistance) {
    auto* seed = getenv("SEED");
    Random::Seed(seed ? atoi(seed) : 1);
    SignIn();
    Begin(GetParam());
    EXPECT_TRUE(PlayUntil([&] {
        Watch();
        return Frame() == "Summary";
    }));
    printf("%s is over after %.0f s\n", GetParam(), Clock::Time());
    EXPECT_LT(closeSeconds, 2) << "only where there is no other way, and not for long";
    TakeLog();
}

// Names each test after its scenario instead of a number.
INSTANTIATE_TEST_SUITE_P(, RoomForEyesTest, testing::Values("intro", "rush", "complaint", "fish", "petter"),
                         [](auto& info) { return std::string(info.param); });

}

}
