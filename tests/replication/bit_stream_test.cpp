/*
 * Checks that what a WriteStream packs bit by bit comes back from a ReadStream over its bytes.
 * Values have no tags or alignment between them, so the reader has to ask for the same widths,
 * ranges and limits in the same order as the writer. The cases go from plain integers to clamped
 * ranges, rounded floats and texts, and also cover reuse, appending and reading too far.
 */
#include <gtest/gtest.h>

#include "replication/core/bit_stream.h"

using namespace Quarvel;

namespace {

std::vector<std::uint8_t> Bytes(const WriteStream& stream) {
    return {stream.Bytes().begin(), stream.Bytes().end()};
}

TEST(BitStream, TheFirstValueTakesTheLowestBits) {
    WriteStream stream;
    stream.WriteInt(3, 2);
    stream.WriteInt(0, 1);
    stream.WriteInt(31, 5);
    // 3 fills bits 0 and 1, 0 takes bit 2, and 31 fills bits 3 to 7: 11111 0 11 is 0xFB.
    EXPECT_EQ(Bytes(stream), std::vector<std::uint8_t>{0xFB});
}

TEST(BitStream, ValuesOfEveryWidthComeBackFromEveryOffset) {
    for (int offset = 0; offset < 40; offset++)
        for (int bits = 1; bits <= 32; bits++) {
            // Keeps the lowest bits: for 5 the mask is 0x1F and the value 15. The shift runs from
            // 31 down to 0 and so never reaches 32, which would be undefined.
            std::uint32_t value = 0xDEADBEEF & (0xFFFFFFFFu >> (32 - bits));
            WriteStream stream;
            for (int i = 0; i < offset; i++)
                stream.WriteBool(i % 3 == 0);
            stream.WriteInt(value, bits);
            // A bit behind the value shows whether writing and reading it moved on by the same
            // width.
            stream.WriteBool(true);
            ReadStream reader(stream.Bytes());
            for (int i = 0; i < offset; i++)
                ASSERT_EQ(reader.ReadBool(), i % 3 == 0);
            ASSERT_EQ(reader.ReadInt(bits), value);
            ASSERT_TRUE(reader.ReadBool());
        }
}

TEST(BitStream, IntegersAreClampedIntoTheirRange) {
    struct {
        // The width follows from the number of values in the range: 0 to 100 are 101 values and
        // need 7 bits, -1 to 4096 are 4098 and need 13.
        int Value, Low, High, Bits, Read;
    } cases[] = {{-5, 0, 100, 7, 0},         {500, 0, 100, 7, 100},    {-1, -1, 4096, 13, -1},
                 {4096, -1, 4096, 13, 4096}, {-70, -1000, 0, 10, -70}, {65536, 0, 65536, 17, 65536}};
    for (auto& test : cases) {
        WriteStream stream;
        stream.WriteInt(test.Value, test.Low, test.High);
        EXPECT_EQ(stream.Offset(), test.Bits);
        EXPECT_EQ(ReadStream(stream.Bytes()).ReadInt(test.Low, test.High), test.Read);
    }
}

TEST(BitStream, FloatsAreRoundedToTheNearestStepHalvesToEven) {
    struct {
        float Value;
        int FractionBits, Low, High;
        // 0.5 with 3 fraction bits has 4 bits in all and so 15 steps: 7.5 rounds to the even 8,
        // which reads back as 8 / 15. With a single step, 0.5 rounds to 0. NAN is written as the
        // low end.
        std::uint32_t Steps;
        float Read;
    } cases[] = {{0.5f, 0, 0, 1, 0, 0},
                 {0.5f, 3, 0, 1, 8, 8 / 15.0f},
                 {1, 7, -1000, 1000, 131203, 1.0033f},
                 {0, 7, -1000, 1000, 131072, 0.0038f},
                 {1, 8, 0, 1, 511, 1},
                 {0.0005f, 8, 0, 1, 0, 0},
                 {90, 5, -360, 360, 20479, 89.9918f},
                 {7, 3, 0, 1, 15, 1},
                 {-7, 3, 0, 1, 0, 0},
                 {NAN, 3, 0, 1, 0, 0}};
    for (auto& test : cases) {
        WriteStream stream;
        stream.WriteFloat(test.Value, test.FractionBits, test.Low, test.High);
        // Reads all written bits as one plain integer, which shows the raw step before it is
        // turned back into a float.
        EXPECT_EQ(ReadStream(stream.Bytes()).ReadInt(stream.Offset()), test.Steps) << test.Value;
        EXPECT_NEAR(ReadStream(stream.Bytes()).ReadFloat(test.FractionBits, test.Low, test.High), test.Read,
                    1e-4);
    }
}

TEST(BitStream, AReusedStreamKeepsNothingOfItsLastContent) {
    WriteStream stream, fresh;
    stream.WriteInt(0xFFFFFFFF, 32);
    stream.WriteInt(0xFFFFFFFF, 32);
    stream.Clear();
    // Old ones left in the buffer would show above the single bit that is set here.
    for (WriteStream* each : {&stream, &fresh})
        each->WriteInt(1, 11);
    EXPECT_EQ(Bytes(stream), Bytes(fresh));
}

TEST(BitStream, AppendsAllBitsOfAnother) {
    WriteStream stream, other;
    // Three bits in front make the appended ones start inside a byte. Together they are 3 + 50 * 7
    // = 353 bits.
    stream.WriteInt(5, 3);
    for (int i = 0; i < 50; i++)
        other.WriteInt(i, 7);
    stream.Append(other);
    ReadStream reader(stream.Bytes());
    reader.ReadInt(3);
    for (std::uint32_t i = 0; i < 50; i++)
        ASSERT_EQ(reader.ReadInt(7), i);
    EXPECT_EQ(stream.Offset(), 353);
}

TEST(BitStream, ReadingBeyondTheEndOrARangeThrows) {
    const std::uint8_t bytes[] = {0xFF, 0xFF, 0xFF};
    ReadStream reader(bytes);
    EXPECT_THROW(reader.ReadInt(25), std::out_of_range);
    // Seven set bits are 127, which is above 100. This read uses up its 7 bits although it throws,
    // while the one before it took none: the 17 bits that follow reach the end of the 24 exactly.
    EXPECT_THROW(reader.ReadInt(0, 100), std::out_of_range);
    reader.ReadInt(17);
    EXPECT_THROW(reader.ReadBool(), std::out_of_range);
    EXPECT_THROW(ReadStream({}).ReadBool(), std::out_of_range);
}

} // namespace

TEST(BitStream, ATextIsCutToWholeCharacters) {
    Quarvel::WriteStream stream;
    stream.WriteString(u"äb", 2);
    // The limit counts bytes of UTF-8: "ä" takes both, so "b" is dropped. The 2 bits in front hold
    // the length, from 0 to 2.
    EXPECT_EQ(stream.Offset(), 2 + 16);
    stream.WriteString(u"né", 20);
    Quarvel::ReadStream reader(stream.Bytes());
    // The reader needs the writer's limit, since the width of the length depends on it.
    EXPECT_EQ(reader.ReadString(2), u"ä");
    EXPECT_EQ(reader.ReadString(20), u"né");
}
