/*
 * Checks that files, preferences and lists of entries withstand bad names, failed writes, a full
 * disk and damage. Several tests bring about a real failure in the data folder, by a folder or
 * link where a file is to be read or written, then clear it away and ask what is left. Restart
 * stands between writing and reading where a value has to come from the disk and not from memory.
 */
#include "engine/files/Files.h"

#include <filesystem>

#include "engine/files/Entries.h"
#include "engine/files/Preferences.h"
#include "support/EngineTest.h"

namespace merivo {

using testing::ElementsAre;
using testing::HasSubstr;

struct FilesTest : EngineTest {
    std::string File(const std::string& name) { return Files::DataFolder() + "/" + name; }
};

TEST_F(FilesTest, NamesFromDocumentsStayInTheirFolder) {
    // An empty place means that the name is refused. What counts is where the path ends up:
    // a/../b.png goes down and up again and stays within, a\..\..\b.png goes up once more than
    // down.
    const std::pair<std::string_view, std::optional<std::string>> cases[] = {
        {"Texts/Texts.xml", "/data/Texts/Texts.xml"},
        {"Sounds\\en\\Hi there.ogg", "/data/Sounds/en/Hi there.ogg"},
        {"a/../b.png", "/data/b.png"},
        {"..name", "/data/..name"},
        {"../b.png", {}},
        {"a\\..\\..\\b.png", {}},
        {"a/./../..", {}},
        {"/etc/passwd", {}},
        {"\\\\server\\file", {}},
        {std::string_view("a\0.png", 6), {}},
        {"", {}}, // with these a caller would replace or delete the whole folder
        {".", {}},
        {"a/..", {}},
        {"a/", {}},
    };
    for (auto& [name, place] : cases) EXPECT_EQ(Files::Join("/data", name), place) << name;
}

TEST_F(FilesTest, AFileIsReplacedAsAWhole) {
    std::string text(100'000, 'x');
    EXPECT_TRUE(Files::Write(File("a/b/c.txt"), text));
    EXPECT_EQ(Files::Read(File("a/b/c.txt")), text);
    // Shorter than before and with a zero byte in it: nothing of the old text may remain, and the
    // new one must not end at the zero.
    EXPECT_TRUE(Files::Write(File("a/b/c.txt"), std::string_view("\0new", 4)));
    EXPECT_EQ(Files::Read(File("a/b/c.txt")), std::string("\0new", 4));

    Files::Delete(File("a"));
    EXPECT_FALSE(Files::Exists(File("a")));
    EXPECT_EQ(Files::Read(File("a/b/c.txt")), std::nullopt);
}

TEST_F(FilesTest, AFailedWriteLeavesTheOldFileAndSaysWhy) {
    Files::Write(File("a.txt"), "old");
    // A file stands where the path needs a folder, so this cannot succeed.
    EXPECT_FALSE(Files::Write(File("a.txt/b.txt"), "new"));
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("a.txt/b.txt: Not a directory")));
    EXPECT_EQ(Files::Read(File("a.txt")), "old");
}

TEST_F(FilesTest, AFullDiskHasRoomForWhatNobodyElseHas) {
    Files::Write(File("runs"), "two");
    // Writing to /dev/full fails for want of space, and the link stands where the new text goes
    // before it replaces the file.
    auto fillDisk = [&] { std::filesystem::create_symlink("/dev/full", File("runs.new")); };
    fillDisk();
    EXPECT_FALSE(Files::Write(File("runs"), "a picture", Survives::Kills));
    EXPECT_EQ(TakeLog().size(), 1u);
    // Creating the link throws if it still exists, so the failed write must have removed it.
    fillDisk();
    EXPECT_TRUE(Files::Write(File("runs"), "one"));
    EXPECT_EQ(Files::Read(File("runs")), "one");
}

TEST_F(FilesTest, PreferencesOutliveTheRun) {
    Preferences::SetText("language", "nb-NO");
    Preferences::SetNumber("runs", 1'234'567'890'123);
    Preferences::SetText("gone", "x");
    Preferences::Delete("gone");
    Restart();
    EXPECT_EQ(Preferences::Text("language", "en"), "nb-NO");
    EXPECT_EQ(Preferences::Number("runs"), 1'234'567'890'123);
    EXPECT_FALSE(Preferences::Has("gone"));
    EXPECT_EQ(Preferences::Number("language", 7), 7) << "of the other kind";

    // This is not valid UTF-8, so the replacement character is saved in its place.
    Preferences::SetText("language", "\xff");
    Step();
    EXPECT_THAT(Files::Read(File("Preferences.json")).value_or(""), HasSubstr("{\"language\":\"\uFFFD\"}"))
        << "saved with the frame, for a run that is killed";
}

TEST_F(FilesTest, PreferencesWaitForRoomOnTheDisk) {
    std::filesystem::create_directories(File("Preferences.json.new")); // nothing can be written beside the file
    Preferences::SetText("language", "nb");
    Run(1);
    EXPECT_EQ(TakeLog().size(), 1u) << "not one in each frame";
    std::filesystem::remove(File("Preferences.json.new"));
    // Long enough for another attempt, now that the way is free.
    Run(15);
    EXPECT_THAT(Files::Read(File("Preferences.json")).value_or(""), HasSubstr("nb"));
}

TEST_F(FilesTest, AChangedBitOrALostPieceLeavesAllEntriesReadable) {
    const std::vector<std::string> three{R"({"a":1})", "", R"({"b":"0/3 x"})"}, one{R"({"a":1})"};
    for (auto& texts : {three, one}) {
        const std::string content = Entries::Write(texts);
        EXPECT_FALSE(Entries::Read(content)->isDamaged);
        for (size_t bit = 0; bit < content.size() * 8; bit++) {
            std::string damaged = content;
            // Flips a single bit: number 10 is in byte 1, with the mask 1 << 2 = 4.
            damaged[bit / 8] = static_cast<char>(damaged[bit / 8] ^ (1 << bit % 8));
            auto read = Entries::Read(damaged);
            ASSERT_TRUE(read && read->isDamaged) << bit;
            ASSERT_EQ(read->texts, texts) << bit;
        }
    }
    const std::string content = Entries::Write(three);
    // Without its first third the content still yields all three texts, while the first quarter
    // alone has lost two of them.
    EXPECT_EQ(Entries::Read(content.substr(content.size() / 3))->texts, three);
    EXPECT_EQ(Entries::Read(content.substr(0, content.size() / 4))->lost, 2u);
    EXPECT_FALSE(Entries::Read("{}"));
}

TEST_F(FilesTest, PreferencesOfEarlierVersionsAreRead) {
    Files::Write(File("Preferences.json"), "{\n \"language\": \"nb\",\n \"runs\": 3\n}");
    EXPECT_EQ(Preferences::Text("language"), "nb");
    // Saving a change must keep what was read from the earlier form.
    Preferences::SetNumber("runs", 4);
    Restart();
    EXPECT_EQ(Preferences::Text("language"), "nb");
    EXPECT_EQ(Preferences::Number("runs"), 4);
}

/// Reading the file fails, as it does while too many files are open.
TEST_F(FilesTest, PreferencesThatCannotBeReadForNowAreKept) {
    Preferences::SetText("language", "nb");
    Preferences::SetText("gone", "x");
    Restart();
    const std::string file = File("Preferences.json"), away = File("away");
    std::filesystem::rename(file, away);
    // A folder in the file's place exists but cannot be read as a file.
    std::filesystem::create_directory(file);
    EXPECT_FALSE(Preferences::Has("language"));
    Preferences::SetNumber("runs", 3);
    // Has to be remembered, since the file that still holds this entry comes back later.
    Preferences::Delete("gone");
    Step();
    std::filesystem::remove(file);
    std::filesystem::rename(away, file);
    TakeLog();
    Run(15);
    EXPECT_EQ(Preferences::Text("language"), "nb");
    // Shows that the merged values have reached the disk too.
    Restart();
    EXPECT_EQ(Preferences::Text("language"), "nb");
    EXPECT_EQ(Preferences::Number("runs"), 3);
    EXPECT_FALSE(Preferences::Has("gone"));
}

TEST_F(FilesTest, BrokenPreferencesAreSetAside) {
    Files::Write(File("Preferences.json"), R"({"language": "nb)");
    EXPECT_EQ(Preferences::Text("language", "en"), "en");
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("preferences are broken")));
    // The broken text is kept whole under another name, and preferences can be saved again
    // afterwards.
    EXPECT_EQ(Files::Read(File("Preferences.json.broken")), R"({"language": "nb)");
    Preferences::SetText("language", "nb");
    Restart();
    EXPECT_EQ(Preferences::Text("language"), "nb");
}

}
