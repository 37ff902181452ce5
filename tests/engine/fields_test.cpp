/*
 * Describes small types with the field macros and reads the descriptions back, to check the order
 * of fields, their addresses within an object and the names they are found by. Names of enum
 * values and their snake case forms are tested alongside.
 */
#include <gtest/gtest.h>

#include "engine/core/fields.h"

using namespace Engine;

namespace {

enum class Colour : std::uint8_t { Red, DarkBlue = 7 };
ENUM_NAMES(Colour, Red, DarkBlue);

struct Node {
    int Id = 0;
    std::vector<Node> Children;
    FIELDS(Node, Id, Children);
};

struct Other {
    virtual ~Other() = default;
    double Unsaid = 0;
};

// Other comes before Node, so the Node part doesn't begin where the Leaf does. Reading an
// inherited field with Node's own offsets would miss it.
struct Leaf : Other, Node {
    Colour Tint = Colour::Red;
    struct {
        float Width = 0;
    } Size;
    int Twice() const { return Id * 2; }
    FIELDS_OF(Leaf, Node, FIELD_WAS(Tint, "Colour"), FIELD_AS(Size.Width, "width"), FIELD_COMPUTED(Twice));
};

// Declares an Id of its own beside the inherited one. The same key twice is refused when the
// record is first asked for.
struct Twig : Node {
    int Id = 0;
    FIELDS_OF(Twig, Node, Id);
};

} // namespace

TEST(Fields, BaseComesFirstAndEveryFieldIsWhereTheObjectHasIt) {
    const Record& record = TypeOf<Leaf>.Record();
    std::string keys;
    for (const Field& field : record.Fields)
        keys += std::string(field.Key) + " ";
    EXPECT_EQ(keys, "Id Children Tint width Twice ");

    Leaf leaf;
    leaf.Id = 21;
    leaf.Size.Width = 1.5f;
    EXPECT_EQ(record.Find("Id")->In(&leaf), &leaf.Id);
    EXPECT_EQ(record.Find("width")->In(&leaf), &leaf.Size.Width);
    // FIELD_WAS keeps the former key working, with exact case, for a field that is listed only
    // under its present one.
    EXPECT_EQ(record.Find("Colour"), record.Find("Tint"));
    EXPECT_EQ(record.Find("colour"), nullptr);
    record.Find("Twice")->Compute(&leaf,
                                  [](const void* value) { EXPECT_EQ(*static_cast<const int*>(value), 42); });
}

TEST(Fields, ARecordSaysNothingThatItsBaseSays) {
    EXPECT_THROW(TypeOf<Twig>.Record(), std::logic_error);
}

TEST(Fields, SnakeCase) {
    for (auto [name, expected] :
         std::initializer_list<std::pair<const char*, const char*>>{{"MatchFinish", "match_finish"},
                                                                    {"Ability0Damage", "ability0_damage"},
                                                                    {"Is64Bit", "is64_bit"},
                                                                    {"MVP", "mvp"},
                                                                    {"MVPRewards", "mvp_rewards"},
                                                                    {"_FormulaValue2", "formula_value2"},
                                                                    {"Old_Name", "old_name"}})
        EXPECT_EQ(SnakeCase(name), expected);
}

TEST(Fields, EnumsHaveNames) {
    EXPECT_EQ(EnumText(Colour::DarkBlue), "DarkBlue");
    // A value without a name is written as its number.
    EXPECT_EQ(EnumText(Colour(3)), "3");
    EXPECT_EQ(DescribeEnum(Colour{}).Find("dark_blue")->Value, 7);
}
