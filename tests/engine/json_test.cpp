/*
 * Describes sample types to the JSON code and compares the exact texts, values and error messages
 * that come out. FIELDS sets which members are written and in what order, the enum macros supply
 * names, WrittenAs gives a type another form and KeysOf sets the style of keys for a namespace.
 * Everything has many kinds of member, and its initialisers must agree with the expected text of
 * the first test. Outer serves for defaults, older keys and most of the errors.
 */
#include <gmock/gmock.h>

#include "engine/json/json.h"

using namespace Engine;

namespace {

// As a value this enum is written as its number, 7 for DarkBlue, but as the key of a map by its
// name.
enum class Paint : std::int16_t { Red, DarkBlue = 7 };
ENUM_NAMES(Paint, Red, DarkBlue);
enum class Mood { Calm, VeryAngry };
// Values are written as names in snake case, so VeryAngry becomes "very_angry".
ENUM_WRITTEN_AS_NAMES(Mood, Calm, VeryAngry);

struct Path {
    std::string Text;
    bool operator==(const Path&) const = default;
};

} // namespace

// Stands outside the unnamed namespace because a specialization must be declared in a namespace
// that encloses its template.
template<>
struct Engine::WrittenAs<Path> {
    using Form = std::string;
    static std::string Save(const Path& path) { return path.Text; }
    static void Load(const std::string& text, Path& path) {
        // The message ends up in the Json::Error, behind the path of the field.
        if (text.empty()) throw std::invalid_argument("a path can't be empty");
        path.Text = text;
    }
};

namespace {

struct Everything {
    bool Flag = true;
    std::int8_t Small = -128;
    // The highest value of 64 bits. It fits neither a signed number nor a double exactly, so it
    // must not pass through either.
    std::uint64_t Large = 18446744073709551615u;
    float Float = 0.1f;
    double Double = 0.1;
    std::string Text = "a \"b\"\n\u00e9";
    Paint Tint = Paint::DarkBlue;
    Mood Temper = Mood::VeryAngry;
    // Bytes are written as one Base64 text, not as an array: 1, 2, 255, 0 become "AQL/AA==".
    std::vector<std::uint8_t> Bytes = {1, 2, 255, 0};
    // A vector of bool has no references to its elements, so it can't be read like other vectors.
    std::vector<bool> Flags = {true, false};
    std::array<int, 2> Pair = {3, 4};
    glm::vec3 Position{1, 2.5f, -3};
    // The constructor takes w first, but the text has it last: [0,0,0,1].
    glm::quat Rotation = glm::quat(1, 0, 0, 0);
    // Paint(9) has no name, so its key is the number as text.
    std::map<Paint, int> Counts = {{Paint::DarkBlue, 1}, {Paint(9), 2}};
    // Written in the order of the numbers, -1, 3, 20, so the text depends neither on the hashing
    // nor on comparing keys as texts.
    std::unordered_map<int, std::string> Names = {{20, "b"}, {3, "a"}, {-1, "c"}};
    OrderedMap<std::string, int> Ordered = {{"z", 1}, {"a", 2}};
    std::optional<int> None;
    std::optional<int> Zero = 0;
    std::shared_ptr<std::vector<int>> Shared = std::make_shared<std::vector<int>>(2, 5);
    Path Asset = {"Data/Table"};
    JsonText Any = {R"({"a":[1,null]})"};
    // Written as 7 but computed, so reading has nothing to store for it.
    int Sum() const { return Pair[0] + Pair[1]; }
    FIELDS(Everything, Flag, Small, Large, Float, Double, Text, Tint, Temper, Bytes, Flags, Pair, Position,
           Rotation, Counts, Names, Ordered, None, Zero, Shared, Asset, Any, FIELD_COMPUTED(Sum));
};

} // namespace

namespace Family {

// The parameter accepts a pointer to any of the types here. MaxCount becomes "max_count", while
// Everything, outside this namespace, keeps its names as they are.
constexpr KeyStyle KeysOf(const void*) {
    return KeyStyle::SnakeCase;
}

struct Inner {
    int Id = 0;
    FIELDS(Inner, Id);
};

struct Outer {
    int MaxCount = 5;
    float Speed = 0;
    std::string Name;
    std::optional<int> TutorialId;
    std::vector<Inner> Items;
    Inner Single;
    // Items is written as "items" but also read from "OldItems", so older texts still load.
    FIELDS(Outer, MaxCount, Speed, Name, TutorialId, FIELD_WAS(Items, "OldItems"), Single);
};

} // namespace Family

using Family::Outer;

TEST(Json, EveryKindOfFieldIsWrittenInOrderAndReadsBack) {
    const std::string text =
        R"({"Flag":true,"Small":-128,"Large":18446744073709551615,"Float":0.1,"Double":0.1,"Text":"a \"b\"\né",)"
        R"("Tint":7,"Temper":"very_angry","Bytes":"AQL/AA==","Flags":[true,false],"Pair":[3,4],)"
        R"("Position":[1,2.5,-3],"Rotation":[0,0,0,1],"Counts":{"DarkBlue":1,"9":2},"Names":{"-1":"c","3":"a","20":"b"},)"
        R"("Ordered":{"z":1,"a":2},"None":null,"Zero":0,"Shared":[5,5],"Asset":"Data/Table","Any":{"a":[1,null]},"Sum":7})";
    EXPECT_EQ(Json::Write(Everything()), text);

    // The members changed here differ from the text, so reading has to replace them: the list gets
    // shorter, "old" disappears and null empties the optional.
    Everything blank;
    blank.Flag = false;
    blank.Small = 0;
    blank.Large = 0;
    blank.Tint = Paint::Red;
    blank.Text.clear();
    blank.Flags = {true, true, true};
    blank.Ordered = {{"old", 1}};
    blank.None = 3;
    blank.Rotation = {};
    blank.Asset = {};
    Json::Read(text, TypeOf<Everything>, &blank);
    EXPECT_EQ(Json::Write(blank), text);
}

TEST(Json, LeavingDefaultsOutKeepsEmptyListsAndAnOptionalZero) {
    Outer outer;
    // Zero is what counts as the default when leaving out, even though the initialiser is 5.
    outer.MaxCount = 0;
    EXPECT_EQ(Json::Write(outer, Json::Defaults::LeaveOut), R"({"items":[],"single":{}})");
    // An optional that holds 0 differs from an empty one, so it must be written.
    outer.TutorialId = 0;
    outer.Items.emplace_back();
    EXPECT_EQ(Json::Write(outer, Json::Defaults::LeaveOut), R"({"tutorial_id":0,"items":[{}],"single":{}})");
    // A key that is absent leaves the member at its initialiser.
    EXPECT_EQ(Json::Read<Outer>("{}").MaxCount, 5);
}

TEST(Json, OldKeysAreReadAndUnknownOnesSkipped) {
    // Keys may come in any order, an unknown one is skipped with all it contains, and 2.0 is
    // accepted as a whole number.
    auto outer = Json::Read<Outer>(R"( {"x":{"y":[1]}, "OldItems":[{"id":3}], "speed":2, "max_count":2.0} )");
    EXPECT_EQ(outer.Items.at(0).Id, 3);
    EXPECT_EQ(outer.Speed, 2);
    EXPECT_EQ(outer.MaxCount, 2);
}

TEST(Json, ErrorsSayWhere) {
    // Deep enough to exhaust the stack of a reader that recurses without a limit.
    std::string deep(100'000, '[');
    // Broken syntax is reported by line and column, a value that doesn't fit by its path. In the
    // deep text five characters precede the brackets, so column 105 is the hundredth of them.
    std::pair<std::string, std::string> cases[] = {
        {"{\n \"max_count\": 1,\n \"speed\": }", "JSON, line 3, column 11: Invalid value."},
        {"", "JSON, line 1, column 1: The document is empty."},
        {"{} x", "JSON, line 1, column 4: The document root must not be followed by other values."},
        {"{\"name\":\"\xff\"}", "JSON, line 1, column 10: Invalid encoding in string."},
        {"{\"x\":" + deep, "JSON, line 1, column 105: It is nested too deeply."},
        {R"({"items":[{"id":1},{"id":"two"}]})",
         "JSON, items[1].id: expected a whole number of 32 bits, found a text"},
        {R"({"max_count":2147483648})",
         "JSON, max_count: expected a whole number of 32 bits, found a number"},
        {R"({"max_count":1.5})", "JSON, max_count: expected a whole number of 32 bits, found a number"},
        {R"({"max_count":null})", "JSON, max_count: expected a whole number of 32 bits, found null"},
        {R"({"speed":1e39})", "JSON, speed: expected a number in the range of a float, found a number"},
        {R"({"speed":NaN})", "JSON, line 1, column 10: Invalid value."},
        {"[]", "JSON, the whole text: expected an object, found an array"},
    };
    for (auto& [text, expected] : cases) {
        try {
            Json::Read<Outer>(text);
            // Reached only if nothing was thrown. The text is cut because one of them has over
            // 100,000 characters.
            ADD_FAILURE() << text.substr(0, 50);
        } catch (const Json::Error& error) {
            EXPECT_EQ(error.what(), expected);
        }
    }
    // 128 is one above the range of 8 bits, and the Base64 text lacks its last padding sign.
    std::pair<std::string, std::string> more[] = {
        {R"({"Small":128})", "JSON, Small: expected a whole number of 8 bits, found a number"},
        {R"({"Large":-1})", "JSON, Large: expected a whole number of 64 bits from 0, found a number"},
        {R"({"Pair":[1]})", "JSON, Pair: expected an array of 2 elements, found an array"},
        {R"({"Names":{"3x":""}})", "JSON, Names.3x: expected a key that fits the map, found a text"},
        {R"({"Temper":"bored"})", "JSON, Temper: expected the name of a value of its enum, found a text"},
        {R"({"Bytes":"AQL/AA="})", "JSON, Bytes: expected bytes as Base64, found a text"},
        {R"({"Asset":""})", "JSON, Asset: a path can't be empty"},
    };
    for (auto& [text, expected] : more) {
        try {
            Json::Read<Everything>(text);
            ADD_FAILURE() << text;
        } catch (const Json::Error& error) {
            EXPECT_EQ(error.what(), expected);
        }
    }
}

TEST(Json, AFloatReadsBackExactlyFromTheShortestText) {
    // The ends of the range are among these: 1e-45 is the smallest float above zero, 3.4028235e38
    // the largest.
    for (auto [number, text] : {std::pair{1.0f, "1"},
                                {-0.0f, "-0.0"},
                                {16777216.0f, "16777216"},
                                {1e-45f, "1e-45"},
                                {3.4028235e38f, "3.4028235e+38"},
                                {0.3f, "0.3"}}) {
        EXPECT_EQ(Json::Write(number), text);
        EXPECT_EQ(Json::Read<float>(text), number);
    }
    EXPECT_EQ(Json::Read<float>(Json::Write(0x1.5c87fap-84f)), 0x1.5c87fap-84f);
    // Minus zero equals zero in a comparison, so its sign needs a check of its own.
    EXPECT_TRUE(std::signbit(Json::Read<float>("-0.0")));
    EXPECT_EQ(Json::Read<double>(Json::Write(0.1 + 0.2)), 0.1 + 0.2);
    // JSON has no form for NaN and infinity, so null takes their place.
    EXPECT_EQ(Json::Write(std::vector{std::nanf(""), -INFINITY, 2.0f}), "[null,null,2]");
}

TEST(Json, TextsFromOutsideCantMakeARecordUnreadable) {
    std::string written = Json::Write(std::string("a\xff\xc3z\x01"));
    EXPECT_EQ(Json::Read<std::string>(written), "a\uFFFD\uFFFD\x01");
}

TEST(Json, IsIndentedForPeople) {
    // Each element gets its own line, but an empty object stays closed on one.
    EXPECT_EQ(Json::Indented(R"({"A":[1,0.1,"x"],"B":{}})"), R"({
  "A": [
    1,
    0.1,
    "x"
  ],
  "B": {}
})");
}
