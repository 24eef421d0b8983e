/*
 * Checks values that announce their own changes through the component that owns them. Set
 * compares, stores, attaches the value to its owner and tells the value's listeners, then the
 * owner's, then names the dependent properties. The fixture writes down what the owner announces,
 * and Heard hands over the lines and empties the list. Other tests cover how values and owners let
 * go of each other in either order of destruction, SetNotify for plain fields, and listeners that
 * follow a computed value.
 */
#include "binding/Observable.h"

#include "binding/PropertyListener.h"
#include "binding/SetNotify.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

using testing::ElementsAre;

enum class Mood { Calm, Cross };

class Card : public ObservableComponent {
    TYPE(Card, ObservableComponent)
    static void Describe(TypeBuilder<Card>& type) {
        // This one is described as a field and not as a property, so Set can't find a name for it.
        type.Field("isVisible", &Card::isVisible)
            .Property("Title", &Card::title)
            .Property("Score", &Card::score)
            .Property("Speed", &Card::speed)
            .Property("Color", &Card::color)
            .Property("Mood", &Card::mood)
            .Property("Percent", &Card::Stars)
            .Property("Stars", &Card::Stars);
    }

public:
    using ObservableComponent::NotifyPropertyChanged;
    int Stars() const { return 3; }

    BoolObservable isVisible;
    StringObservable title{"Hello"};
    // The empty name and the second "Percent" are left out when the dependents are announced, so
    // each is heard once.
    IntObservable score{0, DependentProperties{"Percent", "Stars", "", "Percent"}};
    FloatObservable speed;
    ColorObservable color;
    EnumObservable<Mood> mood;
    float plain = 0;

protected:
    // The owner has detached its values by the time this hook runs.
    void OnDestroyed() override { EXPECT_FALSE(isVisible.IsAttached()); }
};

struct ObservableTest : EngineTest {
    ObservableTest() { Listen(*card); }

    void Listen(Card& source) {
        source.PropertyChanged().Subscribe([this](const Ref<Shared>&, const PropertyChangedEventArgs& args) {
            std::string line = args.PropertyName();
            if (args.HasValue()) line += "=" + args.Value().ToText();
            // A line reads Name=value, without the second part if the event carries no value, and
            // ends in ! if the change was forced.
            heard.push_back(line + (args.Forced() ? "!" : ""));
        });
    }
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }

    std::vector<std::string> heard;
    Ref<Card> card = Object("Card")->AddComponent<Card>();
};

TEST_F(ObservableTest, AChangeReachesListenersOfTheValueThenThoseOfTheViewModelAndItsDependents) {
    card->score.Changed().Subscribe([this] { heard.push_back("changed"); });
    card->score.Subscribe([this](int value) { heard.push_back("typed " + std::to_string(value)); });
    // The value is 0 already, so nothing is stored or announced, but the value gets its owner.
    EXPECT_FALSE(card->score.Set(card.Get(), 0, "Score"));
    EXPECT_TRUE(card->score.IsAttached()) << "also by a value that is no news";
    EXPECT_TRUE(card->score.Set(card.Get(), 7, "Score"));
    // Dependents are announced by name alone; a listener has to read their values itself.
    EXPECT_THAT(Heard(), ElementsAre("changed", "typed 7", "Score=7", "Percent", "Stars"));
    card->NotifyPropertyChanged("Stars");
    card->NotifyPropertyChanged("Stars", 3);
    EXPECT_THAT(Heard(), ElementsAre("Stars!", "Stars=3!"));
}

TEST_F(ObservableTest, AValueIsAnnouncedUnderTheNameThatItsOwnerDescribesItBy) {
    // Without a name, the value is looked up among the owner's described properties and announced
    // as "Speed".
    card->speed.Set(card.Get(), 2);
    TypeOf<Card>().FindProperty("Speed")->set(*card, 3.0f);
    EXPECT_THAT(Heard(), ElementsAre("Speed=2", "Speed=3"));
    EXPECT_EQ(TypeOf<Card>().FindProperty("Speed")->get(*card), Value(3.0f));
    EXPECT_EQ(Instantiate(card)->speed, 3);
    EXPECT_THROW(card->isVisible.Set(card.Get(), true), ArgumentOutOfRangeException);

    // A name that is given is not refused if the owner doesn't describe it. The mistake only shows
    // in the log.
    card->isVisible.Set(card.Get(), true, "IsVisibel");
    EXPECT_THAT(TakeLog(), ElementsAre("A Card announces \"IsVisibel\", which it doesn't describe."));
}

TEST_F(ObservableTest, OnlyNewsIsAnnounced) {
    float none = std::nanf("");
    // NaN differs from itself in C++, so a plain comparison would announce it each time. Here a
    // second NaN is no news, nor is -0 after 0. For colours the smallest float above zero is
    // enough to count as a change.
    EXPECT_TRUE(card->speed.Set(card.Get(), none, "Speed"));
    EXPECT_FALSE(card->speed.Set(card.Get(), none, "Speed"));
    EXPECT_TRUE(card->speed.Set(card.Get(), 0, "Speed"));
    EXPECT_FALSE(card->speed.Set(card.Get(), -0.0f, "Speed"));
    EXPECT_TRUE(card->color.Set(card.Get(), {0, 0, 0, std::nextafterf(0, 1)}, "Color"));
    // A number that the enumeration doesn't name is turned down before the value is attached.
    EXPECT_FALSE(card->mood.Set(card.Get(), static_cast<Mood>(7), "Mood"));
    EXPECT_FALSE(card->mood.IsAttached());
    Heard();
    EXPECT_TRUE(card->mood.Set(card.Get(), Mood::Cross, "Mood"));
    EXPECT_THAT(Heard(), ElementsAre("Mood=Cross"));
}

TEST_F(ObservableTest, AValueNeedsALivingOwnerAndItsName) {
    // The name is checked before the owner: with both missing, the exception is about the name.
    EXPECT_THROW(card->title.Set(nullptr, "x", ""), ArgumentOutOfRangeException);
    EXPECT_THROW(card->title.Set(nullptr, "x", "Title"), ArgumentNullException);
    card->title.Set(card.Get(), "a", "Title");
    DestroyNow(&card->Host());
    EXPECT_FALSE(card->title.IsAttached());
    // A destroyed owner counts as none, although the reference to it still works. The value keeps
    // its last content.
    EXPECT_THROW(card->title.Set(card.Get(), "x", "Title"), ArgumentNullException);
    EXPECT_EQ(card->title.Value(), "a");
    Heard();
    // A detached value has nobody to announce it and stays silent.
    card->title.NotifyPropertyChanged();
    EXPECT_THAT(Heard(), ElementsAre());

    auto next = Object("Next")->AddComponent<Card>();
    Listen(*next);
    // After its first owner is gone, a value can be attached to another, and under another name.
    card->title.Set(next.Get(), "b", "Stars");
    EXPECT_THAT(Heard(), ElementsAre("Stars=b"));
}

TEST_F(ObservableTest, AnOwnerOutlivesTheValuesOfOthers) {
    auto passing = std::make_unique<IntObservable>();
    passing->Set(card.Get(), 1, "Stars");
    // The value goes first and has to take itself off the owner's list, or destroying the owner
    // would detach a value that no longer exists.
    passing.reset();
    DestroyNow(&card->Host());

    auto never = Object("Inactive");
    never->SetActive(false);
    auto owner = never->AddComponent<Card>(); // gets no destroyed hook
    IntObservable value;
    value.Set(owner.Get(), 1, "Stars");
    DestroyNow(never);
    // With the last references gone the owner itself is freed, and that must detach the value, as
    // no hook has done so.
    never = nullptr;
    owner = nullptr;
    Step();
    Step();
    EXPECT_FALSE(value.IsAttached());
}

TEST_F(ObservableTest, AnOwnerLetsGoOfValuesOfOtherKinds) {
    // The owner knows its values only through this interface. Attach returns true only if the
    // value was not attached before.
    struct Plain : IAttachableProperty {
        const std::string& PropertyName() const override { return name; }
        bool IsAttached() const override { return isAttached; }
        bool Attach(IPropertyOwner&, std::string) override { return !std::exchange(isAttached, true); }
        void Detach() override { isAttached = false; }
        std::string name;
        bool isAttached = false;
    } value;
    card->Attach(value, "Plain");
    DestroyNow(&card->Host());
    EXPECT_FALSE(value.IsAttached());
}

TEST_F(ObservableTest, ACopyTakesTheValuesAndListensForItself) {
    card->title.Set(card.Get(), "Copied", "Title");
    auto copy = Instantiate(card);
    EXPECT_EQ(copy->title.Value(), "Copied");
    Heard();
    copy->title.Set(copy.Get(), "Changed", "Title");
    // The fixture listens to the first card, so its silence shows that the copy didn't take over
    // the listeners.
    EXPECT_THAT(Heard(), ElementsAre());
    EXPECT_EQ(card->title.Value(), "Copied");
}

TEST_F(ObservableTest, PlainFieldsAreStoredAndAnnouncedWhenTheyDiffer) {
    int calls = 0;
    auto set = [&](float value) {
        // Stores the value if it differs and lets the chained calls announce more. Names given as
        // texts go out without a value, described properties with their current one, and a
        // property that wasn't found is skipped.
        SetNotify(card.Get(), card->plain, value, "Plain")
            .AlsoNotify({"A", "B"})
            .AlsoNotify({card->GetType().FindProperty("Stars"), card->GetType().FindProperty("Nothing")})
            .AlsoNotify(card->GetType().FindProperty("Score"))
            .OnValueChanged([&] { calls++; });
    };
    set(0);
    EXPECT_THAT(Heard(), ElementsAre());
    set(2);
    EXPECT_THAT(Heard(), ElementsAre("Plain=2!", "A", "B", "Stars=3", "Score=0"));
    EXPECT_THROW(SetNotify(card.Get(), card->plain, 2, ""), ArgumentException);
    // Inside this context an equal value counts as a change, so the first call here raises the
    // count to 2. The inner context switches the mode off even when it ends by an exception.
    AlwaysNotifyContext([&] {
        set(2);
        EXPECT_THROW(AlwaysNotifyContext([] { throw FormatException(); }), FormatException);
        set(2); // the inner one has ended both
    });
    EXPECT_EQ(calls, 2);
}

TEST_F(ObservableTest, AListenerHearsOfOneValueWhateverPropertyItFollows) {
    std::vector<int> values;
    auto tens = [](Card& source) { return source.score / 10; };
    // The listener compares what the function returns, not the score. The scores 5, 9, 12 and 13
    // give 0, 0, 1 and 1, of which only 0 and 1 are told. The first result is told even though it
    // was 0 before.
    auto listener = CreateListener(card, tens)->SetChangeHandler([&](int value) { values.push_back(value); });
    for (int score : {5, 9, 12, 13}) card->score.Set(card.Get(), score, "Score");
    EXPECT_THAT(values, ElementsAre(0, 1));

    auto later = CreateListener(card, tens)->SetChangeHandler([&](int value) { values.push_back(value); });
    // This replaces the handler that collects values. It runs before the second listener's turn
    // and releases that one, which must then hear nothing of the same change.
    listener->SetChangeHandler([&] { later->Release(); });
    card->score.Set(card.Get(), 20, "Score");
    EXPECT_THAT(values, ElementsAre(0, 1)) << "released while the change was being told";

    listener->Release();
    card->score.Set(card.Get(), 50, "Score");
    EXPECT_THAT(values, ElementsAre(0, 1));
    EXPECT_FALSE(CreateListener(Ref<Card>(), tens));

    auto misled = CreateListener(card, tens);
    // The sender is a scene object and not a Card, so the listener reports it instead of reading a
    // score from it.
    card->PropertyChanged().Invoke(Object("Other"), {"Score", true});
    EXPECT_THAT(TakeLog(), ElementsAre(testing::StartsWith("Change source is not of the expected type: ")));
}

}

}
