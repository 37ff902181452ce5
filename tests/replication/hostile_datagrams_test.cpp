// Datagrams that nobody would send: mutated ones of a real match, ids included, into both sides.
// FUZZ_DATAGRAMS says how many.
#include <cstdlib>

#include <gtest/gtest.h>

#include "engine/math/rotation.h"
#include "foundation/logging/error_handler.h"
#include "tests/replication/seen_component.h"
#include "tests/support/test_match.h"

using namespace Quarvel;

namespace {

using Datagram = std::vector<std::uint8_t>;

// Swallows the errors that damaged datagrams cause, which would otherwise flood the output. It is
// installed for the whole process, so the test has to take it out again at its end.
struct Quiet : IErrorController {
    void ProcessError(std::string_view, const IError&) override {}
    void ProcessError(std::string_view, const std::exception&) override {}
};

Datagram Mutate(Datagram datagram, const std::vector<Datagram>& others, Engine::Random::Generator& random) {
    auto anyByte = [&] { return static_cast<std::uint8_t>(random.Next(256)); };
    auto anyPlace = [&] { return random.Next(static_cast<int>(datagram.size())); };
    // Makes one to five changes. It stops early once the datagram is empty, because there is no
    // place left to draw.
    for (int changes = random.Next(5); changes >= 0 && !datagram.empty(); changes--) {
        switch (random.Next(5)) {
        case 0:
            datagram[anyPlace()] ^= 1 << random.Next(8);
            break;
        case 1:
            datagram[anyPlace()] = anyByte();
            break;
        case 2:
            // The new size is below the old one, so this only shortens, possibly to nothing.
            datagram.resize(anyPlace());
            break;
        case 3: // another one's end
        {
            const Datagram& other = others[random.Next(static_cast<int>(others.size()))];
            std::size_t from = anyPlace();
            if (from < other.size()) {
                // The foreign end starts at the same offset it had in its own datagram, so its
                // fields mostly stay where a reader expects them. If the other one is too short
                // for that, nothing changes.
                datagram.resize(from);
                datagram.insert(datagram.end(), other.begin() + from, other.end());
            }
            break;
        }
        case 4:
            for (int i = random.Next(40); i > 0; i--)
                datagram.push_back(anyByte());
            break;
        }
    }
    return datagram;
}

/// Ids and times are three whole bytes with the widths that a match ships with.
void SetNumber(Datagram& datagram, std::size_t place, int number) {
    // The lowest byte comes first: 1000 becomes 232, 3, 0. The datagram must reach at least three
    // bytes beyond `place`.
    for (std::size_t i = 0; i < 3; i++)
        datagram[place + i] = number >> 8 * i & 255;
}

TEST(HostileDatagrams, DoNoHarm) {
    ErrorHandler::Init(std::make_shared<Quiet>());
    const char* option = std::getenv("FUZZ_DATAGRAMS");
    // Without the variable the run has 20000 datagrams and a fixed seed, so it is the same each
    // time; with it the seed is random too.
    const int count = option ? std::atoi(option) : 20000;

    TestMatch match;
    TestMatch::Client& client = match.AddClient(0);
    Seen<IHpOutputComponent> hp;
    Seen<IRagdollOutputComponent> ragdoll;
    Seen<ITutorialOutputComponent> tutorial;
    auto simulate = [&](int value) {
        // Covers different kinds of fields, among them plain values, a map slot, an event and
        // lists of ids, so that the collected datagrams hold some of each.
        for (int entity = 1; entity <= 3; entity++) {
            match.Output<IHpOutputComponent>(entity).Set<"Hp">(value % 2000);
            match.Output<ITransformOutputComponent>(entity).Set<"Position">({value % 100, 0, 1});
            match.Output<IRagdollOutputComponent>(entity).Get<"Bones">().SetValue(
                value % 31, Engine::Math::FromEuler({0, static_cast<float>(value), 0}));
            match.Output<IWeaponFireOutputComponent>(entity).Set<"Shot">({{1, 2, 3}, true});
            match.Output<ICurrentTargetsOutputComponent>(entity).Set<"TargetNetworkIds">(
                std::vector{value % 100, 2});
            match.Output<ITutorialOutputComponent>(entity).Set<"Bots">(std::vector{1, value % 100});
        }
    };
    std::vector<Datagram> toClient, toServer, snapshots;
    match.Step([&] { simulate(1); });
    snapshots.push_back(match.Server->Connect(0));
    match.Connect(client);
    client.Output().Bind(1, &hp);
    client.Output().Bind(2, &ragdoll);
    client.Output().Bind(3, &tutorial);
    // A real match of 50 steps supplies the material for both directions; the inputs make sure
    // that the client's datagrams carry something.
    for (int step = 0; step < 50; step++) {
        client.Handler->Input().SetValue<IChangeAbilityInputComponent>(step);
        client.Handler->Input().SetValue<ISetGodModeInputComponent>(true, step);
        match.Step([&] { simulate(step); });
        toClient.insert(toClient.end(), match.Sent.begin(), match.Sent.end());
        toServer.push_back(match.LastInput);
    }

    Engine::Random::Generator random(option ? static_cast<int>(std::random_device()()) : 1);
    auto damaged = [&](const std::vector<Datagram>& real, int idPlace = 0, int id = 0) {
        Datagram datagram = real[random.Next(static_cast<int>(real.size()))];
        // The fresh id and the current time go in before the mutation, so they too may be damaged.
        // An `idPlace` of 0 leaves the datagram's own numbers, as for snapshots.
        if (idPlace) { // or it would only be one that came before
            SetNumber(datagram, idPlace, id);
            SetNumber(datagram, 4, match.Server->Teleport().CurrentTime());
        }
        // The foreign ends come from datagrams for the client, even when the result goes to the
        // server.
        return Mutate(std::move(datagram), toClient, random);
    };
    for (int i = 0; i < count / 100; i++)
        client.Handler->Connect(damaged(snapshots));
    // The damaged snapshots may have left the client in any state, so the real one has to come
    // before the datagrams that follow.
    match.Connect(client);
    for (int i = 0; i < count; i++) {
        // Odd turns go to the client and even ones to the server. `i` keeps growing, so no id is
        // used twice for the same side. The id sits at byte 7 in one direction and at byte 1 in
        // the other, while the time is at byte 4 in both.
        if (i % 2)
            client.Handler->Receive(damaged(toClient, 7, 1000 + i));
        else
            match.Server->Receive(0, damaged(toServer, 1, 3000 + i));
        // Now and then a real step runs in between, so time goes on and valid datagrams mix with
        // the damaged ones.
        if (i % 1000 == 0) match.Step([&] { simulate(i); });
    }

    // Some seconds later both sides understand each other again, without a new connection.
    match.Steps(200);
    // This value and the turn below are set only after the noise, so they can arrive only if both
    // directions work again.
    match.Step([&] { match.Output<IHpOutputComponent>(1).Set<"Hp">(77); });
    client.Handler->Input().SetValue<IRotateInputComponent>(RotateData{90});
    match.Steps(10);
    EXPECT_EQ(StateOf<"Hp">(hp).Value, 77);
    auto turns = match.Server->Input().GetList<IRotateInputComponent>();
    ASSERT_EQ(turns.size(), 1u);
    // The angle is rounded on the way, hence the tolerance.
    EXPECT_NEAR(turns[0].Rotate.Angle, 90, 1);
    ErrorHandler::Init(nullptr);
}

} // namespace
