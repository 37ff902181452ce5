// Everything that a player can ask of the match. Each input is declared here, once: the record that the
// simulation reads and, in `Wire`, how it travels, its fields in wire order.
#pragma once

#include "engine/core/type_list.h"
#include "foundation/contracts/match_types.h"
#include "foundation/contracts/replicated_records.h"
#include "foundation/contracts/system_types.h"

namespace Quarvel {

// Members are pointers to the record's fields. Make, Each and Equal all expand this one pack in
// its own order, so a field that is missing from the list is neither set, visited nor compared.
template<int Id, bool Trigger, auto... Members>
struct InputWire {
    static constexpr int TypeId = Id;
    static constexpr bool IsTrigger = Trigger;

    // The values pair up with Members one to one, and a different count doesn't compile. An input
    // without wire fields, such as the spawn input, takes no values and comes back as a fresh
    // record.
    template<class Input, class... Values>
    static Input Make(const Values&... values) {
        Input input;
        ((input.*Members = values), ...);
        return input;
    }
    // The comma fold runs from left to right, so the visitor meets the fields in wire order. It
    // gets them by reference: a writer can read them, and a reader can fill them in. Input may
    // also be a const type.
    template<class Input, class Visit>
    static void Each(Input& input, [[maybe_unused]] Visit visit) {
        (visit(input.*Members), ...);
    }
    // Compares only what travels, not NetworkPlayerId. With no members the fold yields true, so
    // two spawn inputs are equal whoever sent them.
    template<class Input>
    static bool Equal(const Input& a, const Input& b) {
        return ((a.*Members == b.*Members) && ...);
    }
};

/// The newest value counts and travels in every datagram.
template<int Id, auto... Members>
using ValueInput = InputWire<Id, false, Members...>;
/// Each one is an event, which reaches the simulation exactly once.
template<int Id, auto... Members>
using TriggerInput = InputWire<Id, true, Members...>;

struct ISyncInputComponent {
    // No Wire lists this field, so Make leaves it at 0 and it has to be set apart from the wire
    // fields.
    int NetworkPlayerId = 0; // the entity of the player who sent it
};

struct IMoveInputComponent : ISyncInputComponent {
    // The type is written with its namespace because the field takes the same name inside the
    // struct.
    Quarvel::MoveData MoveData;
    using Wire = ValueInput<2, &IMoveInputComponent::MoveData>;
};

// It has no fields: that it arrives is the whole message.
struct ISpawnInputComponent : ISyncInputComponent {
    using Wire = TriggerInput<3>;
};

struct IRotateInputComponent : ISyncInputComponent {
    RotateData Rotate;
    using Wire = ValueInput<4, &IRotateInputComponent::Rotate>;
};

struct IChangeHeroInputComponent : ISyncInputComponent {
    // Network ids count from 1, so the default 0 names no entity.
    int HeroNetworkId = 0;
    using Wire = TriggerInput<5, &IChangeHeroInputComponent::HeroNetworkId>;
};

struct IChangeAbilityInputComponent : ISyncInputComponent {
    int AbilityNetworkId = 0;
    using Wire = TriggerInput<6, &IChangeAbilityInputComponent::AbilityNetworkId>;
};

struct ITutorialInputComponent : ISyncInputComponent {
    bool IsTutorialFinished = false;
    using Wire = TriggerInput<7, &ITutorialInputComponent::IsTutorialFinished>;
};

struct ITutorialSlideInputComponent : ISyncInputComponent {
    int LogicStep = 0;
    using Wire = TriggerInput<8, &ITutorialSlideInputComponent::LogicStep>;
};

struct ITauntInputComponent : ISyncInputComponent {
    int TauntId = 0;
    using Wire = TriggerInput<9, &ITauntInputComponent::TauntId>;
};

struct ITestTriggerInputComponent : ISyncInputComponent {
    EcsSystemType TestEnum{};
    int TestInt = 0;
    using Wire =
        TriggerInput<10, &ITestTriggerInputComponent::TestEnum, &ITestTriggerInputComponent::TestInt>;
};

// Value travels before Type, the reverse of the declaration. The order in Wire decides the format
// and the order of Make's arguments.
struct IChangeSystemInputComponent : ISyncInputComponent {
    EcsSystemType Type{};
    bool Value = false;
    using Wire = TriggerInput<11, &IChangeSystemInputComponent::Value, &IChangeSystemInputComponent::Type>;
};

// As with a single system, Value goes first on the wire.
struct IChangeSystemGroupInputComponent : ISyncInputComponent {
    EcsSystemGroupType Type{};
    bool Value = false;
    using Wire =
        TriggerInput<12, &IChangeSystemGroupInputComponent::Value, &IChangeSystemGroupInputComponent::Type>;
};

struct ICheatEndGameInputComponent : ISyncInputComponent {
    Team WinTeam = Team::Unknown;
    using Wire = TriggerInput<13, &ICheatEndGameInputComponent::WinTeam>;
};

struct IKillPlayerInputComponent : ISyncInputComponent {
    int PlayerNetworkId = 0;
    using Wire = TriggerInput<14, &IKillPlayerInputComponent::PlayerNetworkId>;
};

// Make takes the flag first: (true, 7) sets god mode for entity 7. Swapped arguments still compile
// through implicit conversion, and (7, true) would set it for entity 1.
struct ISetGodModeInputComponent : ISyncInputComponent {
    int PlayerNetworkId = 0;
    bool Value = false;
    using Wire =
        TriggerInput<15, &ISetGodModeInputComponent::Value, &ISetGodModeInputComponent::PlayerNetworkId>;
};

struct IAddBattleTimeInputComponent : ISyncInputComponent {
    int SecondsValue = 0;
    using Wire = TriggerInput<16, &IAddBattleTimeInputComponent::SecondsValue>;
};

struct ISkipFrameInputComponent : ISyncInputComponent {
    int SecondsValue = 0;
    using Wire = TriggerInput<17, &ISkipFrameInputComponent::SecondsValue>;
};

/// All of them, by type id.
using InputComponents =
    Engine::TypeList<IMoveInputComponent, ISpawnInputComponent, IRotateInputComponent,
                     IChangeHeroInputComponent, IChangeAbilityInputComponent, ITutorialInputComponent,
                     ITutorialSlideInputComponent, ITauntInputComponent, ITestTriggerInputComponent,
                     IChangeSystemInputComponent, IChangeSystemGroupInputComponent,
                     ICheatEndGameInputComponent, IKillPlayerInputComponent, ISetGodModeInputComponent,
                     IAddBattleTimeInputComponent, ISkipFrameInputComponent>;

} // namespace Quarvel
