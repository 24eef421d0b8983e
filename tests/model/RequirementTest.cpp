/*
 * Checks the small language in which requirements are written: comparisons joined by & and | and
 * grouped by brackets. The fixture registers functions that answer from a World and record each
 * question, so tests see both the result and what was asked to reach it. Texts are compiled and
 * evaluated in one step against that shared table, so a function added or removed counts from the
 * next text on.
 */
#include "model/requirements/Requirement.h"

#include "model/requirements/RequirementProperty.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

/// Answers by a set of true statements, and notes what it is asked.
struct World : Shared {
    bool Tag(const std::string& tag) { return Ask("tag " + tag, tag == "angry"); }
    bool TagNot(const std::string& tag) { return Ask("tagneq " + tag, tag != "angry"); }
    bool Mood(const std::string& mood) { return Ask("mood " + mood, mood == "negative"); }
    // The question is noted before the answer is returned, so the text in asked keeps the order of
    // evaluation.
    bool Ask(const std::string& question, bool answer) {
        asked += question + "; ";
        return answer;
    }
    std::string asked;
};

struct RequirementTest : EngineTest {
    Ref<World> world = New<World>();
    Requirement::Functions functions;
    RequirementTest() {
        functions.AddFunction("tag", Bind<&World::Tag>(world));
        // The sign is part of the looked-up name: "tag != x" calls tagneq and "score > x" calls
        // scoregt, while a plain = calls the bare name.
        functions.AddFunction("tagneq", Bind<&World::TagNot>(world));
        functions.AddFunction("mood", Bind<&World::Mood>(world));
    }
    bool Holds(const std::string& text) { return Requirement::Compile(text, {&functions})->Evaluate(); }
};

TEST_F(RequirementTest, TextsMeanWhatTheirAuthorsRead) {
    // Names and values ignore case, text before a bracket is skipped, and missing closing brackets
    // are forgiven. In the long mixed text, usual precedence would give true because its first
    // part holds. Taken in pairs it is (true or false) and (false or false), which is false.
    const struct {
        const char* text;
        bool holds;
    } cases[] = {
        {"tag = angry", true},
        {"TAG=Angry", true},
        {"tag != angry", false},
        {"(tag=angry)", true},
        {"x(tag=angry)", true},
        {"tag=angry & mood=positive", false},
        {"tag=sad | mood=negative", true},
        {"mood=negative&(tag=sad|tag=angry)", true},
        {"(tag=angry)&mood=positive", false},
        {"tag=sad | tag=sad | tag=angry", true},
        {"tag=angry | tag=sad & tag=sad | tag=sad", false}, // in pairs
        {"((((tag=angry", true},
    };
    for (auto& [text, holds] : cases) EXPECT_EQ(Holds(text), holds) << text;
}

TEST_F(RequirementTest, APlainComparisonIsAskedBeforeAGroup) {
    // The group is written first, yet the plain comparison is asked first. It is false, which
    // settles the &, so neither tag is asked.
    Holds("((tag=a|tag=b)&mood=positive)");
    EXPECT_EQ(world->asked, "mood positive; ");
}

TEST_F(RequirementTest, ASignStandsInForAMissingSide) {
    // The neighbouring sign is taken as the missing side: the end of the text becomes the value
    // scope_end, a following | becomes the value "or", and a missing name becomes scope_begin, for
    // which no function exists.
    Holds("tag=");
    Holds("tag= | mood=negative");
    EXPECT_EQ(world->asked, "tag scope_end; tag or; mood negative; ");
    Holds("=angry");
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Failed to get function scope_begin"));
}

TEST_F(RequirementTest, WhatIsNoRequirementIsRefused) {
    for (std::string text : {"", "quick", "&tag=a", "tag=a&", "tag=a&quick|tag=b"}) {
        EXPECT_THROW(Holds(text), ArgumentOutOfRangeException) << text;
        LogsOnly({"No scopes in"});
    }
    // Very deep nesting has to end in the exception and not in an exhausted stack.
    EXPECT_THROW(Holds(std::string(100000, '(')), ArgumentOutOfRangeException);
    // The length of 5 keeps the null character as part of the text.
    EXPECT_FALSE(Holds(std::string("tag=\0", 5))) << "no endless search for its end";
    // The name has to match as a whole, so playertag does not reach the function tag. An unknown
    // function is logged and counts as false.
    EXPECT_FALSE(Holds("playertag=vip"));
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Failed to get function playertag"));
}

TEST_F(RequirementTest, TheOldestFunctionOfANameAnswersUntilItLeaves) {
    auto later = New<World>();
    functions.AddFunction("tag", Bind<&World::TagNot>(later));
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Function tag override"));
    EXPECT_TRUE(Holds("tag=angry"));
    // A newly made binding of the same method and object finds the registered one, so callers need
    // not keep the original. With it gone, the later TagNot answers, and for "angry" that is
    // false.
    EXPECT_TRUE(functions.RemoveFunction("tag", Bind<&World::Tag>(world)));
    EXPECT_FALSE(functions.RemoveFunction("tag", Bind<&World::Tag>(world)));
    EXPECT_FALSE(Holds("tag=angry"));
}

TEST_F(RequirementTest, PropertiesAreCompared) {
    int score = 3;
    // The property reads score through the lambda, and attaching it supplies the comparison
    // functions, among them scoreeq, which a text can also call by name.
    auto property = New<RequirementProperty>("score", [&] { return score; });
    property->AttachTo(functions);
    EXPECT_TRUE(Holds("score<=3 & score>=3"));
    EXPECT_FALSE(Holds("score<3 | scoreeq=4"));
    EXPECT_THROW(Holds("score>x"), FormatException);
    property->Detach();
    Holds("score>2");
    LogsOnly({"Failed to get function scoregt"});
}

}

}
