/*
 * Tests how elements are handed to panels and how quiz content is loaded, found and selected. The
 * player tests use a panel that plays info cards without any interface: Minigamer picks a free
 * panel, the test calls Finish in place of a learner, and the promise of the series tells how it
 * ended. The registry tests write containers to a data folder, initialize Minigame from an index
 * and then query it. The last one does the same with the demo content and checks that its
 * templates and media exist.
 */
#include "engine/records/XmlConverter.h"
#include "minigames/QuizTest.h"
#include "minigames/framework/MinigameHandlerPanel.h"
#include "minigames/framework/MinigameTester.h"
#include "minigames/kinds/choice/MultipleChoiceMinigameElements.h"
#include "minigames/kinds/info/InfoMinigameElement.h"
#include "minigames/kinds/ranking/RankingMinigameElement.h"
#include "minigames/kinds/truefalse/TrueFalseMinigameElement.h"
#include "minigames/kinds/truefalse/TrueFalsePanel.h"

namespace merivo {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// Plays info cards at once, and tells what it saw.
struct CardPanel final : MinigameHandlerPanel<InfoMinigameElement> {
    TYPE(CardPanel, MinigameHandlerPanel<InfoMinigameElement>)
public:
    // No sound at the start, since these tests are about the order of play.
    CardPanel() { soundOnStart = SoundOnStart::Off; }
    // Has to be called before an element is played, because the layout decides which panel gets
    // it.
    void SetLayout(MinigameLayout value) { layout = value; }
    using MinigameHandlerPanel::Finish;
    using MinigameHandlerPanel::Later;
    int populated = 0;

    // The unique name steers the outcome: "broken" is refused with a reason, which the player puts
    // behind "Element invalid: ".
    bool ValidateElement(const Ref<InfoMinigameElement>& element, std::string& error) override {
        error = element->uniqueName == "broken" ? "has nothing to read" : "";
        return error.empty();
    }
    void OnPopulate(const Ref<InfoMinigameElement>& element) override {
        populated++;
        // Comes after a passed validation, so "throws" takes the other way to fail: an exception
        // while the panel is being filled.
        if (element->uniqueName == "throws") throw FormatException("odd");
    }
};

struct PlayerTest : EngineTest {
    PlayerTest() {
        // The panel is a type of this test, so it has to be registered here before it can be added
        // to an object.
        Types::Add<CardPanel>();
        AddMinigames();
    }

    using MinigameLayout = CardPanel::MinigameLayout;
    static Ref<CardPanel> Panel(MinigameLayout layout = MinigameLayout::Default) {
        auto panel = Object("Panel")->AddComponent<CardPanel>();
        panel->SetLayout(layout);
        return panel;
    }
    // A mark becomes a boolean in the optional data. Named like a layout, "BigImageLayout" for
    // example, it asks for a panel with that layout; without one the default layout is meant.
    static Ref<InfoMinigameElement> Card(std::string name, const std::string& mark = {}) {
        AddOptionalData();
        auto element = XmlConverterRead(
            "<InfoMinigameElement><UniqueName>" + name + "</UniqueName><OptionalData>" +
            (mark.empty() ? "" : "<OptionalDataBool><Name>" + mark + "</Name><Value>true</Value></OptionalDataBool>") +
            "</OptionalData></InfoMinigameElement>");
        return element;
    }
    static Ref<InfoMinigameElement> XmlConverterRead(const std::string& xml) {
        return XmlConverter::Deserialize<InfoMinigameElement>(xml);
    }
    // A result handler that is done at once, for tests in which the series shouldn't wait between
    // elements.
    static Promise<> Done(const Minigamer::Result&) { return Promise<>::Resolved(); }
};

TEST_F(PlayerTest, ElementsFollowEachOther) {
    auto panel = Panel();
    std::vector<Ref<MinigameElementBase>> cards{Card("a"), Card("b"), Card("c")};
    // Stands for a result handler that takes its time. The lambda below returns whichever promise
    // is in this variable when a result comes in.
    Promise<> handled;
    auto played = Minigamer::PlayMany(cards, [&](auto&) { return handled; });
    EXPECT_EQ(panel->CurrentElement(), cards[0]);
    EXPECT_EQ(Minigamer::NextElement(), cards[1]);
    // The panel is already playing the first card, but the player names a current element only
    // once that one has finished.
    EXPECT_EQ(Minigamer::CurrentElement(), nullptr);
    panel->Finish(100);
    EXPECT_EQ(panel->CurrentElement(), nullptr) << "the result handler has not let it go on yet";
    EXPECT_EQ(Minigamer::CurrentElement(), cards[0]);
    // Puts a fresh promise in place before the old one is resolved, so the result of the second
    // card gets the fresh one and not the one already used up.
    std::exchange(handled, Promise<>()).Resolve();
    EXPECT_EQ(panel->CurrentElement(), cards[1]);
    // Resolved ahead of the result, so Finish(50) goes straight on to the third card.
    handled.Resolve();
    panel->Finish(50);
    EXPECT_EQ(Minigamer::NextElement(), nullptr);
    // Zero percent is a result like any other: it ends the series with three results and doesn't
    // count as quitting.
    panel->Finish(0);
    ASSERT_TRUE(played.IsResolved());
    EXPECT_EQ(played.Value().size(), 3u);
    EXPECT_EQ(played.Value()[1]->CorrectPercent(), 50);
    EXPECT_FALSE(Minigamer::HasActiveGame());
    // An empty series is resolved at once and must not leave a game marked as active.
    EXPECT_TRUE(Minigamer::PlayMany({}, Done).IsResolved());
    EXPECT_FALSE(Minigamer::HasActiveGame());
}

TEST_F(PlayerTest, WhatCantBePlayedIsNamedAndEndsTheSeries) {
    auto panel = Panel();
    // The first name fails in validation, the second while the panel is filled. Both have to end
    // alike: one log entry, a rejected promise, no active game, and the good card behind them is
    // not played.
    for (auto& [name, problem] : {std::pair("broken", "Element invalid: has nothing to read"), {"throws", "odd"}}) {
        auto played = Minigamer::PlayMany({Card(name), Card("good")}, Done).MarkHandled();
        EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr(problem)));
        EXPECT_TRUE(played.IsRejected());
        EXPECT_FALSE(Minigamer::HasActiveGame());
    }
    // There is just one panel, so this would fail if one of the errors above had left it occupied.
    auto played = Minigamer::PlaySingle(Card("good"), Done);
    EXPECT_EQ(panel->CurrentElement()->uniqueName, "good") << "the panel is free again";
}

TEST_F(PlayerTest, ThePanelThatWasEnabledLongestAgoPlays) {
    // The declarations run from left to right, so first is enabled before second. The tests below
    // rest on that order.
    auto first = Panel(), second = Panel(), big = Panel(MinigameLayout::BigImageLayout);
    auto play = [](const std::string& mark = {}) { return Minigamer::PlayInternal(Card("card", mark)).MarkHandled(); };
    play();
    EXPECT_TRUE(first->CurrentElement());
    play();
    EXPECT_TRUE(second->CurrentElement()) << "the first one is busy";
    // Both default panels are busy, and the one for big images doesn't step in although it is
    // free.
    EXPECT_TRUE(play().IsRejected());
    first->Finish(1), second->Finish(1);
    Minigamer::PlayInternal<InfoMinigameElement>(Card("card")).MarkHandled();
    EXPECT_TRUE(first->CurrentElement()) << "also who is asked for just its kind";
    first->Finish(1);

    // Goes to the big panel even though both default ones are free by now. A layout that no panel
    // has is refused, with no fallback to the default.
    play("BigImageLayout");
    EXPECT_TRUE(big->CurrentElement());
    EXPECT_TRUE(play("CustomLayout").IsRejected());

    // Switching the first panel off and on again moves it behind the second in the order.
    first->SetEnabled(false);
    EXPECT_THAT(TakeLog(true), ElementsAre("Suspending CardPanel"));
    first->SetEnabled(true);
    // Hiding the object is different from disabling the panel: second keeps its place at the front
    // and is chosen unseen.
    second->Host().SetActive(false);
    play();
    EXPECT_TRUE(second->CurrentElement()) << "also while it can't be seen";
    EXPECT_FALSE(first->CurrentElement());
}

// Covers two ways in which an element ends early, by a destroyed panel and by a quit message. In
// both, callbacks set with Later must not fire any more.
TEST_F(PlayerTest, APanelThatIsDestroyedLetsNobodyWait) {
    auto panel = Panel(), other = Panel();
    auto played = Minigamer::PlaySingle(Card("card"), Done).MarkHandled();
    int late = 0;
    panel->Later(0.5, [&] { late++; });
    // The panel goes while its card is being played. The promise has to be rejected, or whoever
    // waits for the series would wait forever.
    DestroyNow(&panel->Host());
    EXPECT_TRUE(played.IsRejected());
    EXPECT_FALSE(Minigamer::HasActiveGame());
    // The second panel takes over, which shows that the destroyed one is no longer among the
    // candidates.
    Minigamer::PlayInternal(Card("next")).MarkHandled();
    EXPECT_TRUE(other->CurrentElement());

    // What waits for one element leaves the next alone.
    other->Later(0.5, [&] { late++; });
    // Quits the card on the remaining panel and so frees it for the next one, while its callback
    // still has half a second to go.
    EventBus::Publish(New<MinigameQuitMessage>());
    Minigamer::PlayInternal(Card("another")).MarkHandled();
    // One second is past both delays of 0.5, so a callback that had survived would have raised the
    // count.
    Run(1);
    EXPECT_EQ(late, 0);
}

// The registry

struct RegistryTest : QuizTest {
    /// Containers as the server would give them.
    void Load(const std::vector<std::pair<std::string, std::string>>& containers) {
        // The order of the pairs becomes the order of the index, and each id is also the name of
        // the file its container is read from.
        std::string index;
        const std::string folder = Files::DataFolder() + "/quizzes";
        Resources::AddFolder(folder);
        for (auto& [id, xml] : containers) {
            index += "<MinigameContainerIndex><ContainerResourceId>" + id +
                     "</ContainerResourceId></MinigameContainerIndex>";
            Files::Write(folder + "/Versioned/Texts/" + id + ".xml", xml);
        }
        // Loading goes on over several steps, so the promise is driven here until it is settled.
        // The files have to be written by then.
        loaded = Minigame::Initialize("<MinigameIndex><Containers>" + index + "</Containers></MinigameIndex>");
        while (loaded.IsPending()) Step();
        // The tests look at the outcome themselves, and one of them loads an empty index on
        // purpose.
        loaded.MarkHandled();
    }
    static std::string Container(const std::string& id, const std::string& name, const std::string& elements = {}) {
        return "<MinigameContainer><ResourceId>" + id + "</ResourceId><UniqueName>" + name + "</UniqueName><Elements>" +
               elements + "</Elements></MinigameContainer>";
    }
    // The name is used as resource id too, so a lookup by either finds the element.
    static std::string Element(const std::string& kind, const std::string& name, const std::string& more = {}) {
        return "<" + kind + "><ResourceId>" + name + "</ResourceId><UniqueName>" + name + "</UniqueName>" + more +
               "</" + kind + ">";
    }
    Promise<> loaded;
};

TEST_F(RegistryTest, ContainersAreFoundByNameAndId) {
    // The container b comes before a on purpose: the order of the index is kept, not sorted by id.
    Load({{"b", Container("b", "Quiz1", Element("TrueFalseMinigameElement", "tf") + Element("OddElement", "odd"))},
          {"a", Container("a", "Other",
                          "<InfoMinigameElement/>" + Element("RankingMinigameElement", "tf2") +
                              Element("MultipleChoiceTextMinigameElement", "mc"))}});
    ASSERT_TRUE(loaded.IsResolved());
    // The unknown kind is left out with a log entry. The question without a right answer is only
    // reported, and the info card without a name causes no message at all.
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("<OddElement>"),
                                       "MultipleChoiceTextMinigameElement 'mc' has no correct answers."));
    EXPECT_EQ(Minigame::Containers::All()[0]->resourceId, "b");
    // Unique names are found regardless of case, resource ids only as they are written.
    EXPECT_EQ(Minigame::Containers::Get("quiz1"), Minigame::Containers::All()[0]);
    EXPECT_FALSE(Minigame::Containers::GetByResourceId("B"));
    EXPECT_FALSE(Minigame::Elements::Get("")) << "one without a name";
    EXPECT_EQ(Minigame::Elements::Get("TF")->Container(), Minigame::Containers::All()[0].Get());
    EXPECT_FALSE(Minigame::Elements::Get<TrueFalseMinigameElement>("tf2"));
    // Two entries for one call: the lookup tries the unique name and then the resource id, and
    // both lead to the same element of the wrong kind.
    EXPECT_THAT(TakeLog(), ElementsAre("Element with uniqueName 'tf2' (type: RankingMinigameElement) is not assignable "
                                       "to 'TrueFalseMinigameElement'",
                                       "Element with resourceId 'tf2' (type: RankingMinigameElement) is not assignable "
                                       "to 'TrueFalseMinigameElement'"));

    // An empty index doesn't wipe what was loaded before: the two containers stay and the log says
    // that none came.
    Load({});
    EXPECT_EQ(Minigame::Containers::All().size(), 2u);
    LogsOnly({"Minigame ~ No minigame containers."});
}

TEST_F(RegistryTest, WhatCantBeReadIsNamedAndLeftOut) {
    Load({{"tags", "<MinigameContainer>\n<Elements"},
          {"words", Container("words", "Quiz",
                              "\n" + Element("TrueFalseMinigameElement", "bad", "<Answer>perhaps</Answer>") +
                                  Element("InfoMinigameElement", "good"))}});
    // Bad content doesn't fail the load. From the second container just the element with the
    // unreadable answer is missing, and its neighbour is kept.
    EXPECT_TRUE(loaded.IsResolved());
    ASSERT_EQ(Minigame::Containers::All().size(), 1u);
    ASSERT_EQ(Minigame::Containers::All()[0]->elements.size(), 1u);
    EXPECT_EQ(Minigame::Containers::All()[0]->elements[0]->uniqueName, "good");
    // The order of the two messages is left open, since the containers are read separately.
    EXPECT_THAT(TakeLog(),
                testing::UnorderedElementsAre(
                    AllOf(HasSubstr("The quiz tags is left out"), HasSubstr("line 2")),
                    AllOf(HasSubstr("words: the <TrueFalseMinigameElement> in line 2"), HasSubstr("<Answer>"))));
}

TEST_F(RegistryTest, SelectorsGoOnWhereTheyStopped) {
    const std::string hidden =
        "<OptionalData><OptionalDataBool><Name>nonselectable</Name><Value>true</Value>"
        "</OptionalDataBool></OptionalData>";
    Load({{"a", Container("a", "Quiz",
                          Element("InfoMinigameElement", "1") + Element("InfoMinigameElement", "2", hidden) +
                              Element("TrueFalseMinigameElement", "3") + Element("InfoMinigameElement", "4"))}});
    // Asks for the selector anew each time, so the position must be kept by the registry and not
    // by the caller.
    auto next = [] { return Minigame::Selector::Sequential("quiz")->GetNext()->resourceId; };
    // Element 2 is marked as not selectable and skipped; after 4 it starts over with 1.
    for (const char* id : {"1", "3", "4", "1"}) EXPECT_EQ(next(), id);
    EXPECT_EQ(Minigame::Selector::Sequential<TrueFalseMinigameElement>("Quiz")->Count(), 1);
    EXPECT_EQ(Minigame::Selector::Random("Quiz"), Minigame::Selector::Random("Quiz"));
    // Without the reset the next one would be 3, as the loop above stopped at 1.
    Minigame::Selector::ResetAll();
    EXPECT_EQ(next(), "1");
    // An unknown container and a known one without fitting elements are different errors, and the
    // second names both the container and the kind.
    EXPECT_THROW(Minigame::Selector::Random("nowhere"), KeyNotFoundException);
    try {
        Minigame::Selector::Random<RankingMinigameElement>("Quiz");
        ADD_FAILURE();
    } catch (const ArgumentOutOfRangeException& e) {
        EXPECT_EQ(e.Message(), "Container Quiz has no selectable RankingMinigameElements");
    }

    // Elements that are still being played know their container after new content came.
    auto selector = Minigame::Selector::Random("Quiz");
    Load({{"b", Container("b", "New")}});
    EXPECT_EQ(selector->GetNext()->Container()->uniqueName, "Quiz");
}

TEST_F(RegistryTest, AnElementNamesTheTextForMistakes) {
    // Files the words under the fallback language, so the test doesn't depend on the language that
    // is set.
    auto text = [](const char* name, const char* words) {
        return std::string("<OptionalDataLocalizedString><Name>") + name +
               "</Name><Value><Elements><Element><Language>" + App::Config::FallbackLanguage() + "</Language><Value>" +
               words + "</Value></Element></Elements></Value></OptionalDataLocalizedString>";
    };
    const std::string texts =
        "<OptionalData>" + text("ErrorFeedback", "No.") + text("Hint", "Look!") + "</OptionalData>";
    Load({{"a", Container("a", "Quiz",
                          Element("InfoMinigameElement", "1") + Element("InfoMinigameElement", "2", texts) +
                              Element("InfoMinigameElement", "3",
                                      texts + "<ErrorFeedbackToken>Hint</ErrorFeedbackToken>"))}});
    auto& elements = Minigame::Containers::All()[0]->elements;
    // Without texts there is nothing to return. By default the entry named ErrorFeedback is taken;
    // a token names another entry and wins, even though the third element has an ErrorFeedback as
    // well.
    EXPECT_FALSE(elements[0]->GetErrorFeedback());
    EXPECT_EQ(elements[1]->GetErrorFeedback()->Value(), "No.");
    EXPECT_EQ(elements[2]->GetErrorFeedback()->Value(), "Look!");
}

TEST_F(RegistryTest, TheDemoProductCanBePlayed) {
    LoadQuizzes();
    // The index is read a second time on its own, so a container that was left out while loading
    // shows up as a difference in number.
    const auto index = XmlConverter::Deserialize<MinigameIndex>(Document("CompetenceIndex.xml"));
    EXPECT_EQ(Minigame::Containers::All().size(), index->containers.size());
    // Each element needs the template of its page, and Whereabouts says which one lacks it.
    for (auto& element : Minigame::Elements::All())
        EXPECT_TRUE(Resources::HasText("Templates/Minigames/" + element->PageName())) << element->Whereabouts();
    for (auto& resource : Minigame::GetResources()) {
        const std::string& name = resource.VersionName();
        // The name of a resource doesn't tell whether it is a picture or a sound, so one match
        // among the three possible files is enough.
        const std::vector<std::string> files = {"Pictures/" + name + ".jpg", "Pictures/" + name + ".png",
                                                "Sounds/" + name + ".ogg"};
        EXPECT_TRUE(std::ranges::any_of(files, [](auto& file) {
            return std::filesystem::exists(DemoServer::DemoProduct() / "content" / file);
        })) << name;
    }
}

}

}
