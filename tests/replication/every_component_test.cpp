// All components at once: whatever the simulation sets, every client shows it in the end, over a poor network
// and within one process.
#include <fstream>

#include <gtest/gtest.h>

#include "foundation/contracts/component_table.h"
#include "foundation/contracts/result_data.h"
#include "replication/components/value_codec.h"
#include "tests/replication/seen_component.h"
#include "tests/support/test_match.h"

using namespace Quarvel;

namespace {

using Engine::Random::Generator;
using Texts = std::vector<std::string>;

// The size given to each map field, in the output as well as in the views; random slots are drawn
// below it.
constexpr int Slots = 31;

/// What the test does with one declared field.
struct AnyField {
    // Watched owns the fields through pointers to this base, so deleting them needs a virtual
    // destructor.
    virtual ~AnyField() = default;
    virtual void CountSlots(ISyncField& field) const = 0;
    /// Sets something new, and notes in `set` what should arrive.
    virtual void Change(ISyncField& output, ISyncField& set, Generator& random) const = 0;
    /// Adds a text for each value, or for the events of each slot.
    virtual void Describe(ISyncField& seen, bool events, int forPlayer, Texts& texts) const = 0;
};

// Brings back the type that AnyField hides. The casts below are unchecked: T and IsMap must fit
// the field that is passed in, which holds because Row::Of takes the maker of this object and the
// maker of the seen field from the same F.
template<class T>
struct FieldOf final : AnyField {
    FieldOf(const ValueCodec<T>& codec, bool isMap) : Codec(codec), IsMap(isMap) {}

    void CountSlots(ISyncField& field) const override {
        if (IsMap) static_cast<ISyncMapData<T>&>(field).SetCount(Slots);
    }
    void Change(ISyncField& output, ISyncField& set, Generator& random) const override {
        // A plain field is treated as a map with the single slot 0, here and in States.
        int slot = IsMap ? random.Next(Slots) : 0;
        T value = RandomValue(random);
        if (IsMap)
            static_cast<ISyncMapData<T>&>(output).SetValue(slot, value);
        else
            static_cast<ISyncValue<T>&>(output).Set(value);
        SeenPlain<T>& state = States(set)[slot];
        // Codecs without Equal belong to events, where each one counts even if it repeats the
        // last. Other fields are noted only when the value changes, because setting an equal one
        // shows nothing new to a client.
        if (!Codec.Equal || !Codec.Equal(value, state.Value)) state.Set(value);
    }
    void Describe(ISyncField& seen, bool events, int forPlayer, Texts& texts) const override {
        // Each field answers only one of the two questions: those with Equal describe values,
        // those without describe events.
        if (events != !Codec.Equal) return;
        for (SeenPlain<T>& state : States(seen)) {
            texts.push_back(events ? "" : ToText(state.Value));
            // For events the whole history is joined, so a lost, doubled or swapped one makes the
            // texts differ. For values only the last one counts, since a client may skip those in
            // between.
            for (std::size_t i = 0; events && i < state.All.size(); i++)
                if (Concerns(state.All[i], forPlayer)) texts.back() += ToText(state.All[i]) + ", ";
        }
    }

    std::span<SeenPlain<T>> States(ISyncField& seen) const {
        if (IsMap) return static_cast<SeenMap<T>&>(seen).Slots;
        return {&static_cast<SeenPlain<T>&>(seen), 1};
    }
    static bool Concerns(const T& value, [[maybe_unused]] int player) {
        // Match logs are the one kind of event filtered by player here; what was set and what was
        // seen go through the same filter before they are compared.
        if constexpr (std::is_same_v<T, MatchResultLog>) return value.Check(player);
        return true;
    }
    /// Any value that can travel. Rotations differ by 15 degrees at least.
    T RandomValue(Generator& random) const {
        // Draws one of 24 headings from 0 to 345 degrees, far enough apart that rounding on the
        // way can't turn one into another.
        if constexpr (std::is_same_v<T, glm::quat>)
            return Engine::Math::FromEuler({0, random.Next(24) * 15.0f, 0});
        // Not all noise is a valid value, so it draws until the codec accepts one. Values made by
        // reading are also within the ranges that can be written.
        for (;;) {
            std::array<std::uint8_t, 400> bytes;
            for (std::uint8_t& byte : bytes)
                byte = static_cast<std::uint8_t>(random.Next(256));
            try {
                ReadStream stream(bytes);
                return Codec.Read(stream);
            } catch (const std::out_of_range&) {
            }
        }
    }
    /// Equal texts stand for values that can't be told apart after travelling.
    std::string ToText(const T& value) const {
        // Rounding to steps of 15 degrees hides what travelling changed: 44.9 and 45 both give 3.
        if constexpr (std::is_same_v<T, glm::quat>)
            return std::to_string(std::lround(Engine::Math::ToEuler(value).y / 15) % 24);
        // The encoded bytes serve as the text, so a float and its rounded twin compare as equal.
        WriteStream stream;
        Codec.Write(stream, value);
        return {stream.Bytes().begin(), stream.Bytes().end()};
    }

    const ValueCodec<T>& Codec;
    bool IsMap;
};

// The caller owns the result; Watched puts it into a unique_ptr at once.
template<class F, bool IsMap>
AnyField* MakeField() {
    return new FieldOf<typename F::Value>(CodecOf<F>, IsMap);
}

// What the component table yields for one declared field: how to make its tester, how to make the
// field that records what was seen, and the hash of its name.
struct Row {
    AnyField* (*Make)();
    SeenRow Seen;
    std::uint64_t Name;

    template<class F>
    static constexpr Row Of() {
        return {&MakeField<typename F::Nature, F::IsMap>, SeenRow::Of<F>(), F::Key.Hash};
    }
};

/// One component of one entity, with what was set of it and what six clients have seen.
struct Watched {
    Watched(int type, int entity) : Type(type), Entity(entity) {
        for (auto& view : Views)
            view = MakeOutputComponent(type);
        // Fields, the fields of each view and those of the real output are all matched by index,
        // so they must follow the order of the table.
        for (const Row& row : FieldRows<Row>(type)) {
            AnyField& field = *Fields.emplace_back(row.Make());
            for (auto& view : Views)
                field.CountSlots(*view->Fields.emplace_back(row.Seen.Make()));
        }
    }

    // Has to run before the first Change, which uses Output. Map fields get their size here, as
    // those of the views did in the constructor.
    void Prepare(ILogicOutput& output) {
        Output = &output.GetSync(Entity).GetOutput(Type);
        for (std::size_t i = 0; i < Fields.size(); i++)
            Fields[i]->CountSlots(*Output->Fields[i]);
    }
    // Views[0] records what was set, so client 0 has Views[1] and client 5 has Views[6].
    void Bind(IPresentationOutput& output, int client) { output.Bind(Entity, Views[client + 1].get()); }
    void Change(Generator& random) {
        // Some components may have no fields, and there is no index to draw from zero of them.
        if (Fields.empty()) return;
        int i = random.Next(static_cast<int>(Fields.size()));
        Fields[i]->Change(*Output->Fields[i], *Views[0]->Fields[i], random);
    }
    // `client` -1 stands for what was set.
    Texts Values(int client) { return Describe(client, false, 0); }
    Texts Events(int client, int forPlayer) { return Describe(client, true, forPlayer); }
    Texts Describe(int client, bool events, int forPlayer) {
        Texts texts;
        for (std::size_t i = 0; i < Fields.size(); i++)
            Fields[i]->Describe(*Views[client + 1]->Fields[i], events, forPlayer, texts);
        return texts;
    }

    int Type, Entity;
    std::vector<std::unique_ptr<AnyField>> Fields;
    ISyncOutputComponent* Output = nullptr;
    std::array<std::unique_ptr<ISyncOutputComponent>, 7> Views;
};

/// Four of each component, five on an entity.
std::vector<std::unique_ptr<Watched>> WatchAll() {
    // The entity follows from the number of components made so far: the first five go to entity 1,
    // the next five to entity 2.
    std::vector<std::unique_ptr<Watched>> all;
    for (int copy = 0; copy < 4; copy++)
        for (int type = FirstOutputType; IsOutputType(type); type++)
            all.push_back(std::make_unique<Watched>(type, 1 + static_cast<int>(all.size()) / 5));
    return all;
}

TEST(EveryComponent, ArrivesAtEveryClientOverAPoorNetwork) {
    TestMatch match({.Lost = 0.1f, .Doubled = 0.05f, .MinDelay = 1, .MaxDelay = 5});
    Engine::Random::Generator random(3);
    auto components = WatchAll();
    for (int player = 0; player < 6; player++)
        match.AddClient(player);
    // Sizes and views are in place before anyone connects, so no value arrives without a view to
    // record it.
    for (auto& component : components) {
        component->Prepare(match.Server->Output());
        for (auto& client : match.Clients)
            component->Bind(client->Output(), client->PlayerId);
    }
    auto simulate = [&] {
        for (int i = 0; i < 20; i++)
            components[random.Next(static_cast<int>(components.size()))]->Change(random);
    };
    for (auto& client : match.Clients)
        match.Connect(*client);
    TestMatch::Client& returning = *match.Clients[5];
    for (int step = 0; step < 1500; step++) {
        // The client is away for 100 steps while the simulation goes on changing things.
        if (step == 600) match.Cut(returning);
        if (step == 700) match.Connect(returning); // the server still thinks that it is there
        match.Step(simulate);
        if (step == 750) { // a second later
            // Coming back must not leave it showing the past: it has to play less than 300 ms
            // behind the server.
            EXPECT_GT(returning.PlayedTime, match.Server->Teleport().CurrentTime() - 300);
        }
    }
    // Nothing is changed any more, which leaves time for delayed datagrams and for whatever has to
    // be sent again.
    match.Steps(100);

    for (auto& component : components)
        for (int player = 0; player < 6; player++) {
            ASSERT_EQ(component->Values(player), component->Values(-1))
                << "type " << component->Type << " " << player;
            // Its values must be right again, but the events it missed while away aren't in the
            // snapshot it returned with, so its history can't be complete.
            if (player == returning.PlayerId) continue;
            ASSERT_EQ(component->Events(player, match.PlayerEntity(player)),
                      component->Events(-1, match.PlayerEntity(player)))
                << "type " << component->Type << " " << player;
        }
    EXPECT_TRUE(match.Dropped.empty());
}

// Both ends follow from the same declarations, so only stored bytes notice when two fields change places or
// one its form. Whoever changes the wire on purpose stores what this test prints, and knows that older peers
// are lost.
TEST(EveryComponent, TravelsAsItAlwaysHas) {
    TestMatch match;
    match.AddClient(0);
    auto setAll = [&] {
        for (int type = FirstOutputType; IsOutputType(type); type++) {
            Watched component(type, type);
            component.Prepare(match.Server->Output());
            for (std::size_t i = 0; const Row& row : FieldRows<Row>(type)) {
                // Seeding by the field's name ties each value to its field and not to its place.
                // Two fields that change places therefore change the bytes, while a new field
                // leaves the values of the others as they were.
                Generator byName(static_cast<int>(row.Name % 100000));
                component.Fields[i]->Change(*component.Output->Fields[i], *component.Views[0]->Fields[i],
                                            byName);
                i++;
            }
        }
    };
    match.Step(setAll);
    std::vector<std::vector<std::uint8_t>> packets{match.Server->Connect(0)};
    // The generators start from the same seeds again, so this step sets the same values as the one
    // before.
    match.Step(setAll); // events aren't in a snapshot
    packets.insert(packets.end(), match.Sent.begin(), match.Sent.end());

    std::string written;
    for (const auto& packet : packets) {
        // Fifty bytes to a line and an empty line after each packet; the stored file must match
        // this layout to the character.
        for (std::size_t i = 0; i < packet.size(); i++)
            written += fmt::format("{0:02x}{1}", packet[i], i % 50 == 49 ? "\n" : "");
        written += "\n\n";
    }
    // The path is relative, so the test must run from the directory that holds `tests`. If the
    // file can't be opened, the text read is empty and the comparison fails.
    std::ifstream file("tests/replication/stored_packets.txt");
    EXPECT_TRUE(written == std::string(std::istreambuf_iterator<char>(file), {})) << "it is now:\n"
                                                                                  << written;
}

TEST(EveryComponent, ArrivesWithinOneProcess) {
    SharedMatchSettings settings;
    Engine::FrameClock clock;
    SyncFactory factory(settings, clock);
    auto logic = factory.CreateLogic(true, {});
    auto views = factory.CreatePresentation(0, true, 0.02f, {});
    Engine::Random::Generator random(4);
    auto components = WatchAll();
    for (auto& component : components) {
        component->Prepare(logic->Output());
        // Only client 0 exists here; the views of the other five stay unbound and aren't compared.
        component->Bind(views->Output(), 0);
    }
    views->Connect(logic->Connect(0));
    for (int step = 0; step < 1500; step++) {
        clock.Advance(0.02);
        logic->Process().StartCycle(0.02f);
        // The last 50 steps change nothing, so the views, which run some steps behind, can catch
        // up before the comparison.
        for (int i = 0; step < 1450 && i < 20; i++)
            components[random.Next(static_cast<int>(components.size()))]->Change(random);
        logic->Process().EndCycle();
        views->Update();
    }
    for (auto& component : components) {
        ASSERT_EQ(component->Values(0), component->Values(-1)) << "type " << component->Type << " ";
        ASSERT_EQ(component->Events(0, 0), component->Events(-1, 0)) << "type " << component->Type << " ";
    }
}

} // namespace
