/*
 * Checks that texts kept under keys come back from disk, even after a failed write or damage to
 * the files. Store holds changes back until Flush, while a fresh Preferences on the same folder
 * shows what has reached the disk, so the tests often compare the two. A key has a .kept and a
 * .copy file, and one readable file of the two is enough.
 */
#include <fstream>

#include <gtest/gtest.h>

#include "engine/preferences/preferences.h"
#include "tests/log_lines.h"

using namespace Engine;
namespace fs = std::filesystem;

namespace {

struct PreferencesTest : testing::Test {
    // The process id keeps test programs that run at the same time apart. Store is built from this
    // path, so it must be declared after it.
    fs::path Folder = fs::temp_directory_path() / fmt::format("preferences_{}", getpid());
    Preferences Store{Folder};
    ~PreferencesTest() override { fs::remove_all(Folder); }
};

} // namespace

TEST_F(PreferencesTest, KeepsTextsUnderAnyKeyAfterAFlush) {
    // Keys that could end up in one file or outside the folder if they were used as file names
    // carelessly. The last text is empty, which must not be taken for missing.
    std::map<std::string, std::string> texts = {{"", "no key"},       {"a/b", "slash"}, {"a_b", "line"},
                                                {"a%2fb", "percent"}, {"../up", "up"},  {"é", ""}};
    texts["large"] = std::string(20 << 20, 'x');
    for (auto& [key, text] : texts)
        Store.Set(key, text);
    EXPECT_EQ(Store.Get("a/b"), "slash");
    // Nothing is on disk before the flush.
    EXPECT_EQ(Preferences(Folder).Get("a/b"), std::nullopt);
    Store.Flush();
    // Compared with == inside EXPECT_TRUE, so that a failure doesn't print the text of 20 MiB.
    for (auto& [key, text] : texts)
        EXPECT_TRUE(Preferences(Folder).Get(key) == text) << key;

    Store.Delete("a/b");
    Store.Delete("never set");
    EXPECT_EQ(Store.Get("a/b"), std::nullopt);
    // Deleting waits for the flush as well.
    EXPECT_EQ(Preferences(Folder).Get("a/b"), "slash");
    Store.Flush();
    EXPECT_EQ(Preferences(Folder).Get("a/b"), std::nullopt);
}

TEST_F(PreferencesTest, FilesAreForTheirOwnerOnly) {
    Store.Set("secret", "1");
    Store.Flush();
    for (auto& file : fs::directory_iterator(Folder))
        EXPECT_EQ(file.status().permissions(), fs::perms::owner_read | fs::perms::owner_write) << file.path();
}

TEST_F(PreferencesTest, AFailedFlushKeepsTheOldTextAndTheChange) {
    Store.Set("key", "old");
    Store.Flush();
    fs::path file = Folder / "key.kept";
    // A folder with something in it takes the name that the flush needs for its new file, so
    // writing this key fails.
    fs::create_directories(file.string() + ".new/in the way");
    Store.Set("key", "new");
    Store.Set("later", "arrives");
    LogLines log;
    EXPECT_FALSE(Store.Flush());
    EXPECT_EQ(log.Texts.size(), 1u);
    // One key that fails doesn't hold up the others.
    EXPECT_EQ(Preferences(Folder).Get("later"), "arrives");
    EXPECT_EQ(Preferences(Folder).Get("key"), "old");
    fs::remove_all(file.string() + ".new");
    // The change was still waiting: no second Set is needed.
    EXPECT_TRUE(Store.Flush());
    EXPECT_EQ(Preferences(Folder).Get("key"), "new");
}

TEST_F(PreferencesTest, WhatCantBeReadIsMissing) {
    Store.Set("key", "text");
    Store.Flush();
    // Folders under both names exist but can't be read as files. That counts as missing and
    // doesn't throw.
    for (const char* file : {"key.kept", "key.copy"}) {
        fs::remove(Folder / file);
        fs::create_directory(Folder / file);
    }
    EXPECT_EQ(Store.Get("key"), std::nullopt);
}

TEST_F(PreferencesTest, OneDamagedFileLosesNothingAndTwoAreNoText) {
    const fs::path kept = Folder / "key.kept", copy = Folder / "key.copy";
    // Resizing cuts a file off or fills it up with zeros, and either has to be noticed.
    for (int length : {0, 5, 17, 19, 99}) {
        Store.Set("key", "two\nlines");
        Store.Flush();
        fs::resize_file(kept, length);
        EXPECT_EQ(Store.Get("key"), "two\nlines") << length;
        fs::resize_file(copy, length);
        EXPECT_EQ(Store.Get("key"), std::nullopt) << length;
        // Setting the same text again has to write both files anew, or the damaged pair would
        // stay.
        Store.Set("key", "two\nlines");
        Store.Flush();
        fs::resize_file(copy, length);
        EXPECT_EQ(Store.Get("key"), "two\nlines") << length;
    }
}

TEST_F(PreferencesTest, WhatIsLostStaysBesideTheNewText) {
    // Two rounds, so that the second damage must find a name of its own beside the first.
    for (int number : {1, 2}) {
        Store.Set("key", fmt::format("text {0}", number));
        Store.Flush();
        for (const char* file : {"key.kept", "key.copy"})
            std::ofstream(Folder / file) << "damage " << number;
        EXPECT_EQ(Store.Get("key"), std::nullopt);
        // The argument is the beginning of a key: "k" covers "key", but "key 2" doesn't.
        EXPECT_TRUE(Store.HasLost("k"));
        EXPECT_FALSE(Store.HasLost("key 2"));
    }
    Store.Set("key", "new");
    Store.Flush();
    // Once a new text is written the key no longer counts as lost, though the damaged files
    // remain.
    EXPECT_FALSE(Store.HasLost("key"));
    EXPECT_EQ(Preferences(Folder).Get("key"), "new");
    for (int number : {1, 2})
        for (const char* file : {"key.kept", "key.copy"}) {
            std::string text;
            std::getline(std::ifstream(Folder / fmt::format("{0}.damaged{1}", file, number)), text);
            EXPECT_EQ(text, fmt::format("damage {0}", number));
        }

    Store.Set("key 2", "stays");
    Store.Delete("key");
    Store.Flush();
    // Deleting a key also clears away its four damaged files.
    EXPECT_EQ(std::distance(fs::directory_iterator(Folder), {}), 2) << "only key 2 and its copy";
}

TEST_F(PreferencesTest, ThePlainFilesOfEarlyVersionsAreReadUntilTheNextChange) {
    // Nothing has been flushed yet, so the folder has to be made before a file can be put in it.
    fs::create_directories(Folder);
    std::ofstream(Folder / "key.txt") << "old";
    EXPECT_EQ(Store.Get("key"), "old");
    Store.Set("key", "new");
    Store.Flush();
    EXPECT_EQ(Preferences(Folder).Get("key"), "new");
    Store.Delete("key");
    Store.Flush();
    // The old plain file must not bring the text back after the deletion.
    EXPECT_EQ(Preferences(Folder).Get("key"), std::nullopt);
}
