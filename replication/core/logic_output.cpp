/*
 * Keeps what the simulation has set as entities, components and fields, and writes to each player
 * what he still needs. A component that changes sets its bit for all players in the entity's
 * masks; a write visits just the components with a set bit and asks their fields. Sending doesn't
 * clear a bit: it goes once a later write finds no field needed, as after a confirmation that came
 * in through Confirm.
 */
#include "replication/core/logic_output.h"

namespace Quarvel {

// The type stands before the first field that is needed; one 0 stands for each field that isn't.
bool LogicComponent::Write(DatagramWriter& writer, const Recipient& player) {
    auto first = std::ranges::find_if(_fields, [&](LogicField* field) { return field->IsNeeded(player); });
    if (first == _fields.end()) return false;
    writer.Write(Frame::Type, _output->Type);
    for (auto field = _fields.begin(); field != _fields.end(); ++field) {
        // With three fields of which only the second is needed, the type is followed by 0, the
        // field and 0, so each field keeps its place in the record.
        if (field == first || (field > first && (*field)->IsNeeded(player)))
            (*field)->Write(writer, player);
        else
            writer.Write(Frame::Check, 0);
        _entity.Output().Misfits.Check(writer, typeid(*_output), static_cast<int>(field - _fields.begin()));
    }
    return true;
}

void LogicComponent::AddPlayer(int playerId) {
    for (LogicField* field : _fields)
        field->AddPlayer(playerId);
}

void LogicComponent::MarkAsDirty() {
    _entity.MarkAsDirty(_index);
}

int LogicComponent::CurrentTime() const {
    return _entity.Output().CurrentTime;
}

std::span<const int> LogicComponent::PlayerIds() const {
    return _entity.Output().PlayerIds();
}

bool LogicComponent::IsNeeded(const Delivery& delivery) const {
    for (int playerId : PlayerIds())
        if (delivery.IsNeeded(playerId, _entity.Confirmed(playerId))) return true;
    return false;
}

ISyncOutputComponent& LogicEntity::GetOutput(int typeId) {
    std::int8_t& place = _places.at(typeId);
    if (place == 0) {
        // The index passed is the size before the insertion, the place below is the size after it:
        // the first component gets index 0 and place 1, and is found at place - 1.
        LogicComponent& component = *_components.emplace_back(
            std::make_unique<LogicComponent>(typeId, *this, static_cast<int>(_components.size())));
        place = static_cast<std::int8_t>(_components.size());
        for (int playerId : _output.PlayerIds())
            component.AddPlayer(playerId);
        component.MarkAsDirty();
    }
    return _components[place - 1]->Output();
}

void LogicEntity::MarkAsDirty(int component) {
    for (std::uint64_t& unsent : _unsent)
        unsent |= std::uint64_t(1) << component;
}

void LogicEntity::AddPlayer(int playerId) {
    _confirmed[playerId] = 0;
    _unsent[playerId] = (std::uint64_t(1) << _components.size()) - 1;
    for (auto& component : _components)
        component->AddPlayer(playerId);
}

bool LogicEntity::Write(DatagramWriter& writer, const FrameWidths& widths, Recipient player) {
    std::uint64_t& unsent = _unsent[player.PlayerId];
    if (unsent == 0) return false;
    player.Confirmed = _confirmed[player.PlayerId];
    writer.Write(Frame::Type, EntityHeader);
    writer.Write(widths.EntityId, _id);
    writer.Write(Frame::ClearCacheTimeBit, _clearCacheTimeBit);
    bool hasWritten = false;
    // Goes through the set bits from the lowest up: 0b1010 gives index 1, then 0b1000 gives 3. It
    // works on a copy, since bits of unsent are cleared on the way.
    for (std::uint64_t rest = unsent; rest != 0; rest &= rest - 1) {
        int index = std::countr_zero(rest);
        int offset = writer.Offset();
        if (!_components[index]->Write(writer, player)) {
            unsent &= ~(std::uint64_t(1) << index);
            continue;
        }
        hasWritten = true;
        if (_output.Profile) _output.Profile->Add(_id, _components[index]->Name(), writer.Offset() - offset);
    }
    if (hasWritten) _hasTeleported = false;
    return hasWritten;
}

void LogicEntity::Teleport() {
    // Two teleports between writes flip the bit once; a second flip would bring back the old value
    // and hide both.
    if (!_hasTeleported) _clearCacheTimeBit = !_clearCacheTimeBit;
    _hasTeleported = true;
}

LogicEntity& LogicOutput::Entity(int networkId) {
    LogicEntity*& entity = _byId[networkId];
    if (!entity) entity = _entities.emplace_back(std::make_unique<LogicEntity>(networkId, *this)).get();
    return *entity;
}

void LogicOutput::AddPlayer(int playerId) {
    // The id indexes arrays of MaxPlayers entries in each entity, so an 8 has to be refused before
    // it is stored.
    if (playerId < 0 || playerId >= MaxPlayers) throw std::out_of_range("no such player id");
    _playerIds.push_back(playerId);
    for (auto& entity : _entities)
        entity->AddPlayer(playerId);
}

std::optional<DebugPackageInfo> LogicOutput::TakeProfile() {
    if (!Profile || Profile->All.empty()) return std::nullopt;
    // Leaves an empty profile with the same ids, so profiling goes on and nothing is handed out
    // twice.
    return std::exchange(Profile, DebugPackageInfo{Profile->PlayerId, Profile->PackageId});
}

void LogicOutput::Confirm(int playerId, int packageId, int firstEntity, int lastEntity) {
    for (int i = firstEntity; i <= lastEntity; i++)
        _entities[i]->Confirm(playerId, packageId);
}

} // namespace Quarvel
