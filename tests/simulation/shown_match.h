// A small match with somebody who remembers all that the players would be told of it, and who can act for
// them.
#pragma once

#include "simulation/framework/ecs_helper.h"
#include "simulation/framework/match_entities.h"
#include "tests/replication/seen_component.h"
#include "tests/simulation/small_match.h"
#include "tests/simulation/yard_match.h"

namespace Quarvel::Gameplay::Core::Logic {

struct RecordingHandler : TestHandler {
    std::vector<int> Jumps;

    void Teleportation(int networkId) override { Jumps.push_back(networkId); }
};

struct ShownMatch : SmallMatch {
    RecordingHandler Handler;

    ShownMatch(std::initializer_list<Engine::Place> systems) : SmallMatch(systems) {
        AddSystemBuffers();
        EcsHelper::Enable(*this, Handler, true);
    }

    int Id(Entity entity) const { return Entities.Get<NetworkData>(entity).Id; }

    /// What was set of this field: the last Value, All of them, or the Slots of a map.
    template<class Component, FieldName Field>
    auto& Shown(int networkId) {
        auto& component = Handler.Recorded.GetSync(networkId).GetOutput<Component>();
        return StateOf<Field>(static_cast<Seen<Component>&>(component));
    }
    template<class Component, FieldName Field>
    auto& Shown(Entity entity) {
        return Shown<Component, Field>(Id(entity));
    }

    /// In the next step.
    template<class Input>
    void Send(Entity player, Input input) {
        input.NetworkPlayerId = Id(player);
        Handler.Input().GetList<Input>().push_back(input);
    }
    void Step(int count = 1) {
        NetworkDataUtils::CacheNetworkEntities(Entities,
                                               Entities.Each<With<NetworkData>, IncludeDisabled>().ToList());
        for (int i = 0; i < count; i++) {
            SmallMatch::Step();
            Handler.Input().Clear();
        }
    }

private:
    /// The start of the cycle makes them in a whole match.
    void AddSystemBuffers() {
        Entities.Create(Buffer<SyncEnabledStateOutput>());
        Entities.Create(Buffer<SyncTeleportationOutput>());
    }
};

} // namespace Quarvel::Gameplay::Core::Logic
