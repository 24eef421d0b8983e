/*
 * Checks the parts of the shell that are set from outside: theme colours from a style sheet, sign
 * textures by language, popups, the product's configuration and the learner's own settings. Each
 * test feeds in a small piece of text or a single call and then reads the result back through the
 * same static classes the app uses. Several also check the log, since a fallback is meant to be
 * reported there and other lines are not expected.
 */
#include "ShellTest.h"
#include "app/scenario/lifecycle/Popup.h"
#include "app/shell/boot/MerivoConfig.h"
#include "app/shell/menu/Leaderboards.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "engine/files/Preferences.h"
#include "engine/solid/Material.h"
#include "engine/solid/MeshRenderer.h"
#include "engine/ui/Button.h"
#include "gui/Fader.h"
#include "model/scoring/ScoreColors.h"
#include "services/texts/Localizer.h"
#include "ui/styling/Frondler.h"
#include "ui/styling/ThemeColors.h"

namespace merivo {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Three rules mention primary. The first is tied to Text elements and is passed over, and of the
// two for the class alone the earlier one wins, so the result is red and not green or blue.
TEST_F(ShellTest, TheFirstRuleForAClassAloneGivesItsColour) {
    auto frondler = Show<Frondler>(R"({"name": "Ui", "components": ["StringCssSource", "Frondler"]})");
    frondler->ParseStyleSheet(R"(
        Text.primary { background-color: #00FF00; }
        .primary { background-color: #FF0000; }
        .primary { background-color: #0000FF; }
        .primary-content { color: #0000FF; }
        .surface { background-color: #FFFFFF; })");
    auto& scores = Settings::Get<ScoreColors>();
    // Set before the theme is applied, so that the check below can tell a value left alone from
    // one overwritten by the fallback.
    scores.primaryContent = Color::Yellow();
    EXPECT_FALSE(ThemeColors::HasBeenSet());
    ThemeColors::SetTheme(frondler);
    EXPECT_TRUE(ThemeColors::HasBeenSet());
    EXPECT_EQ(ThemeColors::Primary(), Color(1, 0, 0, 1));
    // Halfway from red to white: green and blue go from 0 to 0.5, while red is already at 1.
    EXPECT_EQ(ThemeColors::PrimaryLight(), Color(1, 0.5f, 0.5f, 1));
    // The sheet gives .primary-content a text colour but no background-color, and the latter is
    // what is looked up, so the magenta fallback comes back.
    EXPECT_EQ(ThemeColors::PrimaryContent(), Color(1, 0, 1, 1)) << "nothing says what it is";
    EXPECT_EQ(scores.primary, Color(1, 0, 0, 1));
    EXPECT_EQ(scores.primaryContent, Color::Yellow()) << "quizzes never get magenta";
    EXPECT_THAT(TakeLog(), testing::Contains(HasSubstr("Couldn't find rule for : positive-score")));
}

TEST_F(ShellTest, TheShopsSignsSpeakTheLearnersLanguage) {
    Localizer::AutoInit();
    App::State::SetLanguage("english");
    auto words = scene.Load<MeshRenderer>(R"({"template": "Templates/World/Words"})");
    // Textures are compared by identity, so the words must be shown in English first to have
    // something to hold the other languages against.
    auto english = words->Materials().front()->MainTexture();
    App::State::SetLanguage("norwegian");
    auto norwegian = words->Materials().front()->MainTexture();
    EXPECT_NE(norwegian, english);
    App::State::SetLanguage("polish");
    EXPECT_EQ(words->Materials().front()->MainTexture(), english) << "for who has none of their own";
    LogsOnly({"No culture-bridge for polish"});
}

TEST_F(ShellTest, TheFirstPopupTakesThePanelThatIsThere) {
    auto popups = Show(R"({"name": "Popups", "components": [{"type": "PopupManager", "panelTemplate": "Popup"}],
        "children": [{"template": "Templates/Menu/Popup"}]})");
    // The panel already in the scene serves the first message, so there is still one child; it is
    // then in use, and the second message has to create another from the template.
    for (size_t count : {1u, 2u}) {
        Popup::ShowMessage("Title", "Content", "OK").MarkHandled();
        EXPECT_EQ(popups->Children().size(), count);
    }
}

TEST_F(ShellTest, WhatIsAskedBehindACoverCanBeAnswered) {
    auto popups = Show(R"({"name": "Popups", "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0},
        "components": [{"type": "PopupManager", "panelTemplate": "Popup"}],
        "children": [{"template": "Templates/Menu/Popup"}]})");
    // Covered comes first and uncovered second. The fade takes 0.1 seconds, so it is over within
    // the 0.3 that follow and the popup is asked for in a settled state.
    for (bool isCovered : {true, false}) {
        isCovered ? Fader::FadeOut(0.1f) : Fader::FadeIn(0.1f);
        Run(0.3);
        auto answer = Popup::ShowMessage("Title", "Content", "OK");
        // Gives the popup time to appear before its button is looked up and pressed.
        Run(1);
        pointer.Press(popups->FindBelow<Button>());
        // A frame passes between press and release, so the button sees them as two events.
        Step();
        pointer.Release();
        Run(0.5);
        EXPECT_TRUE(answer.IsResolved()) << isCovered;
    }
    LogsOnly({"AudioSource ", "AudioClip is null"}); // of the button
}

TEST_F(ShellTest, AProductCanSayLittleAboutItself) {
    MerivoConfig::HandleConfigReady(R"({"languages": ["english"], "theme": "dark"})");
    // The document has no leaderboard section, so these are the defaults.
    EXPECT_EQ(MerivoConfig::Config()->leaderboardConfig.numEntries, 10);
    EXPECT_TRUE(MerivoConfig::Config()->leaderboardConfig.showLeaderboards);
    MerivoConfig::HandleConfigReady(R"({"languages": [], "leaderboard_config": {"name_display_format": "Username"}})");
    EXPECT_EQ(MerivoConfig::Config()->leaderboardConfig.nameDisplayFormat, LeaderboardConfig::DisplayFormats::Username);
    // A word where a number belongs costs one log line naming the field, and the languages are
    // read all the same.
    MerivoConfig::HandleConfigReady(R"({"languages": ["danish"], "leaderboard_config": {"num_entries": "ten"}})");
    EXPECT_THAT(MerivoConfig::Config()->languages, ElementsAre("danish")) << "a slip elsewhere keeps nobody out";
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("MerivoProjectConfig: leaderboard_config.num_entries")));
    // An object without languages is refused, although the empty list above was accepted; text
    // that is not JSON is refused too.
    EXPECT_ANY_THROW(MerivoConfig::HandleConfigReady("{}"));
    EXPECT_ANY_THROW(MerivoConfig::HandleConfigReady("<html>"));
    EXPECT_EQ(LeaderboardViewManager::StringToScope(""), backend::LeaderboardScope::Company);
}

TEST_F(ShellTest, SoundsAreOnUntilSwitchedOff) {
    EXPECT_TRUE(LocalPlayerSettings::UseVoice());
    LocalPlayerSettings::SetUseVoice(false);
    EXPECT_FALSE(LocalPlayerSettings::UseVoice());
    EXPECT_TRUE(LocalPlayerSettings::UseSoundFx());
    // The fallback 7 would come back if nothing had been stored, so 0 proves that switching off
    // was written to the preferences.
    EXPECT_EQ(Preferences::Number("Voice_-1", 7), 0);
    // Empty until a language is chosen; afterwards it is kept in lower case, whatever the caller's
    // spelling.
    EXPECT_FALSE(LocalPlayerSettings::Language());
    LocalPlayerSettings::SetLanguage("Norwegian");
    EXPECT_EQ(LocalPlayerSettings::Language(), "norwegian");
}

}

}
