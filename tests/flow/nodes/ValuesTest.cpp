/*
 * Pins down what the nodes that compute values give, mostly in tables. Check passes a case to
 * Compute, which runs a new flow with that node and a note, so results are compared as texts: a
 * truth is "True", and a failure is its message. Number formats are tried on FormatValue directly,
 * once for each of two cultures. Where several nodes have to share a value, a test builds its own
 * flow with Start.
 */
#include "flow/nodes/NodesTest.h"
#include "foundation/extensions/CompositeFormat.h"
#include "foundation/extensions/Culture.h"

namespace merivo {

namespace {

// The message of the exception itself, which a case expects like any other result.
const std::string notAFormat = FormatException().Message();

struct ValuesTest : AuthorTest {
    // An input without "=" has no value, one that ends in "=" has an empty text, and "|" stands
    // for a space. The result is a string rather than a pointer, as some cases take it from
    // notAFormat.
    struct Case {
        const char *type, *inputs, *output;
        std::string result;
    };
    // A failed case names its node and inputs, as the tables have no other label.
    void Check(const std::vector<Case>& cases) {
        for (auto& each : cases)
            EXPECT_EQ(Compute(each.type, each.inputs, each.output), each.result) << each.type << " " << each.inputs;
    }
};

// Bytes widen to Int before they are added, subtracted or multiplied: 200 and 100 give 300, and 3
// minus 5 gives -2. The bitwise nodes stay bytes: 12 is 1100 and 10 is 1010, so "and" gives 1000,
// which is 8, "or" 14 and "xor" 6. Int wraps around: 65536 times itself is 2 to the 32nd, which
// leaves 0. Division cuts towards zero, so -7 by 2 is -3. Going to a byte keeps the lowest eight
// bits: 300 minus 256 is 44, and -1 becomes 255.
TEST_F(ValuesTest, OperatorsComputeAsAuthorsAreTold) {
    // Two floats are equal when they differ by less than the tolerance, so with a tolerance of 0
    // not even 1 equals 1, and a difference of 0.5 is too much for 0.5. Halves round to the even
    // neighbour, 2.5 to 2 and 3.5 to 4, and what is too large for Int stops at its maximum. A
    // negative Int is False, while a small positive Float is True. A missing text equals another
    // missing one, but not an empty one. A non-breaking space counts as white space.
    Check({
        {"EqualBoolean", "A:Boolean=false B:Boolean=false", "R:Boolean", "True"},
        {"InvertBoolean", "A:Boolean=false", "R:Boolean", "True"},
        {"BooleanToByte", "A:Boolean=true", "R:Byte", "1"},
        {"BooleanToInteger", "A:Boolean=true", "R:Int", "1"},
        {"BooleanToFloat", "A:Boolean=false", "R:Float", "0"},
        {"ByteBitwiseAndByte", "A:Byte=12 B:Byte=10", "R:Byte", "8"},
        {"ByteBitwiseOrByte", "A:Byte=12 B:Byte=10", "R:Byte", "14"},
        {"ByteBitwiseXorByte", "A:Byte=12 B:Byte=10", "R:Byte", "6"},
        {"ByteBitwiseNot", "A:Byte=1", "R:Byte", "254"},
        {"BytePlusByte", "A:Byte=200 B:Byte=100", "R:Int", "300"},
        {"ByteMinusByte", "A:Byte=3 B:Byte=5", "R:Int", "-2"},
        {"ByteMultipliedByByte", "A:Byte=255 B:Byte=255", "R:Int", "65025"},
        {"ByteDividedByByte", "A:Byte=7 B:Byte=2", "R:Int", "3"},
        {"ByteIsEqualToByte", "A:Byte=7 B:Byte=7", "R:Boolean", "True"},
        {"ByteIsGreaterThanByte", "A:Byte=200 B:Byte=100", "R:Boolean", "True"},
        {"ByteIsGreaterThanOrEqualToByte", "A:Byte=2 B:Byte=2", "R:Boolean", "True"},
        {"ByteIsLessThanByte", "A:Byte=2 B:Byte=2", "R:Boolean", "False"},
        {"ByteIsLessThanOrEqualToByte", "A:Byte=3 B:Byte=2", "R:Boolean", "False"},
        {"ByteToInteger", "A:Byte=255", "R:Int", "255"},
        {"ByteToFloat", "A:Byte=255", "R:Float", "255"},
        {"IntegerPlusInteger", "A:Int=2147483647 B:Int=1", "R:Int", "-2147483648"},
        {"IntegerMinusInteger", "A:Int=5 B:Int=7", "R:Int", "-2"},
        {"IntegerMultipliedByInteger", "A:Int=65536 B:Int=65536", "R:Int", "0"},
        {"IntegerMultipliedByInteger", "A:Int=-6 B:Int=7", "R:Int", "-42"},
        {"IntegerDividedByInteger", "A:Int=-7 B:Int=2", "R:Int", "-3"},
        {"IntegerDividedByInteger", "A:Int=-2147483648 B:Int=-1", "R:Int", "-2147483648"},
        {"IntegerIsEqualToInteger", "A:Int=3 B:Int=4", "R:Boolean", "False"},
        {"IntegerIsGreaterThanInteger", "A:Int=3 B:Int=-4", "R:Boolean", "True"},
        {"IntegerIsGreaterThanOrEqualToInteger", "A:Int=3 B:Int=4", "R:Boolean", "False"},
        {"IntegerIsLessThanInteger", "A:Int=-3 B:Int=2", "R:Boolean", "True"},
        {"IntegerIsLessThanOrEqualToInteger", "A:Int=3 B:Int=3", "R:Boolean", "True"},
        {"IntegerToByte", "A:Int=300", "R:Byte", "44"},
        {"IntegerToByte", "A:Int=-1", "R:Byte", "255"},
        {"IntegerToFloat", "A:Int=-3", "R:Float", "-3"},
        {"IntToBoolean", "A:Int=-3", "R:Boolean", "False"},
        {"FloatPlusFloat", "A:Float=1.5 B:Float=2", "R:Float", "3.5"},
        {"FloatMinusFloat", "A:Float=1.5 B:Float=2", "R:Float", "-0.5"},
        {"FloatMultipliedByFloat", "A:Float=1.5 B:Float=2", "R:Float", "3"},
        {"FloatDividedByFloat", "A:Float=1 B:Float=0", "R:Float", "inf"},
        {"FloatIsEqualToFloat", "A:Float=1 B:Float=1 Tolerance:Float=0", "R:Boolean", "False"},
        {"FloatIsEqualToFloat", "A:Float=1 B:Float=1.5 Tolerance:Float=0.5", "R:Boolean", "False"},
        {"FloatIsEqualToFloat", "A:Float=1.05 B:Float=1 Tolerance:Float=0.1", "R:Boolean", "True"},
        {"FloatIsGreaterThanFloat", "A:Float=2 B:Float=1", "R:Boolean", "True"},
        {"FloatIsGreaterThanOrEqualToFloat", "A:Float=1 B:Float=2", "R:Boolean", "False"},
        {"FloatIsLessThanFloat", "A:Float=1 B:Float=2", "R:Boolean", "True"},
        {"FloatIsLessThanOrEqualToFloat", "A:Float=3 B:Float=2", "R:Boolean", "False"},
        {"FloatToBoolean", "A:Float=0.001", "R:Boolean", "True"},
        {"Round", "A:Float=2.5", "R:Int", "2"},
        {"Round", "A:Float=3.5", "R:Int", "4"},
        {"Round", "A:Float=1e30", "R:Int", "2147483647"},
        {"Ceiling", "A:Float=-1.5", "R:Int", "-1"},
        {"Floor", "A:Float=-1.5", "R:Int", "-2"},
        {"StringIsEqualToString", "A:String=blå B:String=BLÅ Ignore|Case:Boolean=false", "R:Boolean", "False"},
        {"StringIsEqualToString", "A:String=blå B:String=BLÅ Ignore|Case:Boolean=true", "R:Boolean", "True"},
        {"StringIsEqualToString", "A:String B:String Ignore|Case:Boolean=false", "R:Boolean", "True"},
        {"StringIsEqualToString", "A:String= B:String Ignore|Case:Boolean=true", "R:Boolean", "False"},
        {"StringIsNullOrEmpty", "A:String", "R:Boolean", "True"},
        {"StringIsNullOrEmpty", "A:String=|", "R:Boolean", "False"},
        {"StringIsNullOrWhiteSpace", "A:String=|\u00A0", "R:Boolean", "True"},
    });
}

// Both notes ask the same node, so it has two occasions to complain; the log must hold exactly one
// line, and the flow still runs to its end with 0 each time.
TEST_F(ValuesTest, ADivisionByZeroGivesZeroAndTellsTheAuthorOnce) {
    auto flux = Start({Data("half", "IntegerDividedByInteger", "A:Int=7 B:Int=0", "R:Int"),
                       {"one", "Note", "Text:Int"},
                       {"two", "Note", "Text:Int"}},
                      {"Start > one.In", "one.Out > two.In", "half.R = one.Text", "half.R = two.Text"});
    EXPECT_EQ(TakeNotes(), "0 0");
    EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::HasSubstr("divides by zero")));
}

TEST_F(ValuesTest, TextsAreMadeFromValuesAndFormats) {
    // Formats follow the composite formats of .NET: D5 pads 42 with zeros to 00042, a width of 6
    // puts two blanks before "True", and doubled braces give plain ones. A placeholder needs its
    // value, so "{1}" fails with a single one, and so does "{0}" with none. A missing format is an
    // error of its own, whereas CombineStrings skips a missing part and gives "abcd".
    Check({
        {"IntToString", "Value:Int=-42 Format:String=Score:|{0}", "String:String", "Score: -42"},
        {"IntToString", "Value:Int=42 Format:String={0:D5}", "String:String", "00042"},
        {"IntToString", "Value:Int=42 Format:String={{0}}", "String:String", "{0}"},
        {"IntToString", "Value:Int=42 Format:String", "String:String", "Value cannot be null."},
        {"IntToString", "Value:Int=42 Format:String={1}", "String:String", notAFormat},
        {"BooleanToString", "Value:Boolean=true Format:String={0,6}", "String:String", "  True"},
        {"ByteToString", "Value:Byte=255 Format:String={0:X2}", "String:String", "FF"},
        {"FloatToString", "Value:Float=2.5 Format:String={0:F2}", "String:String", "2.50"},
        {"CombineStrings", "A:String=ab B:String C:String=cd", "R:String", "abcd"},
        {"CombineStrings", "", "R:String", ""},
        {"StringFormat", "F:String={1}-{0,3} A:String=x B:String=y", "R:String", "y-  x"},
        {"StringFormat", "F:String=plain", "R:String", "plain"},
        {"StringFormat", "F:String={0}", "R:String", notAFormat},
        {"StringFormat", "F:String A:String=x", "R:String", "Value cannot be null."},
    });
    // The culture isn't an input of the node, so the same case now gives a decimal comma.
    Culture::SetName("nb-NO");
    EXPECT_EQ(Compute("FloatToString", "Value:Float=2.5 Format:String={0}", "String:String"), "2,5");
}

// Floats are written with as few digits as they need, and with an exponent when very large or
// small: 123456 stays as it is, 1e10 doesn't. Fixed decimals round by the decimal digits: as a
// float 2.675 lies slightly below that value, yet it gives 2.68. A number that rounds to zero
// loses its minus. P0 rounds 12.5 up to 13, unlike the Round node, which would go to the even 12.
// Hexadecimal shows the 32 bits of a negative Int, so -1 is ffffffff.
TEST_F(ValuesTest, NumbersAreWrittenAsTheirFormatsSay) {
    // The type of the number matters too: D takes whole numbers only, so 1.5 with D2 is rejected
    // like the unknown Q. Norwegian groups digits with a non-breaking space and puts one before
    // "kr" and before the sign of P0; a percent sign written out in a custom format gets none.
    // Three sections split by semicolons serve positive numbers, negative ones and zero.
    struct {
        Value number;
        const char *format, *english, *norwegian;
    } cases[] = {
        {0.1f + 0.2f, "{0}", "0.3", "0,3"},
        {1e10f, "{0}", "1E+10", "1E+10"},
        {123456.0f, "{0}", "123456", "123456"},
        {0.00001f, "{0}", "1E-05", "1E-05"},
        {2.675f, "{0:F2}", "2.68", "2,68"},
        {-0.001f, "{0:F1}", "0.0", "0,0"},
        {999.95f, "{0:F1}", "1000.0", "1000,0"},
        {-1234567, "{0:N0}", "-1,234,567", "-1\u00A0234\u00A0567"},
        {-1234.5f, "{0:C}", "-$1,234.50", "-1\u00A0234,50\u00A0kr"},
        {99, "{0:C0}", "$99", "99\u00A0kr"},
        {0.125f, "{0:P0}", "13%", "13\u00A0%"},
        {1234.5f, "{0:E2}", "1.23E+003", "1,23E+003"},
        {-1, "{0:x}", "ffffffff", "ffffffff"},
        {7, "{0:D}", "7", "7"},
        {0, "{0:D3}", "000", "000"},
        {2.5f, "{0:0.00}", "2.50", "2,50"},
        {2.0f, "{0:0.##}", "2", "2"},
        {1234567.0f, "{0:#,##0} kr", "1,234,567 kr", "1\u00A0234\u00A0567 kr"},
        {5, "{0:000}", "005", "005"},
        {0.5f, "{0:0%}", "50%", "50%"},
        {-3, "{0:+0;-0;none}", "-3", "-3"},
        {0, "{0:+0;-0;none}", "none", "none"},
        {1.5f, "{0:D2}", "FormatException", "FormatException"},
        {1, "{0:Q}", "FormatException", "FormatException"},
    };
    for (auto* culture : {"en-US", "nb-NO"}) {
        Culture::SetName(culture);
        for (auto& each : cases) {
            std::string text;
            // A rejected format becomes a text of its own, so that such cases fit into the same
            // table.
            try {
                text = FormatValue(each.format, each.number);
            } catch (const FormatException&) {
                text = "FormatException";
            }
            // The first letter of the culture's name picks the column: "en-US" the English one,
            // "nb-NO" the Norwegian.
            EXPECT_EQ(text, culture[0] == 'e' ? each.english : each.norwegian) << each.format;
        }
    }
}

TEST_F(ValuesTest, ARandomNumberIsDrawnOnceForEachNodeThatAsks) {
    // Both bounds of the check belong to the range. For Int and Byte it gets one less than Max, as
    // these nodes never reach it: Min 1 and Max 4 give 1 to 3. For Float, Max itself is accepted.
    auto check = [&](const std::string& type, const std::string& of, const std::string& inputs, float first,
                     float end) {
        std::set<float> drawn;
        // Compute builds a new flow each time, so these are a hundred separate draws.
        for (int i = 0; i < 100; i++) {
            float number = std::stof(Compute(type, inputs, "Number:" + of));
            EXPECT_TRUE(number >= first && number <= end) << type << " " << number;
            drawn.insert(number);
        }
        // For GetRandomInt this means that 1, 2 and 3 have all come up. With even chances, a
        // hundred draws miss one of them about once in 10 to the 17th runs.
        EXPECT_GE(drawn.size(), 3u);
    };
    check("GetRandomInt", "Int", "Min:Int=1 Max:Int=4", 1, 3);
    check("GetRandomByte", "Byte", "Min:Byte=250 Max:Byte=255", 250, 254);
    check("GetRandomFloat", "Float", "Min:Float=0.5 Max:Float=0.75", 0.5f, 0.75f);

    // Both inputs come from one dice, so they must be the same number; two separate draws would
    // hardly ever be this close. The tolerance can't be 0, since a difference has to be below it.
    Start({Data("dice", "GetRandomFloat", "Min:Float=0 Max:Float=1", "Number:Float"),
           Data("same", "FloatIsEqualToFloat", "A:Float B:Float Tolerance:Float=0.000001", "R:Boolean"),
           {"note", "Note", "Text:Boolean"}},
          {"Start > note.In", "dice.Number = same.A", "dice.Number = same.B", "same.R = note.Text"});
    EXPECT_EQ(TakeNotes(), "True");
}

TEST_F(ValuesTest, ColoursComeApartAsTheyWerePutTogether) {
    // A note takes one value, so each channel gets its own, named after it. They are chained,
    // which fixes the order of the texts as alpha, red, green, blue.
    auto part = [](std::string name) { return Node{name, "Note", "Text:Byte"}; };
    Start({Data("make", "MakeColor", "A:Byte=77 R:Byte=255 G:Byte=128 B:Byte=0", "Color:Color"),
           Data("break", "BreakColor", "Color:Color", "A:Byte R:Byte G:Byte B:Byte"), part("a"), part("r"), part("g"),
           part("b")},
          {"Start > a.In", "a.Out > r.In", "r.Out > g.In", "g.Out > b.In", "make.Color = break.Color",
           "break.A = a.Text", "break.R = r.Text", "break.G = g.Text", "break.B = b.Text"});
    EXPECT_EQ(TakeNotes(), "77 255 128 0");
}

TEST_F(ValuesTest, SeveralTruthsBecomeOne) {
    // Without inputs the result is what changes nothing when more are added: True for "all", False
    // for "any".
    Check({
        {"AllBoolean", "A:Boolean=true B:Boolean=false C:Boolean=true", "R:Boolean", "False"},
        {"AllBoolean", "", "R:Boolean", "True"},
        {"AnyBoolean", "A:Boolean=false B:Boolean=false C:Boolean=true", "R:Boolean", "True"},
        {"AnyBoolean", "", "R:Boolean", "False"},
    });
}

}

}
