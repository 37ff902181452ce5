/*
 * Pins down the byte layout of transport packets and how the parser puts a split snapshot together
 * again. The first byte of a packet tells its kind. A snapshot's first packet adds four bytes of
 * length, and later ones carry only their kind and the next piece. The parser keeps the snapshot
 * under way between calls to Parse and returns it with the last packet, so packets must be given
 * to one parser in order.
 */
#include <numeric>

#include <gtest/gtest.h>

#include "network/transport/transport_message_parser.h"

using namespace Quarvel;

namespace {

using Bytes = std::vector<std::uint8_t>;

Bytes Snapshot(std::size_t length) {
    Bytes bytes(length);
    // The values run from 0 to 255 and start again, so a lost or swapped piece changes the bytes
    // and not just their number.
    std::iota(bytes.begin(), bytes.end(), 0);
    return bytes;
}

Bytes Copy(PacketView view) {
    return {view.begin(), view.end()};
}

} // namespace

TEST(TransportMessageParser, SnapshotsTravelInFullPacketsAndAnUnfilledOne) {
    struct Case {
        std::size_t Length;
        std::vector<std::size_t> Packets;
    };
    // Up to 504 bytes travel whole behind the 5 header bytes. Beyond that the first packet carries
    // 499 bytes and each later one up to 503: 505 leaves 6 bytes, which makes a packet of 7. When
    // the pieces fit exactly, as in 499 + 503 = 1002, a lone kind byte follows to mark the end.
    for (const Case& expected : std::vector<Case>{{0, {5}},
                                                  {499, {504}},
                                                  {504, {509}},
                                                  {505, {504, 7}},
                                                  {1002, {504, 504, 1}},
                                                  {1500, {504, 504, 499}},
                                                  {1505, {504, 504, 504, 1}}}) {
        Bytes snapshot = Snapshot(expected.Length);
        auto packets = TransportMessageParser::PackRestore(snapshot);
        std::vector<std::size_t> lengths;
        for (const Bytes& packet : packets)
            lengths.push_back(packet.size());
        EXPECT_EQ(lengths, expected.Packets);

        TransportMessageParser parser;
        for (std::size_t i = 0; i < packets.size(); i++) {
            auto message = parser.Parse(packets[i]);
            // For 1002 bytes the second packet already completes the data, yet the message comes
            // only with the empty third one.
            ASSERT_EQ(message.has_value(), i + 1 == packets.size()) << expected.Length << " packet " << i;
            if (message) {
                EXPECT_EQ(Copy(message->Payload), snapshot);
            }
        }
    }
    // The length is written lowest byte first: 1000 is 0x03E8, so E8 comes before 03.
    EXPECT_EQ(Copy(PacketView(TransportMessageParser::PackRestore(Snapshot(1000))[0]).first(5)),
              (Bytes{1, 0xE8, 3, 0, 0}));
}

TEST(TransportMessageParser, WholePayloadsAndDatagramsComeBackAsTheyWere) {
    TransportMessageParser parser;
    Bytes packet = TransportMessageParser::Pack(TransportMessage::Connect, {});
    EXPECT_EQ(packet, Bytes{0});
    EXPECT_TRUE(parser.Parse(packet)->Payload.empty());

    packet = TransportMessageParser::Pack(TransportMessage::SendResult, Bytes{7, 8});
    EXPECT_EQ(packet, (Bytes{3, 7, 8}));
    EXPECT_EQ(Copy(parser.Parse(packet)->Payload), (Bytes{7, 8}));

    Bytes datagram{99, 1, 2};
    // PackData overwrites the first byte in place, so the caller has to leave room for it; 99 is
    // lost here. Unlike the payload of SendResult, that of a datagram still includes this byte and
    // points into the caller's buffer, so it is valid only as long as the buffer.
    TransportMessageParser::PackData(datagram);
    EXPECT_EQ(datagram, (Bytes{4, 1, 2}));
    auto message = parser.Parse(datagram);
    EXPECT_EQ(message->Kind, TransportMessage::Data);
    EXPECT_EQ(message->Payload.data(), datagram.data());
    EXPECT_EQ(message->Payload.size(), 3u);
}

TEST(TransportMessageParser, MalformedPacketsAreDroppedAndHarmNoSnapshot) {
    // 600 bytes split into 499 and 101, so the closing packet is 102 bytes long and the one of 103
    // below has one too many.
    Bytes snapshot = Snapshot(600);
    auto packets = TransportMessageParser::PackRestore(snapshot);
    TransportMessageParser parser;
    EXPECT_FALSE(parser.Parse(packets[1])) << "no snapshot is under way";
    parser.Parse(TransportMessageParser::PackRestore(Snapshot(700))[0]);
    parser.Parse(packets[0]); // starts over
    // These are, in order, an empty packet, two of unknown kinds, a cut-off length, and three
    // whose length doesn't fit what follows. None may disturb the snapshot under way, which the
    // real second packet then completes.
    for (const Bytes& packet : std::vector<Bytes>{{},
                                                  {200},
                                                  {5, 1},
                                                  {1, 1, 0, 0},
                                                  {1, 1, 0, 0, 0, 7, 7},          // longer than it says
                                                  {1, 0xFF, 0xFF, 0xFF, 0xFF, 7}, // -1
                                                  {1, 0, 0, 0, 0x7F, 7},
                                                  Bytes(103, 2)}) // one byte too many
        EXPECT_FALSE(parser.Parse(packet)) << testing::PrintToString(packet);
    auto message = parser.Parse(packets[1]);
    ASSERT_TRUE(message);
    EXPECT_EQ(Copy(message->Payload), snapshot);
    EXPECT_FALSE(parser.Parse(Bytes{2})) << "it has ended";
}
