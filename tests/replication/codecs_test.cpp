/*
 * Checks how single values are packed into bits: how wide each form is, what is lost on the way,
 * when two values count as equal and how two are blended. Most tests write a value to a stream and
 * read it back through the same codec, or only count the bits written. One test walks the table of
 * declared output components instead and feeds the codec of each field with random bytes, so a
 * newly declared field is covered without a new test.
 */
#include <gtest/gtest.h>

#include "engine/random/random.h"
#include "foundation/contracts/component_table.h"
#include "foundation/contracts/input_components.h"
#include "foundation/contracts/output_components.h"
#include "replication/components/value_codec.h"

using namespace Quarvel;

namespace {

// Form picks the codec and Value is deduced apart from it, because one type can travel in several
// forms: an int may go as int, NetworkId or some RangeInt.
template<class Form, class Value>
auto Travel(const Value& value) {
    WriteStream stream;
    Codec<Form>::Write(stream, value);
    ReadStream reader(stream.Bytes());
    return Codec<Form>::Read(reader);
}
// The stream's offset counts bits, not bytes, so a bool gives 1.
template<class Form>
int Bits(const typename ValueOfForm<Form>::Type& value) {
    WriteStream stream;
    Codec<Form>::Write(stream, value);
    return stream.Offset();
}

/// Whatever can be read from random bytes, written and read again.
template<class T>
void ExpectTwins(const void* anyCodec, Engine::Random::Generator& random) {
    // The cast is only valid if T is the value type of the codec behind the pointer. TwinRow::Of
    // keeps that rule by taking both from the same F.
    auto& codec = *static_cast<const ValueCodec<T>*>(anyCodec);
    // Counts only the values that could be read. Noise that makes the reader run out of range is
    // thrown away and drawn again, so each field really gets 200 checks.
    for (int found = 0; found < 200;) {
        std::array<std::uint8_t, 400> bytes;
        for (std::uint8_t& byte : bytes)
            byte = static_cast<std::uint8_t>(random.Next(256));
        T value;
        try {
            ReadStream noise(bytes);
            value = codec.Read(noise);
        } catch (const std::out_of_range&) {
            continue;
        }
        found++;
        WriteStream first, second;
        codec.Write(first, value);
        ReadStream reader(first.Bytes());
        T read = codec.Read(reader);
        // A codec that reads more or fewer bits than it wrote would shift everything behind it in
        // a datagram.
        ASSERT_EQ(reader.Offset(), first.Offset());
        codec.Write(second, read);
        // Rotations are compared by angle, not bit by bit, and what came from noise is normalized
        // first, since random components needn't have length 1. All other types must give the same
        // bytes on the second trip.
        if constexpr (std::is_same_v<T, glm::quat>)
            ASSERT_LT(Engine::Math::Angle(read, glm::normalize(value)), 0.5f);
        else
            ASSERT_TRUE(std::ranges::equal(first.Bytes(), second.Bytes()));
    }
}

struct TwinRow {
    void (*Check)(const void* codec, Engine::Random::Generator& random);
    const void* Codec;

    template<class F>
    static constexpr TwinRow Of() {
        return {&ExpectTwins<typename F::Value>, &CodecOf<typename F::Nature>};
    }
};

TEST(Codecs, EveryDeclaredFieldReadsWhatItWrites) {
    // The fixed seed makes a failure repeatable; the trace below adds the component type to its
    // message.
    Engine::Random::Generator random(5);
    for (int type = FirstOutputType; IsOutputType(type); type++) {
        SCOPED_TRACE(type);
        for (const TwinRow& row : FieldRows<TwinRow>(type))
            row.Check(row.Codec, random);
    }
}

// The widths are the contract with every other client.
TEST(Codecs, Widths) {
    // -1 to 1000000 are 1000002 values, which fit into 2^20 = 1048576.
    EXPECT_EQ(Bits<int>(0), 20);
    EXPECT_EQ(Bits<NetworkId>(0), 11);
    EXPECT_EQ((Bits<RangeInt<0, 2000>>(0)), 11);
    // 61 values need 6 bits; the lower end of the range costs nothing by itself.
    EXPECT_EQ((Bits<RangeInt<-30, 30>>(0)), 6);
    EXPECT_EQ(Bits<bool>(true), 1);
    EXPECT_EQ(Bits<float>(0), 18);
    // The width is that of the whole range plus the first argument: 1 + 9 here, 5 + 4 for 0 to 31,
    // and 8 + 5 for the 200 between -100 and 100.
    EXPECT_EQ((Bits<RangeFloat<9, 0, 1, 0.001f>>(0)), 10);
    EXPECT_EQ((Bits<RangeFloat<4, 0, 31, 0.05f>>(0)), 9);
    EXPECT_EQ((Bits<RangeFloat<5, -100, 100, 0.001f>>(0)), 13);
    EXPECT_EQ(Bits<glm::vec3>({}), 43);
    EXPECT_EQ(Bits<Direction<glm::vec3>>({}), 21);
    EXPECT_EQ(Bits<Direction<glm::vec2>>({}), 14);
    // Two bits name the component left out, and the other three take 11 each.
    EXPECT_EQ(Bits<glm::quat>({}), 35);
    // A list is its count followed by its ids, here 4 bits and then 11 for each. The next form has
    // 8 bits for the count and 10 for each id up to 1023.
    EXPECT_EQ(Bits<NetworkIds>(std::vector{1, 2, 3}), 4 + 3 * 11);
    EXPECT_EQ((Bits<IdList<8, 0, 1023>>(std::vector{1, 2, 3})), 8 + 3 * 10);
    EXPECT_EQ(Bits<Team>({}), 2);
    EXPECT_EQ(Bits<PlayerState>({}), 3);
    EXPECT_EQ(Bits<AbilityState>({}), 3);
    EXPECT_EQ(Bits<EConsumableState>({}), 3);
    EXPECT_EQ(Bits<EConsumableTrigger>({}), 3);
    EXPECT_EQ(Bits<EcsSystemType>({}), 8);
    EXPECT_EQ(Bits<EcsSystemGroupType>({}), 8);
    EXPECT_EQ(Bits<AbilityStackOutputData>({}), 23);
    EXPECT_EQ(Bits<BodyStateNetworkData>({}), 17);
    EXPECT_EQ(Bits<MoveData>({}), 14);
    EXPECT_EQ(Bits<RotateData>({}), 15);
    EXPECT_EQ(Bits<ShotParams>({}), 44);
    EXPECT_EQ(Bits<PlayEffectTriggerData>({}), 64);
    EXPECT_EQ(Bits<StopEffectTriggerData>({}), 64);
    EXPECT_EQ(Bits<PlayWorldEffectTriggerData>({}), 138);
    EXPECT_EQ(Bits<ModifierCollection>({}), 119);
    // The width of a log depends on its type, because only the fields that the type uses are
    // written.
    for (auto [type, bits] :
         {std::pair(MatchLogType::Damage, 38), std::pair(MatchLogType::Heal, 38),
          std::pair(MatchLogType::FinishHit, 55), std::pair(MatchLogType::Elimination, 33),
          std::pair(MatchLogType::EliminationCombo, 33), std::pair(MatchLogType::UseAbility, 27)}) {
        MatchResultLog log;
        log.LogType = type;
        EXPECT_EQ(Bits<MatchResultLog>(log), bits);
    }
}

TEST(Codecs, ValuesOutsideTheirRangeArriveAtItsEnds) {
    // Values are clamped before they are packed. Cut to 20 bits instead, 2000000 would arrive as
    // some unrelated number.
    EXPECT_EQ(Travel<int>(-5), -1);
    EXPECT_EQ(Travel<int>(2000000), 1000000);
    EXPECT_EQ(Travel<NetworkId>(5000), 2046);
    EXPECT_EQ(Travel<Team>(static_cast<Team>(7)), Team::Count);
    EXPECT_EQ(Travel<glm::vec3>(glm::vec3(500, 40, -500)), glm::vec3(127, 31, -127));
    EXPECT_EQ(Travel<AbilityStackOutputData>(AbilityStackOutputData{9, 1000000}),
              (AbilityStackOutputData{6, 900000}));
}

TEST(Codecs, AFloatAtTheEndOfItsRangeAlwaysArrives) {
    using Progress = Codec<RangeFloat<9, 0, 1, 0.001f>>;
    // Differences below 0.001 count as equal, except when one of the values is an end of the
    // range. Otherwise a progress that goes from 0.9995 to 1 would stay unfinished on the other
    // side.
    EXPECT_TRUE(Progress::Equal(0.5f, 0.5005f));
    EXPECT_FALSE(Progress::Equal(0.5f, 0.502f));
    EXPECT_FALSE(Progress::Equal(0.9995f, 1));
    EXPECT_FALSE(Progress::Equal(0, 0.0005f));
    EXPECT_TRUE(Codec<Direction<glm::vec3>>::Equal({0, 0, 1}, {0, 0, 0.96f}));
    EXPECT_FALSE(Codec<Direction<glm::vec3>>::Equal({0, 0, 1}, {0, 0.06f, 1}));
}

TEST(Codecs, RotationsWithoutLengthArriveAsNone) {
    // Neither of these can be normalized: one would divide by zero, the other is NAN throughout.
    // Both must arrive as the identity, whose w is 1 or -1.
    for (glm::quat none : {glm::quat(0, 0, 0, 0), glm::quat(NAN, 0, 0, 0)}) {
        glm::quat read = Travel<glm::quat>(none);
        EXPECT_GT(std::abs(read.w), 0.999f);
        EXPECT_FALSE(std::isnan(read.x + read.y + read.z + read.w));
    }
    // Three components at their limit leave less than nothing for the fourth.
    WriteStream stream;
    // The index 0 says that x was left out and is to be rebuilt from the other three. The
    // remainder under the root is negative here, so x must become 0 and not NAN.
    stream.WriteInt(0, 2);
    for (int i = 0; i < 3; i++)
        stream.WriteInt(2047, 11);
    ReadStream reader(stream.Bytes());
    EXPECT_EQ(Codec<glm::quat>::Read(reader).x, 0);
}

TEST(Codecs, ARotationAndItsNegationAreTheSame) {
    glm::quat rotation = Engine::Math::FromEuler({10, 200, 30});
    EXPECT_TRUE(Codec<glm::quat>::Equal(rotation, -rotation));
    // The sign may change on the way, so the angle is compared and not the components.
    EXPECT_LT(Engine::Math::Angle(Travel<glm::quat>(-rotation), rotation), 0.2f);
    EXPECT_FALSE(Codec<glm::quat>::Equal(rotation, Engine::Math::FromEuler({10, 201, 30})));
}

TEST(Codecs, ListsOfIds) {
    std::vector<int> tooMany(40, 7);
    // The count has 4 bits, so a list of 40 is cut to 15.
    EXPECT_EQ(Travel<NetworkIds>(std::optional(tooMany))->size(), 15u);
    EXPECT_EQ(Travel<NetworkIds>(std::optional<std::vector<int>>()), std::vector<int>());
    // No list arrives as an empty one, yet the two aren't equal before travelling, so setting an
    // empty list for the first time is a change.
    EXPECT_FALSE(Codec<NetworkIds>::Equal(std::nullopt, std::vector<int>()));
}

TEST(Codecs, AMatchLogKeepsWhatItsTypeShows) {
    MatchResultLog log;
    log.LogType = MatchLogType::UseAbility;
    log.OwnerId = 1001;
    log.TargetId = 1002;
    log.Value = 50;
    log.Count = 2;
    MatchResultLog read = Travel<MatchResultLog>(log);
    EXPECT_EQ(read.OwnerId, 1001);
    // UseAbility carries neither of the two, so both are back at their default although they were
    // set.
    EXPECT_EQ(read.Value + read.Count, 0);
    log.LogType = MatchLogType::Damage;
    EXPECT_EQ(Travel<MatchResultLog>(log).Value, 50);
    log.LogType = MatchLogType::FinishHit;
    EXPECT_EQ(Travel<MatchResultLog>(log).Count, 2);
}

TEST(Codecs, BlendsFollowTheFormNotTheType) {
    // Whole numbers don't blend; the newer value is taken even at 0.4.
    EXPECT_EQ(Codec<int>::Blend(5, 7, 0.4f), 7);
    EXPECT_FLOAT_EQ(Codec<float>::Blend(5, 7, 0.25f), 5.5f);
    EXPECT_EQ(Codec<glm::vec3>::Blend({0, 2, 4}, {2, 2, 2}, 0.5f), glm::vec3(1, 2, 3));
    glm::quat half = Codec<glm::quat>::Blend(Engine::Math::FromEuler({0, 0, 0}),
                                             Engine::Math::FromEuler({0, 90, 0}), 0.5f);
    EXPECT_LT(Engine::Math::Angle(half, Engine::Math::FromEuler({0, 45, 0})), 0.2f);
}

} // namespace

TEST(Codecs, AnimationParametersTravelAsListsAndBlendById) {
    using Floats = AnimationFloatParametersOutputData;
    using List = std::vector<Floats::AnimationParameterData>;
    Floats older{List{{3, 1}, {5, 2}}}, newer{List{{5, 4}, {7, 9}}};
    // Entries are matched by id, not by place: 5 lies in both lists and goes halfway from 2 to 4,
    // while 3 and 7 have no partner and keep their values.
    EXPECT_EQ(Codec<Floats>::Blend(older, newer, 0.5f), (Floats{List{{3, 1}, {5, 3}, {7, 9}}}));

    using Ints = AnimationIntParametersOutputData;
    Ints ints{{{{-1, -100}, {255, 7}}}};
    WriteStream stream;
    Codec<Floats>::Write(stream, older);
    EXPECT_EQ(stream.Offset(), 6 + 2 * 24);
    // Three lists follow each other in one stream, so each must end exactly where the next begins.
    Codec<Ints>::Write(stream, ints);
    Codec<AnimationBoolParametersOutputData>::Write(stream, {});
    ReadStream reader(stream.Bytes());
    EXPECT_NEAR(Codec<Floats>::Read(reader).Parameters->at(1).Value, 2, 0.01);
    EXPECT_EQ(Codec<Ints>::Read(reader), ints);
    // A list that was not set arrives as an empty one and prints its count; without a list nothing
    // follows the colon.
    EXPECT_EQ(Codec<AnimationBoolParametersOutputData>::Read(reader).ToString(), "Parameters: 0");
    EXPECT_EQ(Ints().ToString(), "Parameters: ");
}
