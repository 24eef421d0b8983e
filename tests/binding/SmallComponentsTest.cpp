/*
 * Exercises a handful of unrelated small helpers: tag sets, platform filters, screen resolution,
 * reading times, property setters, event logging and the opening of addresses. The tests share no
 * state of their own. Each one replaces what it needs of the surroundings with lambdas that record
 * calls, such as a fake display or address opener, and then compares the record or the collected
 * log. The link test at the end runs the longest path, from a pointer press through a rich text to
 * the opener.
 */
#include "binding/BindingTypes.h"
#include "binding/PropertyUtils.h"
#include "binding/scene/EngineEventLoggerHelper.h"
#include "binding/scene/PlatformDependent.h"
#include "binding/scene/TagContainer.h"
#include "engine/device/Device.h"
#include "foundation/extensions/ReadSpeedGuestimator.h"
#include "foundation/extensions/ScreenUtil.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

using testing::ElementsAre;

struct SmallComponentsTest : EngineTest {};

TEST_F(SmallComponentsTest, TagsHaveNoCase) {
    TagContainer tags;
    EXPECT_TRUE(tags.Add("Tür"));
    EXPECT_FALSE(tags.Add("TÜR"));
    EXPECT_TRUE(tags.Add("a"));
    EXPECT_TRUE(tags.Contains("tÜr"));
    // Iteration gives the stored lower-case form, not the spelling that was added, and keeps the
    // order of insertion.
    EXPECT_THAT(std::vector(tags.begin(), tags.end()), ElementsAre("tür", "a"));
    EXPECT_TRUE(tags.Remove("A"));
    EXPECT_FALSE(tags.Remove("A"));
}

TEST_F(SmallComponentsTest, ObjectsCanBeForSomePlatformsOnly) {
    Types::Add<PlatformDependent>();
    // The argument is pasted into the JSON as it stands, so callers pass either a quoted list or a
    // single quoted name.
    auto isShown = [&](const char* platforms) {
        return scene
            .Load(R"({"components": [{"type": "PlatformDependent", "supportedPlatforms": )" + std::string(platforms) +
                  "}]}")
            ->IsActive();
    };
    EXPECT_TRUE(isShown(R"(["Android", "Ios"])"));
    // An empty list means no platform at all, not a missing restriction.
    EXPECT_FALSE(isShown("[]"));
    Device::SetPlatform(Platform::Linux);
    EXPECT_FALSE(isShown(R"(["Android", "Ios"])"));
    // The device is still set to Linux here, so Linux counts as Windows for this filter.
    EXPECT_TRUE(isShown(R"("Windows")"));
}

TEST_F(SmallComponentsTest, TheScreenChangesOnlyWhenItMust) {
    std::vector<int> widths;
    Screen::SetDisplay({{{800, 600, 60}, {1920, 1080, 60}},
                        60,
                        false,
                        [&](int width, int height, bool isFullScreen) {
                            widths.push_back(width);
                            // The fake display reports the new size back, so that the second call
                            // with the same arguments finds nothing left to change.
                            Screen::Resize(width, height);
                            (void)isFullScreen;
                        },
                        {}});
    ScreenUtil::SetResolutionToMax(false);
    ScreenUtil::SetResolutionToMax(false);
    EXPECT_THAT(widths, ElementsAre(1920));
    // The size stays the same, but the full-screen flag differs, and that alone is reason for
    // another call.
    ScreenUtil::SetResolutionToMax(true);
    EXPECT_EQ(widths.size(), 2);
}

TEST_F(SmallComponentsTest, LongerTextsStayLonger) {
    using enum ReadSpeedGuestimator::TextType;
    EXPECT_NEAR(ReadSpeedGuestimator::Guestimate(""), 0.9, 1e-5);
    // The 140 characters add 10 seconds to the 0.9 of an empty text, which makes 14 characters a
    // second.
    EXPECT_NEAR(ReadSpeedGuestimator::Guestimate(std::string(140, 'x')), 10.9, 1e-5);
    EXPECT_NEAR(ReadSpeedGuestimator::Guestimate("", CorrectingInformation), 1.1, 1e-5);
}

TEST_F(SmallComponentsTest, AMemberTellsOnlyOfChanges) {
    int member = 3;
    std::string heard;
    auto set = [&](int value) {
        // Setting 3 over 3 calls neither lambda. Setting 4 calls both, and the last one already
        // reads the new member, hence "a4".
        PropertyUtils::SetProperty(
            member, value, [&] { heard += "a"; }, nullptr, [&] { heard += std::to_string(member); });
    };
    set(3);
    set(4);
    EXPECT_EQ(heard, "a4");
}

TEST_F(SmallComponentsTest, AuthoredEventsWriteLogLines) {
    auto logger = Object("Switch")->AddComponent<EngineEventLoggerHelper>();
    logger->logType = LogType::Warning;
    logger->OnEvent(0.5f);
    logger->useStringFormat = true;
    logger->stringFormat = "Value: {0}";
    logger->OnEvent(true);
    // With one argument the only valid index is 0, so this format is reported and the bare value
    // is logged in its place. Three events therefore give four lines.
    logger->stringFormat = "{1}";
    logger->logType = LogType::Exception;
    logger->OnEvent("text");
    logger->isEnabled = false;
    logger->Timestamp();
    EXPECT_THAT(TakeLog(), ElementsAre("Switch: 0.5", "Switch: Value: True",
                                       "StringFormat is not a valid string format string for one argument: {1}",
                                       "Exception: Switch: text"));
}

TEST_F(SmallComponentsTest, OnlyWebAndMailAddressesLeaveTheApp) {
    std::vector<std::string> opened;
    Device::SetUrlOpener([&](const std::string& url) { opened.push_back(url); });
    for (auto* url : {"https://a.example/x?y=1", "HTTP://a.example", "mailto:a@b.example", "file:///etc/passwd",
                      "/bin/sh", "https://", ""})
        Device::OpenUrl(url);
    EXPECT_THAT(opened, ElementsAre("https://a.example/x?y=1", "HTTP://a.example", "mailto:a@b.example"));
    // Each of the four refused addresses leaves one log line, including the bare scheme without a
    // host and the empty string.
    EXPECT_EQ(TakeLog().size(), 4);
}

// Clicks need the screen and the pointer of ScreenTest, which the other tests do without.
struct LinkTest : ScreenTest {};

TEST_F(LinkTest, AClickOnALinkTellsWhich) {
    AddBindingTypes();
    Show(R"({"name": "Text", "rect": {"sizeDelta": [400, 40]}, "components": [
        {"type": "RichTextUi", "text": "<link=\"https://a.example\">Here</link> is more"},
        {"type": "RichTextLinkHelper", "onLinkClicked": {"method": "OpenLinkInfoAsUrl"}}]})");
    std::vector<std::string> opened;
    Device::SetUrlOpener([&](const std::string& url) { opened.push_back(url); });
    Step();
    // The first press lands on the linked word, the second far to the right of it, so one address
    // is expected from two clicks.
    for (float x : {15.0f, 390.0f}) {
        pointer.Press(x, 162);
        Step();
        pointer.Release();
        Step();
    }
    EXPECT_THAT(opened, ElementsAre("https://a.example"));
}

}

}
