/*
 * Feeds values of many kinds to the change event handlers and checks what each raises, or which
 * exception it throws. Shown drives one handler for most tests: it listens to onChanged, calls
 * HandleChange and gives back the raised value as text. A handler remembers its last value between
 * calls, so Shown forces the change unless a test is about repeats. The later tests go through
 * ValueChangeEventMapper, which picks a conversion target from the declared type or the first
 * value and then keeps it. The last one passes texts through a custom handler to a list of cases.
 */
#include "binding/ConversionHandlers.h"
#include "binding/ValueChangeEventMapper.h"
#include "foundation/extensions/CompositeFormat.h"
#include "foundation/extensions/Culture.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

using testing::ElementsAre;
using Mode = TypedChangeEventHandlerBase::ValueTransformationMode;

struct ConversionTest : EngineTest {
    /// The text form of what the handler raises, or the exception.
    template <class Handler>
    static std::string Shown(Handler& handler, const Value& value, bool isForced = true) {
        // The dash stays when nothing is raised, which tells silence apart from a raised empty
        // text.
        std::string shown = "-";
        // The listener of an earlier call refers to that call's local text, which is gone by now,
        // so it must not be raised again.
        handler.RemoveAllListeners();
        handler.onChanged.AddListener([&](const Value& raised) { shown = raised.ToText(); });
        try {
            handler.HandleChange(value, nullptr, &value.GetType(), isForced);
        } catch (...) {
            // Any exception becomes the name of its type, so a table can expect a failure in the
            // same column as a text.
            shown = TypeNameOf(std::current_exception());
        }
        return shown;
    }
};

TEST_F(ConversionTest, AnythingBecomesATruthValue) {
    using Numbers = BoolChangeEventHandler::NumberToBoolConversionMode;
    using Texts = BoolChangeEventHandler::StringToBoolConversionMode;
    // A row leaves out the modes that it doesn't test, and the defaults below fill them in.
    struct Case {
        Value value;
        const char* shown;
        Numbers numbers = Numbers::Default;
        Texts texts = Texts::Default;
    };
    // All rows share the pivot 5 and the text "Done". So 5 fails GreaterThan but passes
    // GreaterThanOrEqual. 5.000001f is a different float from 5 and still passes Equals, which
    // therefore has a tolerance, while 6 is outside it. " TRUE " shows that blanks and case don't
    // matter to the default reading, and "done" that StringMatch ignores case.
    for (auto& [value, shown, numbers, texts] : std::initializer_list<Case>{
             {Value(), "False"},
             {0, "False"},
             {7, "True"},
             {0.0, "True"}, // only the common kinds of numbers are compared
             {5, "False", Numbers::GreaterThan},
             {5, "True", Numbers::GreaterThanOrEqual},
             {5.000001f, "True", Numbers::Equals},
             {6, "False", Numbers::Equals},
             {"", "False"},
             {" TRUE ", "True"},
             {"yes", "FormatException"},
             {"yes", "True", {}, Texts::NonEmptyTrue},
             {"done", "True", {}, Texts::StringMatch},
         }) {
        // Each row gets a new handler, so no mode or remembered value carries over from the row
        // before.
        BoolChangeEventHandler handler;
        handler.numberToBoolPivot = 5;
        handler.stringMatch = "Done";
        handler.numberToBoolConversionMode = numbers;
        handler.stringToBoolConversionMode = texts;
        EXPECT_EQ(Shown(handler, value), shown) << value.ToText();
    }
    BoolChangeEventHandler handler;
    handler.invertValue = true;
    EXPECT_EQ(Shown(handler, true), "False");
}

TEST_F(ConversionTest, NumbersAreRoundedAndScaled) {
    IntChangeEventHandler whole;
    FloatChangeEventHandler fraction;
    // Halves go to the even neighbour: 2.5 becomes 2 and 3.5 becomes 4.
    EXPECT_EQ(Shown(whole, 2.5f), "2");
    EXPECT_EQ(Shown(whole, 3.5), "4");
    EXPECT_EQ(Shown(whole, " -12 "), "-12");
    EXPECT_EQ(Shown(whole, "twelve"), "FormatException");
    // 3000000000 is above the largest int, 2147483647, and is refused instead of being cut off.
    // NaN, which has no whole number, fails in the same way.
    EXPECT_EQ(Shown(whole, 3e9), "OverflowException");
    EXPECT_EQ(Shown(whole, std::nan("")), "OverflowException");
    EXPECT_EQ(Shown(whole, Color()), "InvalidCastException");
    EXPECT_EQ(Shown(fraction, true), "1");
    EXPECT_EQ(Shown(fraction, Value()), "0");
    // Both settings lie idle until valueModification is On, so the next check still gives 5.
    whole.offset = 10, whole.multiplier = 2;
    EXPECT_EQ(Shown(whole, 5), "5");
    whole.valueModification = Mode::On;
    // The multiplier comes before the offset: 5 * 2 + 10 = 20, where the other order would give
    // 30.
    EXPECT_EQ(Shown(whole, 5), "20");
    // 2147483647 * 2 wraps to -2 in 32 bits, and adding 10 gives 8. Unlike the conversion itself,
    // the scaling raises no OverflowException.
    EXPECT_EQ(Shown(whole, std::numeric_limits<int>::max()), "8") << "wraps around";
}

TEST_F(ConversionTest, TextsTakeTheirFormat) {
    StringChangeEventHandler handler;
    handler.formatString = "Score {0}";
    EXPECT_EQ(Shown(handler, 42), "42");
    handler.valueModification = Mode::On;
    EXPECT_EQ(Shown(handler, 42), "Score 42");
    // The format holds backslashes and letters, not control characters. The handler turns \n and
    // \t into a line break and a tab and leaves no carriage return for \r. As there is no
    // placeholder, the format is put behind the value.
    handler.formatString = " pts\\n\\rA\\tB\\n";
    EXPECT_EQ(Shown(handler, 1.5f), "1.5 pts\nA\tB\n");
    handler.formatString = "{0:N0} pts";
    EXPECT_EQ(Shown(handler, 1115), "1115 pts") << "the value is a text by then";
    EXPECT_EQ(Shown(handler, "many"), "many pts");
    // An unclosed placeholder fails whatever the value is, even when there is none.
    handler.formatString = "{0";
    EXPECT_EQ(Shown(handler, 1), "FormatException");
    EXPECT_EQ(Shown(handler, Value()), "FormatException");
}

TEST_F(ConversionTest, FractionsAreWrittenAndReadAsTheLearnerDoes) {
    StringChangeEventHandler text;
    FloatChangeEventHandler number;
    EXPECT_EQ(Shown(text, 2.5), "2.5");
    EXPECT_EQ(Shown(number, "2,5"), "FormatException");
    // The culture decides how a fraction is turned into text and back. Before this line "2,5"
    // can't be read as a number; after it the comma is the decimal sign.
    Culture::SetName("nb-NO");
    EXPECT_EQ(Shown(text, 2.5), "2,5");
    // A value that is a text already is passed on as it is, digits and all.
    EXPECT_EQ(Shown(text, "v. 2.5"), "v. 2.5");
    // The comma is read as the decimal sign. The result has a point because ToText writes the
    // raised number without regard to the culture.
    EXPECT_EQ(Shown(number, "2,5"), "2.5");
}

TEST_F(ConversionTest, FormatsPutArgumentsInTheirPlaces) {
    // Doubled braces become single ones, so {{{1}}} gives {b}. A positive width pads on the left
    // and a negative one on the right, and blanks around the comma are allowed. The letter é takes
    // two bytes in UTF-8 but gets three blanks to fill a width of 4, so characters are counted and
    // not bytes. F2 has no effect on a text.
    EXPECT_EQ(CompositeFormat("{{{1}}} {0, 4}|{0 ,-4}|{0:F2}", {"é", "b"}), "{b}    é|é   |é");
    // With two arguments the highest index is 1, so {2} fails like a malformed placeholder does. A
    // width of two billion is refused before it can ask for that much memory.
    for (auto* broken : {"{", "}", "{}", "{x}", "{2}", "{-1}", "{0,}", "{0,2000000000}"})
        EXPECT_THROW(CompositeFormat(broken, {"a", "b"}), FormatException) << broken;
}

TEST_F(ConversionTest, TruthValuesShowAsColoursThatTheProductCanChange) {
    ColorChangeEventHandler handler;
    // The alpha is replaced only while valueModification is On, so the first check gets plain
    // green.
    handler.overrideAlpha = true, handler.alphaOverride = 0.5f;
    EXPECT_EQ(Shown(handler, true), ToText(Color::Green()));
    EXPECT_EQ(Shown(handler, 1), "ValueConversionNotSupportedException");
    // The function gets the handler's own default as a fallback. It answers for NegativeColor
    // alone, so true stays green and false turns blue.
    ColorChangeEventHandler::findSetting = [](std::string_view key, Color fallback) {
        return key == "NegativeColor" ? Color::Blue() : fallback;
    };
    handler.valueModification = Mode::On;
    EXPECT_EQ(Shown(handler, true), ToText(Color::Green().WithAlpha(0.5f)));
    EXPECT_EQ(Shown(handler, false), ToText(Color::Blue().WithAlpha(0.5f)));
    // Without the default colours the setting is passed over and the handler's own colour, red, is
    // used for false.
    handler.useDefaultColors = false;
    EXPECT_EQ(Shown(handler, false), ToText(Color::Red().WithAlpha(0.5f)));
    // The function belongs to the class and not to this handler, so it would stay in force for
    // later tests.
    ColorChangeEventHandler::findSetting = nullptr;
}

TEST_F(ConversionTest, TruthValuesShowAsPictures) {
    auto sprite = [](const char* name) {
        auto made = New<Sprite>(Texture::White());
        made->SetName(name);
        return made;
    };
    SpriteChangeEventHandler handler;
    // With one picture missing, the other stands in for both truth values and a message says so.
    handler.falseSprite = sprite("no");
    EXPECT_EQ(Shown(handler, true), "no (Sprite)");
    EXPECT_THAT(
        TakeLog(),
        ElementsAre("Trying to convert from boolean to Sprite, but \"True Sprite\" or \"False Sprite\" is null."));
    handler.trueSprite = sprite("yes");
    EXPECT_EQ(Shown(handler, true), "yes (Sprite)");
    auto gone = sprite("gone");
    EXPECT_EQ(Shown(handler, gone), "gone (Sprite)");
    // The reference still exists but its sprite is destroyed. The handler then raises an empty
    // value, which shows as "" and not as the dash of silence.
    DestroyNow(gone);
    EXPECT_EQ(Shown(handler, gone), "");
    EXPECT_EQ(Shown(handler, 3), "ValueConversionNotSupportedException");
}

TEST_F(ConversionTest, VectorsGainAndLoseTheirDepth) {
    Vector2ChangeEventHandler flat;
    Vector3ChangeEventHandler deep;
    EXPECT_EQ(Shown(flat, Vector3(1, 2, 3)), ToText(Vector2{1, 2}));
    EXPECT_EQ(Shown(deep, Vector2{1, 2}), ToText(Vector3(1, 2, 0)));
    // A missing value is no zero vector, although the float handler makes 0 of it.
    EXPECT_EQ(Shown(deep, Value()), "InvalidCastException");
}

TEST_F(ConversionTest, RepeatsAreDroppedUnlessForcedOrObjects) {
    IntChangeEventHandler number;
    EXPECT_EQ(Shown(number, 3, false), "3");
    EXPECT_EQ(Shown(number, 3, false), "-");
    EXPECT_EQ(Shown(number, 3, true), "3");
    EXPECT_EQ(Shown(number, "x", false), "FormatException");
    EXPECT_EQ(Shown(number, 3, false), "-") << "a failure changes nothing";
    // Equal texts in a row are dropped here too, but an object is raised again each time, since it
    // may have changed inside while the reference stayed the same.
    ObjectChangeEventHandler object;
    auto white = Texture::White();
    EXPECT_EQ(Shown(object, "text", false), "text");
    EXPECT_EQ(Shown(object, "text", false), "-");
    EXPECT_NE(Shown(object, white, false), "-");
    EXPECT_NE(Shown(object, white, false), "-");
    EXPECT_EQ(Shown(object, "text", false), "text") << "the picture has taken its place";
}

TEST_F(ConversionTest, TheFirstValueChoosesItsHandler) {
    struct Case {
        const Type* declared;
        Value value;
        ConversionTarget target;
    };
    auto picture = New<Sprite>(Texture::White());
    // A declared type wins over the type of the value: a sprite declared as Object goes to Custom.
    // The value's own type counts only when none is declared, and with neither the target is
    // String. Types without a handler of their own, such as double, go to Custom.
    for (auto& [declared, value, target] : std::initializer_list<Case>{
             {&TypeOf<int>(), 5, ConversionTarget::Integer},
             {&TypeOf<Ref<merivo::Sprite>>(), Value(), ConversionTarget::Sprite},
             {nullptr, picture, ConversionTarget::Sprite},
             {nullptr, Value(), ConversionTarget::String},
             {&TypeOf<double>(), 1.5, ConversionTarget::Custom},
             {&TypeOf<Ref<merivo::Object>>(), picture, ConversionTarget::Custom},
             {&TypeOf<Value>(), 5, ConversionTarget::Custom},
         }) {
        ValueChangeEventMapper mapper;
        mapper.spriteChangeEventHandler.trueSprite = picture;
        mapper.MapChange(value, declared, false, nullptr);
        EXPECT_EQ(mapper.conversionTarget, target) << static_cast<int>(target);
        // Once a target is chosen, the sprite handler keeps its picture only if it is the chosen
        // one.
        EXPECT_EQ(mapper.spriteChangeEventHandler.trueSprite == picture, target == ConversionTarget::Sprite);
        // A bool would lead to another target if the choice were made anew, but it is made once.
        mapper.MapChange(Value(), &TypeOf<bool>(), false, nullptr);
        EXPECT_EQ(mapper.conversionTarget, target) << "for good";
    }
    ValueChangeEventMapper authored;
    // A number outside the enumeration counts as no choice, so the first value decides as usual.
    authored.conversionTarget = ConversionTarget(-1); // documents can have any number
    authored.MapChange(5, &TypeOf<int>(), false, nullptr);
    EXPECT_EQ(authored.conversionTarget, ConversionTarget::Integer);
}

TEST_F(ConversionTest, AuthorsChooseAmongTheTargetsThatMakeSense) {
    using enum ConversionTarget;
    ValueChangeEventMapper mapper;
    EXPECT_EQ(mapper.GetCurrentSupportedConversionTargets().size(), 11u);
    EXPECT_EQ(mapper.CurrentDefaultConversionTarget(), Object);
    auto targetsFor = [&](const Type& type) {
        mapper.SetIncomingType(type);
        EXPECT_EQ(mapper.IncomingType(), &type);
        return mapper.GetCurrentSupportedConversionTargets();
    };
    // The first entry repeats a target that is listed again in its usual place, as with String,
    // String here. Custom and Object end each of these lists.
    EXPECT_THAT(targetsFor(TypeOf<std::string>()),
                ElementsAre(String, String, Boolean, Integer, Single, Custom, Object));
    EXPECT_THAT(targetsFor(TypeOf<Ref<merivo::Sprite>>()), ElementsAre(Sprite, Boolean, Sprite, Custom, Object));
    EXPECT_THAT(targetsFor(TypeOf<merivo::Vector2>()), ElementsAre(Vector2, Vector3, Vector2, Custom, Object));
    // The type is looked up by its written name, so changing the field takes effect without
    // SetIncomingType.
    mapper.incomingTypeAssemblyQualifiedName = "int";
    EXPECT_EQ(mapper.CurrentDefaultConversionTarget(), Integer);
}

TEST_F(ConversionTest, EachKindOfValueHasOneHandler) {
    ValueChangeEventMapper mapper;
    EXPECT_EQ(TypedChangeEventHandlerBase::RegisteredConversionTypes().size(), 10u) << "two take anything";
    // Registering a type twice reports an error in the log and throws nothing.
    TypedChangeEventHandlerBase::RegisterConversionTargetType(TypeOf<Ref<merivo::Sprite>>());
    EXPECT_THAT(TakeLog(), ElementsAre("Error: Converter for type Sprite already defined."));
}

TEST_F(ConversionTest, CasesTellWhichValueItIs) {
    auto handler = Object("A")->AddComponent<StringChangeEventSwitchCaseHandler>();
    std::string heard;
    // Makes a listener that writes its name with + for true and - for false, so one string shows
    // who was told, what and in which order.
    auto note = [&](const char* name) {
        return [&heard, name](bool is) { heard += std::string(name) + (is ? "+ " : "- "); };
    };
    for (auto [match, when] :
         {std::pair("A", SwitchCaseMatchBehavior::Changed), {"B", SwitchCaseMatchBehavior::OnNonMatches}}) {
        auto& entry = handler->caseHandlers.emplace_back();
        entry.match = match;
        entry.when = when;
    }
    handler->caseHandlers[0].onCaseMatch.AddListener(note("A"));
    handler->caseHandlers[1].onCaseMatch.AddListener(note("notB"));
    handler->none.AddListener(note("none"));
    handler->any.AddListener(note("any"));

    CustomChangeEventHandler custom;
    custom.customHandler = handler;
    // Cases are told in list order, then none, then any. Changed hears of each value, so A- comes
    // again for C. OnNonMatches hears only when the value is another one, and that counts as a
    // hit: for C, notB gives any+, while for B no case is met and none gives +.
    for (auto& [value, expected] :
         {std::pair("A", "A+ notB+ none- any+ "), {"B", "A- none+ any- "}, {"C", "A- notB+ none- any+ "}}) {
        heard.clear();
        custom.HandleChange(value, nullptr, nullptr, false);
        EXPECT_EQ(heard, expected);
    }
    // The cases compare texts, so a number is refused and not turned into one.
    EXPECT_THROW(custom.HandleChange(1, nullptr, nullptr, false), InvalidCastException);
}

}

}
