/*
 * Keeps a base number with a list of timed buffs and stores the buffed result, so that reading it
 * needs no sum. Whatever changes the base or the shares in the list must call RecalculateValue
 * afterwards. A speed passes each call to both of its directions, which keeps their lists alike.
 */
#include "simulation/combat/buffable_value.h"

namespace Quarvel::Gameplay::Core::Logic {

void BuffableValue::SetBaseValue(float baseValue) {
    _baseValue = baseValue;
    RecalculateValue();
}

void BuffableValue::AddBuff(float value, float remainTime, Entity buffSource) {
    for (BuffEntity& buff : _data) {
        if (buff.BuffSource != buffSource) continue;
        // Only the time is replaced: a source that gave 0.2 and now gives 0.3 stays at 0.2, so the
        // result needn't be worked out again.
        buff.RemainTime = remainTime;
        return;
    }
    _data.Add({value, remainTime, buffSource});
    RecalculateValue();
}

void BuffableValue::RemoveBuff(Entity buffSource) {
    _data.RemoveIf([&](const BuffEntity& buff) { return buff.BuffSource == buffSource; });
    RecalculateValue();
}

void BuffableValue::Tick(float deltaTime, std::span<const Entity> deadPlayers) {
    for (BuffEntity& buff : _data)
        buff.RemainTime -= deltaTime;
    _data.RemoveIf([](const BuffEntity& buff) { return buff.RemainTime <= 0; });
    if (std::find(deadPlayers.begin(), deadPlayers.end(), _buffedPlayer) != deadPlayers.end()) _data.clear();
    RecalculateValue();
}

void BuffableValue::ResetBuff() {
    _data.clear();
    RecalculateValue();
}

void BuffableValue::RecalculateValue() {
    float sum = 0;
    for (const BuffEntity& buff : _data)
        sum += buff.Value;
    // Shares are summed before they scale the base: 5 with buffs of 0.2 and 0.1 becomes 5 + 5 *
    // 0.3 = 6.5.
    _cachedValue = _baseValue + _baseValue * sum;
}

void BuffableSpeedData::AddBuff(float value, float remainTime, Entity buffSource) {
    ForwardValue.AddBuff(value, remainTime, buffSource);
    BackwardValue.AddBuff(value, remainTime, buffSource);
}

void BuffableSpeedData::RemoveBuff(Entity buffSource) {
    ForwardValue.RemoveBuff(buffSource);
    BackwardValue.RemoveBuff(buffSource);
}

void BuffableSpeedData::Tick(float deltaTime, std::span<const Entity> deadPlayers) {
    ForwardValue.Tick(deltaTime, deadPlayers);
    BackwardValue.Tick(deltaTime, deadPlayers);
}

void BuffableSpeedData::ResetBuff() {
    ForwardValue.ResetBuff();
    BackwardValue.ResetBuff();
}

} // namespace Quarvel::Gameplay::Core::Logic
