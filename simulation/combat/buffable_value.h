// A number that buffs raise or lower for a while. Buffs of different sources add up; their sum scales the
// base.
#pragma once

#include <span>

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

struct BuffEntity {
    float Value = 0;      ///< a share of the base: 0.2 adds a fifth
    float RemainTime = 0; ///< seconds
    Entity BuffSource;
};

class BuffableValue {
public:
    BuffableValue() = default;
    explicit BuffableValue(float baseValue) : _cachedValue(baseValue), _baseValue(baseValue) {}

    float Value() const { return _cachedValue; }
    void SetBaseValue(float baseValue);
    /// All buffs end when this player dies.
    void SetBuffedPlayer(Entity player) { _buffedPlayer = player; }

    /// A source that has a buff here already only renews its time.
    void AddBuff(float value, float remainTime, Entity buffSource);
    void RemoveBuff(Entity buffSource);
    void Tick(float deltaTime, std::span<const Entity> deadPlayers);
    void ResetBuff();

private:
    void RecalculateValue();

    FixedList<BuffEntity, 31> _data;
    float _cachedValue = 0;
    float _baseValue = 0;
    Entity _buffedPlayer;
};

/// A speed ahead and one backward, which share their buffs.
struct BuffableSpeedData {
    BuffableValue ForwardValue;
    BuffableValue BackwardValue;

    void AddBuff(float value, float remainTime, Entity buffSource);
    void RemoveBuff(Entity buffSource);
    void Tick(float deltaTime, std::span<const Entity> deadPlayers);
    void ResetBuff();
};

/// On a hero.
struct BuffableHeroSpeedData {
    BuffableSpeedData RunBuffableSpeedData;
    BuffableSpeedData AimBuffableSpeedData;
};

} // namespace Quarvel::Gameplay::Core::Logic
