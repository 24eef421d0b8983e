/*
 * Follows a property from a view model to the screen. The binder hears PropertyChanged, hands the
 * value to its mapper, and the chosen handler turns it into a text for a Label or Text. The
 * fixture wires this up by hand on an inactive screen; activating the screen subscribes the binder
 * and shows the current value. Other tests load the same wiring from documents, or write back
 * through SetValue. The animator tests put a plugin between handler and label and step the time by
 * hand, and the last ones check the presets that set an animation's length.
 */
#include "binding/PropertyBinder.h"

#include "binding/BindingTypes.h"
#include "binding/Observable.h"
#include "binding/ValueAnimators.h"
#include "engine/ui/Text.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

using testing::ElementsAre;

// A view model with one property of each sort that the binder meets: Score announces itself, Speed
// can only be read, and Anything and Next are stored without a word to listeners.
class ScoreBoard : public ObservableComponent {
    TYPE(ScoreBoard, ObservableComponent)
    static void Describe(TypeBuilder<ScoreBoard>& type) {
        type.Property("Score", &ScoreBoard::Score, &ScoreBoard::SetScore)
            .Property("Speed", &ScoreBoard::Speed)
            .Property("Anything", &ScoreBoard::Anything, &ScoreBoard::SetAnything)
            .Property("Next", &ScoreBoard::Next, &ScoreBoard::SetNext);
    }

public:
    int Score() const { return score; }
    void SetScore(int value) { score.Set(this, value, "Score"); }
    float Speed() const { return 1.5f; }
    Value Anything() const { return anything; }
    void SetAnything(const Value& value) { anything = value; }

    Ref<ScoreBoard> Next() const { return next; }
    void SetNext(const Ref<ScoreBoard>& value) { next = value; }

    using ObservableComponent::NotifyPropertyChanged;

private:
    IntObservable score;
    Ref<ScoreBoard> next;
    Value anything;
};

// Has all the properties of its base, so a search for a ScoreBoard can find it as well.
class OtherBoard : public ScoreBoard {
    TYPE(OtherBoard, ScoreBoard)
};

/// Keeps all the texts that it was told to show.
class Label : public Component {
    TYPE(Label, Component)
    static void Describe(TypeBuilder<Label>& type) { type.Method("Show", &Label::Show); }

public:
    void Show(const std::string& text) { shown.push_back(text); }
    // Hands over the texts and forgets them, so each check sees just what came since the last one.
    std::vector<std::string> Shown() { return std::exchange(shown, {}); }

private:
    std::vector<std::string> shown;
};

struct PropertyBinderTest : EngineTest {
    PropertyBinderTest() {
        // The binder must not be enabled before its fields are set, or it would look for a view
        // model without a name.
        screen->SetActive(false);
        binder->bindingComponentContainer = model;
        binder->bindingComponentName = "ScoreBoard";
        binder->bindingPropertyName = "Score";
        binder->valueChangeEventMapper.conversionTarget = ConversionTarget::String;
        // Adds a listener as a document would, by target and method name. The Label gets the text
        // that the handler raises.
        Texts().onChanged.Authored().push_back({label, "Show", {}, false});
    }
    StringChangeEventHandler& Texts() { return binder->valueChangeEventMapper.stringChangeEventHandler; }
    std::vector<std::string> Shown() { return label->Shown(); }

    // Members are built in this order, and the components below are added to these two objects, so
    // the objects have to come first.
    Ref<SceneObject> model = Object("Model"), screen = Object("Screen");
    Ref<ScoreBoard> board = model->AddComponent<ScoreBoard>();
    Ref<Label> label = screen->AddComponent<Label>();
    Ref<PropertyBinder> binder = screen->AddComponent<PropertyBinder>();
};

TEST_F(PropertyBinderTest, APropertyIsShownWhenTheBinderIsEnabledAndWhenItChanges) {
    screen->SetActive(true);
    EXPECT_THAT(Shown(), ElementsAre("0"));
    board->SetScore(5);
    // An announcement made directly is forced, so the same 5 is shown a second time. The two below
    // are ignored: names are compared with their case, and Speed is not the bound property.
    board->NotifyPropertyChanged("Score");
    board->NotifyPropertyChanged("score");
    board->NotifyPropertyChanged("Speed");
    EXPECT_THAT(Shown(), ElementsAre("5", "5"));
    // A disabled binder misses the change to 6 and catches up when it is enabled again.
    binder->SetEnabled(false);
    board->SetScore(6);
    EXPECT_THAT(Shown(), ElementsAre());
    binder->SetEnabled(true);
    EXPECT_THAT(Shown(), ElementsAre("6"));
    // An inactive object is another matter than a disabled binder: it goes on listening.
    screen->SetActive(false);
    board->SetScore(7);
    EXPECT_THAT(Shown(), ElementsAre("7")) << "ready before the object is seen again";
    DestroyNow(screen);
    EXPECT_FALSE(board->PropertyChanged().HasListeners());
}

TEST_F(PropertyBinderTest, TheLastWordsOfAViewModelAreShown) {
    screen->SetActive(true);
    DestroyNow(board);
    // The event brings its value along, so the binder can show 9 without reading from a view model
    // that is destroyed.
    board->NotifyPropertyChanged("Score", 9);
    EXPECT_THAT(Shown(), ElementsAre("0", "9"));
}

TEST_F(PropertyBinderTest, ACopyOfABoundTreeIsBoundToItself) {
    // Copying the model now copies the screen with it, and the copied binder's container has to
    // become the copied model. Otherwise the 3 would land on the first label or nowhere.
    screen->SetParent(model.Get());
    screen->SetActive(true);
    auto copy = Instantiate(model);
    copy->GetComponent<ScoreBoard>()->SetScore(3);
    EXPECT_THAT(copy->FindBelow<Label>()->Shown(), ElementsAre("0", "3"));
    EXPECT_THAT(Shown(), ElementsAre("0"));
}

TEST_F(PropertyBinderTest, ADocumentFillsATextFromAViewModel) {
    AddBindingTypes();
    // A document names its components by type, so the types have to be registered before it is
    // loaded.
    Types::Add<ScoreBoard, Text>();
    auto root =
        scene.Load(R"({"name": "Board", "components": ["ScoreBoard"], "children": [{"name": "Label", "components": [
        "Text",
        {"type": "PropertyBinder", "bindingComponentContainer": "Board", "bindingComponentName": "ScoreBoard",
         "bindingPropertyName": "Score", "valueChangeEventMapper": {
            "conversionTarget": "String",
            "stringChangeEventHandler": {"formatString": "Score {0}", "valueModification": "On",
                                         "onChanged": {"target": "#Text", "method": "text"}}}}]}]})");
    // The text is first filled on loading and now replaced through the format, so 42 becomes
    // "Score 42".
    root->GetComponent<ScoreBoard>()->SetScore(42);
    EXPECT_EQ(root->FindBelow<Text>()->GetText(), "Score 42");
}

TEST_F(PropertyBinderTest, OneLineOfADocumentShowsAProperty) {
    AddBindingTypes();
    Types::Add<ScoreBoard>();
    // The short form names view model, property and target in one line, and the view model is
    // found at the object or above it. A target without a dot belongs to the binder's own object,
    // while "Hint.active" names another one. The score goes there as a truth value, so 42 makes
    // the hint active.
    auto root = scene.Load(R"({"name": "Board", "components": ["ScoreBoard"], "children": [
        {"name": "Title", "components": ["Text", {"type": "PropertyBinder", "shows": "ScoreBoard.Score > text"}]},
        {"name": "Hint", "active": false, "components": ["Text"]},
        {"name": "Points", "components": ["Text",
            {"type": "PropertyBinder", "shows": "ScoreBoard.Score > text", "format": "{0} points"},
            {"type": "PropertyBinder", "shows": "ScoreBoard.Score > Hint.active"}]}]})");
    root->GetComponent<ScoreBoard>()->SetScore(42);
    EXPECT_EQ(root->Find("Title")->GetComponent<Text>()->GetText(), "42");
    EXPECT_EQ(root->Find("Points")->GetComponent<Text>()->GetText(), "42 points");
    EXPECT_TRUE(root->Find("Hint")->IsActive());

    auto copy = Instantiate(root);
    // Each binder in the copy follows the copy's own board, and the first tree keeps its 42.
    copy->GetComponent<ScoreBoard>()->SetScore(7);
    EXPECT_EQ(copy->Find("Title")->GetComponent<Text>()->GetText(), "7");
    EXPECT_EQ(root->Find("Title")->GetComponent<Text>()->GetText(), "42");
}

TEST_F(PropertyBinderTest, ANumberCountsUpThroughTheAnimatorThatItsHandlerNames) {
    AddBindingTypes();
    Types::Add<ScoreBoard>();
    auto root = scene.Load(R"({"name": "Board", "components": ["ScoreBoard", "Text",
        {"type": "NumericPropertyValueAnimator", "settings": {"duration": 0.4}},
        {"type": "PropertyBinder", "shows": "ScoreBoard.Score > text", "format": "{0} points",
         "valueChangeEventMapper": {"stringChangeEventHandler":
            {"valueEventPlugin": "#NumericPropertyValueAnimator", "valueModification": "OnWithPlugin"}}}]})");
    // The 0 that was shown on loading is where the count starts. After 0.2 of 0.4 seconds it
    // stands at 50, and the next step goes past the end and stops at exactly 100.
    root->GetComponent<ScoreBoard>()->SetScore(100);
    Step(0.2);
    EXPECT_EQ(root->GetComponent<Text>()->GetText(), "50 points");
    Step(0.3);
    EXPECT_EQ(root->GetComponent<Text>()->GetText(), "100 points");
}

TEST_F(PropertyBinderTest, ATemplateFindsItsViewModelWhereItIsPut) {
    AddBindingTypes();
    // The row is loaded inactive and has no view model above it yet. That is no mistake, because
    // the search waits until the row is active.
    auto row = scene.Load(R"({"name": "Row", "active": false, "components": ["Text",
        {"type": "PropertyBinder", "shows": "ScoreBoard.Score > text"}]})");
    board->SetScore(9);
    // The parent has to be set before the row is activated, since the search goes upwards from the
    // row at that moment.
    row->SetParent(model.Get());
    row->SetActive(true);
    EXPECT_EQ(row->GetComponent<Text>()->GetText(), "9");
}

TEST_F(PropertyBinderTest, AMistakeInTheShortFormIsNamedWhenTheDocumentLoads) {
    AddBindingTypes();
    Types::Add<ScoreBoard>();
    // The object is inactive and the mistakes are still reported, as they can be told from the
    // document alone. The four lines lack a target, misspell the property, misspell the target and
    // name an object that isn't there.
    scene.Load(R"({"name": "A", "active": false, "components": ["ScoreBoard", "Text",
        {"type": "PropertyBinder", "shows": "ScoreBoard.Score"},
        {"type": "PropertyBinder", "shows": "ScoreBoard.Scores > text"},
        {"type": "PropertyBinder", "shows": "ScoreBoard.Score > texts"},
        {"type": "PropertyBinder", "shows": "ScoreBoard.Score > Title.text"}]})");
    const std::string start = "test: A#PropertyBinder can't be used: ";
    EXPECT_THAT(TakeLog(),
                ElementsAre(start + "\"ScoreBoard.Score\" is not written as \"ViewModel.Property > property\".",
                            start + "A ScoreBoard has no \"Scores\".", start + "Nothing in A has a \"texts\" to set.",
                            start + "There is no \"Title\"."));
    // A view model that can't be found is reported only here, where the object is active. An
    // inactive one could still be moved below the right parent.
    scene.Load(
        R"({"name": "A", "components": ["Text", {"type": "PropertyBinder", "shows": "SoreBoard.Score > text"}]})");
    EXPECT_THAT(TakeLog(),
                ElementsAre("\"SoreBoard.Score > text\" asks for a SoreBoard, which is neither at A nor above it."));
}

TEST_F(PropertyBinderTest, ItCanMoveToAViewModelOfAnotherObject) {
    screen->SetActive(true);
    auto other = Object("Other")->AddComponent<ScoreBoard>();
    other->SetScore(8);
    Shown();
    // The order matters: the binder leaves the old source while its fields still lead there, then
    // gets the new container and forgets the component it had found. Only then can it subscribe to
    // the new one. Refresh shows the 8 that is already there.
    binder->UnsubscribeFromChangeEventSource();
    binder->bindingComponentContainer = &other->Host();
    binder->ClearCachedValues();
    binder->SubscribeToChangeEventSource(false);
    binder->Refresh("moved");
    // The old board is no longer heard, so this 1 must not show up.
    board->SetScore(1);
    other->SetScore(9);
    EXPECT_THAT(Shown(), ElementsAre("8", "9"));
}

TEST_F(PropertyBinderTest, WhatIsMissingIsNamed) {
    // Components are found by their exact name. Enabling first subscribes and then refreshes, and
    // each of the two looks for the component, so the same message comes twice.
    binder->bindingComponentName = "scoreboard";
    screen->SetActive(true);
    EXPECT_THAT(TakeLog(),
                ElementsAre("Observable component 'scoreboard' not found on object 'Model'",
                            "PropertyBinder.SubscribeToChangeEventSource() ~ No bindable components with name "
                            "scoreboard found on target = Model (SceneObject) .)",
                            "Observable component 'scoreboard' not found on object 'Model'",
                            "PropertyBinder.Refresh() ~ Failed: Missing component target."));
    // This method compares names without regard to case, so it can't mend the spelling; the test
    // sets the field itself below.
    binder->UpdateBindingComponentName("ScoreBoard");
    EXPECT_EQ(binder->bindingComponentName, "scoreboard") << "another case alone is no other name";

    binder->SetEnabled(false);
    binder->bindingComponentName = "ScoreBoard";
    binder->bindingPropertyName = "Nothing";
    // Enabling runs the search again. The component is found this time, so the complaint is about
    // the property.
    binder->SetEnabled(true);
    EXPECT_THAT(TakeLog(), ElementsAre("PropertyBinder.Refresh() ~ Failed: Property not found on target."));
    // Writing to a missing property is reported and not thrown, and nothing has reached the label
    // in the whole test.
    binder->SetValue(3);
    EXPECT_THAT(TakeLog(), ElementsAre("ScoreBoard.Nothing - Cannot set value: No such property"));
    EXPECT_THAT(Shown(), ElementsAre());
}

TEST_F(PropertyBinderTest, AVerboseBinderTellsWhatItHears) {
    screen->SetActive(true);
    TakeLog(true);
    binder->debugLevel = DebugLevel::Verbose;
    board->SetScore(5);
    // The event for Speed is received and logged but goes no further, so no handling line follows
    // it.
    board->NotifyPropertyChanged("Speed");
    EXPECT_THAT(TakeLog(true), ElementsAre("Received event: 'Score' = 5 Wants: Score",
                                           "Handling Screen.PropertyChanged(Score) Source: [Model (ScoreBoard)] ",
                                           "Using event value: 5", "Received event: 'Speed' no value Wants: Score"));
    // Destroying the binder shows in the log that it leaves its source by itself.
    DestroyNow(binder);
    EXPECT_THAT(TakeLog(true), ElementsAre("PropertyBinder.OnDestroy() ~ Unsubscribing from target: Model (ScoreBoard)",
                                           "PropertyBinder.UnsubscribeFromChangeEventSource()"));
}

TEST_F(PropertyBinderTest, ABinderMovesToAnotherViewModel) {
    screen->SetActive(true);
    auto other = model->AddComponent<OtherBoard>();
    other->SetScore(9);
    // An empty name shows nothing new, and the binder can still be given another view model
    // afterwards. That one's current 9 is shown at once.
    binder->UpdateBindingComponentName("");
    binder->UpdateBindingComponentName("OtherBoard");
    // The first board is no longer followed, so only the 10 from the other one appears.
    board->SetScore(1);
    other->SetScore(10);
    EXPECT_THAT(Shown(), ElementsAre("0", "9", "10"));
    binder->SetValue(11);
    EXPECT_EQ(other->Score(), 11);
    EXPECT_EQ(board->Score(), 1);
}

TEST_F(PropertyBinderTest, TheNamedClassComesBeforeThoseDerivedFromIt) {
    binder->bindingComponentContainer = Object("Both");
    // The derived board is added first, so a search that took the first fitting component would
    // show 1.
    binder->bindingComponentContainer->AddComponent<OtherBoard>()->SetScore(1);
    auto named = binder->bindingComponentContainer->AddComponent<ScoreBoard>();
    named->SetScore(2);
    screen->SetActive(true);
    EXPECT_THAT(Shown(), ElementsAre("2"));
    DestroyNow(named);
    // The binder remembers the component it has found, which is now destroyed. Once that is
    // forgotten, the derived board is good enough.
    binder->ClearCachedValues();
    binder->Refresh("the other is left");
    EXPECT_THAT(Shown(), ElementsAre("1"));
}

TEST_F(PropertyBinderTest, ControlsWriteBackWhatThePropertyTakes) {
    Event<int> moved;
    // The event passes its number to SetValue as a slider would. The screen is never activated in
    // this test, so writing doesn't depend on a subscription.
    moved.Authored().push_back({binder, "SetValue", {}, false});
    moved.Invoke(8);
    EXPECT_EQ(board->Score(), 8);
    // A fraction is not rounded to fit a whole property. It is reported and the score stays 8.
    binder->SetValue(1.5f);
    EXPECT_THAT(TakeLog(), ElementsAre("Cannot assign 1.5 to property Score (Int32)"));
    binder->bindingPropertyName = "Speed";
    binder->SetValue(1.5f);
    EXPECT_THAT(TakeLog(), ElementsAre("ScoreBoard.Speed - Cannot set value: No public setter"));
    binder->bindingPropertyName = "Anything";
    binder->SetValue("text");
    EXPECT_EQ(board->Anything(), Value("text"));
    // A property of type Value takes an object reference too, unlike Next below, which has a type
    // of its own.
    binder->SetValue(Value(board));
    EXPECT_EQ(board->Anything(), Value(board));
    board->SetAnything({}); // or it would hold itself
    binder->bindingPropertyName = "Next";
    binder->SetValue(Value(board));
    EXPECT_FALSE(board->Next()) << "controls give numbers, texts and truth values";
    EXPECT_THAT(TakeLog(), ElementsAre(testing::StartsWith("Cannot assign Model (ScoreBoard) to property Next")));
}

// Sets the string handler to send its values through a plugin. The tests then choose which plugin,
// or none, before or after the screen is activated.
struct AnimatorTest : PropertyBinderTest {
    /// Lets the texts be reached by way of a plugin.
    template <class Plugin>
    Ref<Plugin> Add() {
        auto plugin = screen->AddComponent<Plugin>();
        // The plugin sits on the screen and becomes active with it, but the handler finds it only
        // through this reference.
        Texts().valueEventPlugin = plugin;
        return plugin;
    }
    AnimatorTest() {
        binder->valueChangeEventMapper.SetIncomingType(TypeOf<int>());
        Texts().valueModification = StringChangeEventHandler::ValueTransformationMode::OnWithPlugin;
        Texts().formatString = "{0}!";
    }
};

TEST_F(AnimatorTest, ANumberCountsUpToItsNewValue) {
    auto animator = Add<NumericPropertyValueAnimator>();
    // At a speed of 10 per second, going from 0 to 10 takes one second, so two steps of 0.2 show 2
    // and 4.
    animator->settings.durationMode = TweenPreset::DurationMode::Speed;
    animator->settings.valueSpeed = 10;
    screen->SetActive(true);
    EXPECT_THAT(Shown(), ElementsAre("0!")) << "the first at once";
    board->SetScore(10);
    EXPECT_THAT(Shown(), ElementsAre());
    Step(0.2);
    Step(0.2);
    EXPECT_THAT(Shown(), ElementsAre("2!", "4!"));
    // The label shows 4 at this moment, but the new count goes from 10 to 8. That takes 0.2
    // seconds and is halfway, at 9, after 0.1.
    board->SetScore(8);
    Step(0.1);
    EXPECT_THAT(Shown(), ElementsAre("9!")) << "from the end that it was on the way to";
    // Switching the animator off finishes the count at once, so the label isn't left at 9.
    animator->SetEnabled(false);
    EXPECT_THAT(Shown(), ElementsAre("8!"));
    // With the plugin disabled, and later destroyed, values go straight to the label and still get
    // their format.
    board->SetScore(20);
    EXPECT_THAT(Shown(), ElementsAre("20!"));
    DestroyNow(animator);
    board->SetScore(21);
    EXPECT_THAT(Shown(), ElementsAre("21!"));
}

TEST_F(AnimatorTest, AnAnimationEndsWithItsBinder) {
    // The animator is on an object of its own and so outlives the binder whose count it is
    // running.
    auto animator = Object("Elsewhere")->AddComponent<NumericPropertyValueAnimator>();
    Texts().valueEventPlugin = animator;
    screen->SetActive(true);
    board->SetScore(10);
    Step();
    DestroyNow(screen);
    // Drops the last reference held here, so a running count can't rely on the test to keep the
    // binder alive.
    binder = nullptr;
    Shown();
    // This is longer than the default duration of 0.5 seconds, so a count that went on would have
    // reached the label.
    Run(0.6);
    EXPECT_THAT(Shown(), ElementsAre());
}

TEST_F(AnimatorTest, APluginThatDoesNotFitIsReportedAndLeftOut) {
    screen->SetActive(true);
    // With no plugin to send it through, the text is still formatted and shown as "0!".
    EXPECT_THAT(TakeLog(), ElementsAre("Mode is OnWithPluginbut no modifier assigned"));
    // This plugin handles colours and not texts. It is reported and passed over, and the 1 arrives
    // at once.
    Add<ColorValueAnimator>();
    board->SetScore(1);
    EXPECT_THAT(TakeLog(), ElementsAre("ColorValueAnimator does not support String"));
    EXPECT_THAT(Shown(), ElementsAre("0!", "1!"));
}

TEST_F(AnimatorTest, AColourFades) {
    auto animator = Add<ColorValueAnimator>();
    ColorChangeEventHandler handler;
    std::vector<Color> colors;
    // The first colour has nothing to fade from and arrives at once. The second starts from it and
    // takes 0.5 seconds, so the first step gives the grey halfway.
    animator->Receive(Color::Black(), [&](const Value& value) { colors.push_back(value.Get<Color>()); });
    animator->Receive(Color::White(), [&](const Value& value) { colors.push_back(value.Get<Color>()); });
    Step(0.25);
    Step(0.25);
    EXPECT_THAT(colors, ElementsAre(Color::Black(), Color{0.5f, 0.5f, 0.5f, 1}, Color::White()));
}

TEST_F(AnimatorTest, ACopiedAnimatorHasAllSettings) {
    auto animator = Add<NumericPropertyValueAnimator>();
    animator->settings.isUsingAdvancedSettings = true;
    // Copying an object keeps this flag, while copying a TweenPreset by its constructor, as tested
    // below, clears it.
    EXPECT_TRUE(Instantiate(animator)->settings.isUsingAdvancedSettings);
}

TEST(TweenPresetTest, ASharedPresetIsCopiedForEachUser) {
    auto asset = New<TweenPresetAsset>();
    asset->presetData.easing = Ease::OutBack;
    asset->presetData.isUsingAdvancedSettings = true;
    // The user gets a preset of its own: the easing comes along, the flag for advanced settings is
    // cleared, and a later change doesn't reach the asset. Without an asset there is no copy.
    auto copy = TweenPresetAsset::CopyOf(asset);
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->easing, Ease::OutBack);
    EXPECT_FALSE(copy->isUsingAdvancedSettings);
    EXPECT_FALSE(TweenPreset(asset->presetData).isUsingAdvancedSettings);
    copy->duration = 2;
    EXPECT_EQ(asset->presetData.duration, 0.5f);
    EXPECT_FALSE(TweenPresetAsset::CopyOf(nullptr));
}

TEST(TweenPresetTest, SpeedMakesTheDuration) {
    TweenPreset preset;
    // In the default mode the distance has no influence, and the preset's own 0.5 seconds are
    // used.
    EXPECT_EQ(preset.CalculateDuration(100), 0.5f);
    preset.durationMode = TweenPreset::DurationMode::Speed;
    // The default speed is 25 units per second, so a distance of 100 takes 4 seconds.
    EXPECT_EQ(preset.CalculateDuration(100), 4);
    preset.valueSpeed = 0;
    // A speed of zero gives no duration at all instead of a division by zero.
    EXPECT_EQ(preset.CalculateDuration(100), 0);
}

}

}
