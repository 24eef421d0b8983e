/*
 * Checks the text that log calls build for living, destroyed and null sources, as well as the
 * level filter and the readable names of reflected types. Two small reflected classes supply the
 * names, one a component that sits on an object and one without an owner. The builders return text
 * or convert to it, so the comparisons need no log output.
 */
#include "foundation/logging/Log.h"

#include "support/EngineTest.h"

namespace merivo {

namespace {

class MenuView : public Component {
    TYPE(MenuView, Component)
};
class Job : public Shared {
    TYPE(Job, Shared)
};

using LogTest = EngineTest;

TEST_F(LogTest, AFilterLetsItsOwnLevelAndLowerOnesThrough) {
    // The first argument is the filter, the second the level of the message.
    EXPECT_TRUE(Allow(DebugLevel::Verbose, DebugLevel::Verbose));
    EXPECT_TRUE(Allow(DebugLevel::Info, DebugLevel::Error));
    EXPECT_FALSE(Allow(DebugLevel::Info, DebugLevel::Verbose));
    EXPECT_FALSE(Allow(DebugLevel::Off, DebugLevel::Error));
}

TEST_F(LogTest, AMessageNamesTheObjectOfALivingComponent) {
    auto view = Object("A{0}")->AddComponent<MenuView>();
    // The braces in the object's name must come through as they are, not be taken for a
    // placeholder.
    EXPECT_EQ(Log::Message(view, "shown"), "A{0}.MenuView ~ shown");
    DestroyNow(view);
    EXPECT_EQ(Log::Message(view, "shown"), "MenuView ~ shown");
    EXPECT_EQ(Log::Message(TypeOf<MenuView>(), "shown"), "MenuView ~ shown");
    EXPECT_EQ(Log::Message(nullptr, "shown"), " ~ shown");
    EXPECT_EQ(Log::Class(TypeOf<Job>(), ""), "Job ~ ");
    EXPECT_EQ(Log::Class(TypeOf<std::vector<int>>(), "empty"), "List`1 ~ empty");
}

TEST_F(LogTest, CallsAndPropertiesReadLikeSource) {
    auto job = New<Job>();
    EXPECT_EQ(Log::Method(job, "Run").Message(""), "Job.Run()");
    // A null argument has neither type nor value to show and leaves just the separator.
    EXPECT_EQ(Log::Method(job, "Run", 3, "x", 0.5f, true, Ref<Job>()).Error("late"),
              "Job.Run(Int32 : 3,String : x,Single : 0.5,Boolean : True, : ) ~ late");
    EXPECT_EQ(std::string(Log::Property(job, "Priority", 2)), "Job.Priority = 2");
    EXPECT_EQ(std::string(Log::Property(job, "Next", nullptr)), "Job.Next = ");
}

TEST_F(LogTest, ReadableTypeNamesAreThoseOfSourceText) {
    using Lists = std::map<std::string, std::vector<int>>;
    // Inside a generic, int is written as its keyword but String by its type name.
    const std::pair<const Type&, const char*> cases[] = {
        {TypeOf<Lists>(), "Dictionary<String,List<int>>"},
        {TypeOf<int64_t>(), "long"},
        {TypeOf<float>(), "float"},
        {TypeOf<bool>(), "bool"},
        {TypeOf<double>(), "double"},
        {TypeOf<void>(), "void"},
        {TypeOf<Job>(), "Job"},
    };
    for (auto& [type, name] : cases) EXPECT_EQ(ReflectionUtility::GetReadableName(type), name);
}

}

}
