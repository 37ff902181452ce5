/*
 * Exercises a storage that keeps records as JSON in preferences on disk, under a prefix, along
 * with a list of the keys it has written. Each test works in a temporary folder and looks at the
 * result in two ways: through the storage, which sees its own unsaved changes, and through fresh
 * preferences, which see only what reached the disk. The last test needs no folder and covers the
 * serializer's byte form.
 */
#include <gtest/gtest.h>

#include "foundation/storage/player_prefs_storage.h"

using namespace Quarvel;
using Engine::Json::Defaults;

namespace {

struct Save {
    int Count = 3;
    std::string Name;
    bool operator==(const Save&) const = default;
    FIELDS(Save, Count, Name);
};

struct StorageTest : testing::Test {
    // The process id keeps test runs that go on at the same time out of each other's folders.
    std::filesystem::path Folder =
        std::filesystem::temp_directory_path() / fmt::format("storage_{}", getpid());
    Engine::Preferences Preferences{Folder};
    // Open uses Preferences, and that uses Folder, so these three members must keep their order.
    PlayerPrefsStorage Storage = Open();

    ~StorageTest() override { std::filesystem::remove_all(Folder); }
    PlayerPrefsStorage Open() { return {Preferences, JsonSerializator(Defaults::LeaveOut), "p_"}; }
    std::string OnDisk(const std::string& key) {
        // Opens the folder anew on each call; asking the fixture's own Preferences would also show
        // changes that aren't on disk yet.
        return Engine::Preferences(Folder).Get(key).value_or("none");
    }
};

} // namespace

TEST_F(StorageTest, KeepsRecordsAndTheListOfTheirKeys) {
    EXPECT_EQ(Storage.LoadData<int>("a"), std::nullopt);
    Storage.SaveData(Save{5, "x"}, "a");
    Storage.SaveData(7, "b");
    // Saving under a known key replaces the record and must not list the key twice.
    Storage.SaveData(Save{6, "y"}, "a");
    EXPECT_EQ(OnDisk("p_a"), R"({"Count":6,"Name":"y"})");
    EXPECT_EQ(OnDisk("p__keys"), R"(["p_a","p_b"])");
    EXPECT_EQ(Open().LoadData<Save>("a"), (Save{6, "y"}));

    Storage.Remove("a");
    EXPECT_EQ(Storage.LoadData<Save>("a"), std::nullopt);
    EXPECT_NE(OnDisk("p_a"), "none"); // not flushed yet
    // Saving an empty optional amounts to having no record: loading gives nothing, not a default
    // Save.
    Storage.SaveData(std::optional<Save>(), "a");
    EXPECT_EQ(Storage.LoadData<Save>("a"), std::nullopt);
}

TEST_F(StorageTest, ClearDeletesWhatEarlierRunsSaved) {
    Storage.SaveData(1, "a");
    Storage.SaveData(2, "b");
    Storage.Remove("b");
    Preferences.Set("other", "stays");
    // A new storage knows the keys only from the stored list, which is how it finds records it
    // never wrote itself. "other" isn't in that list and survives.
    Open().Clear();
    for (auto key : {"p_a", "p_b", "p__keys"})
        EXPECT_EQ(OnDisk(key), "none");
    EXPECT_EQ(OnDisk("other"), "stays");
}

TEST_F(StorageTest, DamagedTextsAreToldButDontBlockTheStart) {
    Preferences.Set("p_a", "{\"Count\":");
    // The list is cut off too. Opening must not throw because of it, and the next save starts a
    // new list; only loading the damaged record reports an error.
    Preferences.Set("p__keys", "[\"p_a");
    PlayerPrefsStorage storage = Open();
    EXPECT_THROW(storage.LoadData<Save>("a"), Engine::Json::Error);
    storage.SaveData(1, "a");
    EXPECT_EQ(OnDisk("p__keys"), R"(["p_a"])");
}

TEST(JsonSerializator, BytesAreTheUtf8Text) {
    JsonSerializator serializator(Defaults::Write);
    std::vector<std::uint8_t> bytes = serializator.SerializeByte(Save{0, "é"});
    EXPECT_EQ(std::string(bytes.begin(), bytes.end()), R"({"Count":0,"Name":"é"})");
    std::size_t size = bytes.size();
    // Two foreign bytes in front show that Deserialize stays within the span it is given and
    // doesn't expect the text to start at the buffer's beginning.
    bytes.insert(bytes.begin(), 2, 'x');
    EXPECT_EQ(serializator.Deserialize<Save>(std::span(bytes).subspan(2, size)), (Save{0, "é"}));
}
