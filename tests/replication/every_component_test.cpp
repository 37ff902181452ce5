// All components at once: whatever the simulation sets, every client shows it in the end, over a poor network
// and within one process.
#include <gtest/gtest.h>

#include "foundation/contracts/result_data.h"
#include "tests/replication/seen_component.h"
#include "tests/replication/test_match.h"

using namespace Quarvel;

namespace {

struct WatchedComponent {
    virtual ~WatchedComponent() = default;
    virtual void Prepare(ILogicOutput& output) = 0;
    virtual void Bind(IPresentationOutput& output, int client) = 0;
    /// Sets one field to something new.
    virtual void Change(ILogicOutput& output, Engine::Random::Generator& random) = 0;
    /// A text for each value, and for each field's events. `client` -1 stands for what was set.
    virtual std::vector<std::string> Values(int client) = 0;
    virtual std::vector<std::string> Events(int client, int forPlayer) = 0;
};

template<class Component>
struct Watched final : WatchedComponent {
    explicit Watched(int entity) : Entity(entity) {}

    template<class Visit>
    void EachMap(Visit visit) {
        Set.Each([&]<class F>(auto&, F) {
            if constexpr (F::IsMap) visit(Field<F::Key>());
        });
    }
    void Prepare(ILogicOutput& output) override {
        auto& component = output.GetSync(Entity).GetOutput<Component>();
        EachMap([&](auto key) {
            component.Get(key).SetCount(31);
            static_cast<Component&>(Set).Get(key).SetCount(31);
            for (auto& view : Views)
                static_cast<Component&>(view).Get(key).SetCount(31);
        });
    }
    void Bind(IPresentationOutput& output, int client) override {
        output.Bind<Component>(Entity, &Views[client]);
    }

    template<class State, class Target>
    static void Change(State& state, Target& target, auto& random, auto set) {
        using F = typename State::Declared;
        typename F::Value value = RandomValue<F>(random);
        set(target, value);
        if constexpr (F::Kind != FieldKind::Trigger)
            if (Codec<typename F::Form>::Equal(value, state.Value)) return;
        state.Set(value);
    }
    void Change(ILogicOutput& output, Engine::Random::Generator& random) override {
        auto& component = output.GetSync(Entity).GetOutput<Component>();
        int fields = 0;
        Set.Each([&](auto&, auto) { fields++; });
        int chosen = fields > 0 ? random.Next(fields) : 0;
        Set.Each([&]<class F>(auto& state, F) {
            if (chosen-- != 0) return;
            Field<F::Key> key;
            if constexpr (F::IsMap) {
                int slot = random.Next(state.Count());
                Change(state.Slots[slot], component.Get(key), random,
                       [&](auto& map, const auto& value) { map.SetValue(slot, value); });
            } else {
                Change(state, component, random,
                       [&](Component& target, const auto& value) { target.Set(key, value); });
            }
        });
    }

    /// Calls `visit` with each field and each slot of a map.
    template<class Visit>
    void EachState(int client, Visit visit) {
        (client < 0 ? Set : Views[client]).Each([&]<class F>(auto& state, F) {
            if constexpr (F::IsMap)
                for (auto& slot : state.Slots)
                    visit(slot);
            else
                visit(state);
        });
    }
    std::vector<std::string> Values(int client) override {
        std::vector<std::string> texts;
        EachState(client, [&]<class State>(State& state) {
            if constexpr (State::Declared::Kind != FieldKind::Trigger)
                texts.push_back(ToText<typename State::Declared>(state.Value));
        });
        return texts;
    }
    std::vector<std::string> Events(int client, int forPlayer) override {
        std::vector<std::string> texts;
        EachState(client, [&]<class State>(State& state) {
            if constexpr (State::Declared::Kind == FieldKind::Trigger) {
                texts.emplace_back();
                for (const auto& value : state.All) {
                    if constexpr (State::Declared::IsPerPlayer)
                        if (!value.Check(forPlayer)) continue;
                    texts.back() += ToText<typename State::Declared>(value) + ", ";
                }
            }
        });
        return texts;
    }

    int Entity;
    Seen<Component> Set;
    std::array<Seen<Component>, 6> Views;
};

/// Four of each component, five on an entity.
std::vector<std::unique_ptr<WatchedComponent>> WatchAll() {
    std::vector<std::unique_ptr<WatchedComponent>> all;
    for (int copy = 0; copy < 4; copy++)
        [&]<class... Components>(Engine::TypeList<Components...>) {
            (all.push_back(std::make_unique<Watched<Components>>(1 + static_cast<int>(all.size()) / 5)), ...);
        }(OutputComponents());
    return all;
}

TEST(EveryComponent, ArrivesAtEveryClientOverAPoorNetwork) {
    TestMatch match({.Lost = 0.1f, .Doubled = 0.05f, .MinDelay = 1, .MaxDelay = 5});
    Engine::Random::Generator random(3);
    auto components = WatchAll();
    for (int player = 0; player < 6; player++)
        match.AddClient(player);
    for (auto& component : components) {
        component->Prepare(match.Server->Output());
        for (auto& client : match.Clients)
            component->Bind(client->Output(), client->PlayerId);
    }
    auto simulate = [&] {
        for (int i = 0; i < 20; i++)
            components[random.Next(static_cast<int>(components.size()))]->Change(match.Server->Output(),
                                                                                 random);
    };
    for (auto& client : match.Clients)
        match.Connect(*client);
    TestMatch::Client& returning = *match.Clients[5];
    for (int step = 0; step < 1500; step++) {
        if (step == 600) match.Cut(returning);
        if (step == 700) match.Connect(returning); // the server still thinks that it is there
        match.Step(simulate);
        if (step == 750) { // a second later
            EXPECT_GT(returning.PlayedTime, match.Server->Teleport().CurrentTime() - 300);
        }
    }
    match.Steps(100);

    for (auto& component : components)
        for (int player = 0; player < 6; player++) {
            ASSERT_EQ(component->Values(player), component->Values(-1))
                << typeid(*component).name() << player;
            if (player == returning.PlayerId) continue;
            ASSERT_EQ(component->Events(player, match.PlayerEntity(player)),
                      component->Events(-1, match.PlayerEntity(player)))
                << typeid(*component).name() << player;
        }
    EXPECT_TRUE(match.Dropped.empty());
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
        component->Bind(views->Output(), 0);
    }
    views->Connect(logic->Connect(0));
    for (int step = 0; step < 1500; step++) {
        clock.Advance(0.02);
        logic->Process().StartCycle(0.02f);
        for (int i = 0; step < 1450 && i < 20; i++)
            components[random.Next(static_cast<int>(components.size()))]->Change(logic->Output(), random);
        logic->Process().EndCycle();
        views->Update();
    }
    for (auto& component : components) {
        ASSERT_EQ(component->Values(0), component->Values(-1)) << typeid(*component).name();
        ASSERT_EQ(component->Events(0, 0), component->Events(-1, 0)) << typeid(*component).name();
    }
}

} // namespace
