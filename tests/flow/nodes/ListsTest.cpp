/*
 * Tries the list nodes in small flows that are built anew for each check, and compares texts.
 * Change lets a node alter a list that a flow variable holds and then reads the variable; Ask and
 * Compute write the output of a node to a note. They run the flow inside Problem, which turns a
 * failure into its message, so an expected error is checked like an expected result.
 */
#include "flow/nodes/NodesTest.h"

namespace merivo {

namespace {

// Taken from the exception itself, so the tests don't repeat its wording.
const std::string outOfRange = ArgumentOutOfRangeException("").Message();

struct ListsTest : AuthorTest {
    /// The letters a, b and c after a node has changed them, or what it fails with.
    std::string Change(const std::string& type, const std::string& inputs, const std::string& outputs = "") {
        std::string letters,
            problem = Problem([&] {
                // MakeList only supplies the letters; they are copied into the variable's own
                // list, and the node under test gets that same list from the getter. So a node
                // that worked on a copy would leave "abc" behind.
                auto flux = Start({Getter("get", "Letters"),
                                   Data("make", "MakeList", "A:String=a B:String=b C:String=c", "List:String[]"),
                                   {"fill", "AddRangeToList", "Target|List:String[] Source|List:String[]"},
                                   {"node", type, inputs, outputs}},
                                  {"Start > fill.In", "fill.Out > node.In", "get = fill.Target List",
                                   "make.List = fill.Source List", "get = node.List"},
                                  "Letters:String[]");
                using Letters = Ref<ObservableList<std::string>>;
                for (auto& letter : flux->Variables()->GetByName<Letters>("Letters")->GetValue()->Items())
                    letters += letter;
            });
        // A problem comes before the letters, and an emptied list gives an empty text.
        return problem.empty() ? letters : problem;
    }
    /// What a node says of a list with 4, 5 and 6.
    std::string Ask(const std::string& type, const std::string& inputs, const std::string& output) {
        // The output is cut at its colon: "Element:Int" gives the port "Element" for the link and
        // the type for the note's input, "Text:Int".
        size_t colon = output.find(':');
        std::string problem = Problem([&] {
            Start({Data("make", "MakeList", "A:Int=4 B:Int=5 C:Int=6", "List:Int[]"),
                   Data("node", type, inputs, output),
                   {"note", "Note", "Text" + output.substr(colon)}},
                  {"Start > note.In", "make.List = node.List", "node." + output.substr(0, colon) + " = note.Text"});
        });
        return TakeNotes() + problem;
    }
};

TEST_F(ListsTest, NodesChangeTheListThatEverybodyHas) {
    EXPECT_EQ(Change("AddToList", "List:String[] Element:String=x", "Index:Int"), "abcx");
    // An index equal to the count is allowed and appends; 4, one further, fails below.
    EXPECT_EQ(Change("InsertInList", "List:String[] Element:String=x Index:Int=3"), "abcx");
    // The element goes in at index 1 and pushes b and c back; b isn't replaced.
    EXPECT_EQ(Change("SetListElement", "Index:Int=1 List:String[] Element:String=x"), "axbc");
    EXPECT_EQ(Change("RemoveFromList", "Element:String=b List:String[]", "Success:Boolean"), "ac");
    // Removing what isn't there leaves the list as it was and is no error.
    EXPECT_EQ(Change("RemoveFromList", "Element:String=x List:String[]", "Success:Boolean"), "abc");
    EXPECT_EQ(Change("RemoveIndexFromList", "List:String[] Index:Int=2"), "ab");
    EXPECT_EQ(Change("ClearList", "List:String[]"), "");
    // The order is left to chance, so the letters are sorted first; a lost or doubled one would
    // still show.
    std::string shuffled = Change("ShuffleList", "List:String[]");
    std::ranges::sort(shuffled);
    EXPECT_EQ(shuffled, "abc");

    EXPECT_EQ(Change("InsertInList", "List:String[] Element:String=x Index:Int=4"), outOfRange);
    EXPECT_EQ(Change("RemoveIndexFromList", "List:String[] Index:Int=-1"), outOfRange);
}

TEST_F(ListsTest, NodesTellWhatAListHas) {
    EXPECT_EQ(Ask("GetElementAtIndex", "Index:Int=2 List:Int[]", "Element:Int"), "6");
    EXPECT_EQ(Ask("GetElementAtIndex", "Index:Int=3 List:Int[]", "Element:Int"), outOfRange);
    EXPECT_EQ(Ask("GetIndexOfElement", "List:Int[] Element:Int=6", "Index:Int"), "2");
    EXPECT_EQ(Ask("GetIndexOfElement", "List:Int[] Element:Int=7", "Index:Int"), "-1");
    EXPECT_EQ(Ask("GetListCount", "List:Int[]", "Count:Int"), "3");
    EXPECT_EQ(Ask("ListContains", "List:Int[] Element:Int=5", "Result:Boolean"), "True");
    // 3 counts as valid in a list of three, as it does for InsertInList, though GetElementAtIndex
    // fails with it.
    EXPECT_EQ(Ask("IsValidIndex", "List:Int[] Index:Int=3", "Result:Boolean"), "True");
    EXPECT_EQ(Ask("IsValidIndex", "List:Int[] Index:Int=4", "Result:Boolean"), "False");
    EXPECT_THAT(Ask("GetRandomListElement", "List:Int[]", "Element:Int"), testing::AnyOf("4", "5", "6"));

    // Compute leaves the list unconnected: the count takes a missing list for an empty one, while
    // drawing an element from it fails.
    EXPECT_EQ(Compute("GetListCount", "List:Color[]", "Count:Int"), "0");
    EXPECT_EQ(Compute("GetRandomListElement", "List:Int[]", "Element:Int"), "Value cannot be null.");
}

TEST_F(ListsTest, AListCanTakeInAnother) {
    // The first node brings the list to two elements. The second has this list as target and as
    // source, so it must take the two that are there and stop at four, rather than run after a
    // list that grows as it reads.
    Start({Getter("get", "Flags"),
           Data("make", "MakeList", "A:Boolean=true B:Boolean=false", "List:Boolean[]"),
           {"first", "AddRangeToList", "Target|List:Boolean[] Source|List:Boolean[]"},
           {"twice", "AddRangeToList", "Target|List:Boolean[] Source|List:Boolean[]"},
           Data("count", "GetListCount", "List:Boolean[]", "Count:Int"),
           {"note", "Note", "Text:Int"}},
          {"Start > first.In", "first.Out > twice.In", "twice.Out > note.In", "get = first.Target List",
           "make.List = first.Source List", "get = twice.Target List", "get = twice.Source List", "get = count.List",
           "count.Count = note.Text"},
          "Flags:Boolean[]");
    EXPECT_EQ(TakeNotes(), "4");
}

}

}
