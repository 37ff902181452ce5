// Who stands where on the ship. Each character has one place: a hero who is needed for a dialog or chosen in
// the squad leaves the one that he idled at.
#pragma once

#include "network/social/squad_users_logic.h"
#include "presentation/lobby/ship/ship_room.h"

namespace Quarvel {

class ShipCharactersSpawnController final : public BaseElement {
public:
    /// Into that room, or the dialog's own, which everybody else leaves. False, after an error line, when
    /// the room has too few places.
    bool SpawnSpeakers(int dialogId, std::optional<int> roomId = {});
    void ResetDialog(int dialogId);
    /// Every hero of the player who stands nowhere gets a free place in an open room.
    void SpawnRemainingHeroes(std::optional<int> exceptRoom = {});
    /// Throws when he stands nowhere.
    BaseShipCharacterPivotComponent& GetCharacterPivot(int id) const { return *_spawned.at(id); }

    void Dispose() override;

private:
    void OnIniting() override;
    void SpawnSquad(const SquadUsers& squad);
    void ShowMember(SquadMemberPivotComponent& pivot, const SquadHeroData& hero);
    void RemoveCharactersFromRoom(const ShipRoomComponent& room);
    /// Takes him off his place, if it is one for idle heroes.
    void StopIdling(int id);
    void Clear(BaseShipCharacterPivotComponent& pivot);
    /// With the player's hero, or while he is busy elsewhere, with the first who isn't.
    void FillPodium(ShipHeroPivotComponent& podium);
    ShipRoomComponent& FriendsRoom() const { return *Engine::Ref(_container->GetRoom(_friendsRoomId)); }

    Engine::Ref<SharedSceneContainer> _container;
    NamedId _friendsRoomId;
    FIELDS(ShipCharactersSpawnController, _container, _friendsRoomId);

    std::map<int, Engine::Ref<BaseShipCharacterPivotComponent>> _spawned;
    Engine::DisposableList _squadDisposables;
    bool _isSquadExists = false;
};

} // namespace Quarvel
