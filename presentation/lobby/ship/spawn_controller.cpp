/*
 * Keeps _spawned, a map from character id to the one pivot that counts as his place, in step with
 * what the pivots show. Dialog speakers, squad members and idle heroes compete for it: the first
 * two push idlers out, and SpawnRemainingHeroes then deals the leftover heroes to free places.
 * Places are vacated through Clear, which drops the map entry along with the content. A change of
 * squad ends in a new round for idlers, while SpawnSpeakers and ResetDialog leave that to the
 * caller.
 */
#include "presentation/lobby/ship/spawn_controller.h"

#include "engine/core/log.h"
#include "foundation/extensions/random_entities_extension.h"
#include "network/social/social_service.h"
#include "presentation/models/dialogs_model.h"
#include "presentation/models/heroes_model.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(ShipCharactersSpawnController);

void ShipCharactersSpawnController::OnIniting() {
    Disposables += Use<SocialService>().Squad().CurrentSquad().Subscribe(
        [this](const SquadUsers& squad) { SpawnSquad(squad); });
}

void ShipCharactersSpawnController::Dispose() {
    BaseElement::Dispose();
    _squadDisposables.Dispose();
}

void ShipCharactersSpawnController::Clear(BaseShipCharacterPivotComponent& pivot) {
    const int left = pivot.EntityId();
    // Erased by pivot and not by id, as the hero shown here may be registered at another place,
    // for instance as a speaker.
    std::erase_if(_spawned, [&](const auto& entry) { return entry.second.Get() == &pivot; });
    pivot.ResetContent();
    // Several of a squad may have chosen the same hero.
    auto squad = FriendsRoom().GetPivots<SquadMemberPivotComponent>();
    auto member = std::ranges::find(squad, left, &SquadMemberPivotComponent::EntityId);
    // If _spawned[7] was the first of two squad places that show hero 7, the second inherits the
    // entry. An entry that still exists is left alone.
    if (left != 0 && member != squad.end()) _spawned.try_emplace(left, *member);
}

void ShipCharactersSpawnController::RemoveCharactersFromRoom(const ShipRoomComponent& room) {
    for (auto* pivot : room.GetPivots<ShipHeroPivotComponent>())
        Clear(*pivot);
}

void ShipCharactersSpawnController::StopIdling(int id) {
    // contains() comes first, since operator[] would insert an empty entry.
    auto* pivot = _spawned.contains(id) ? dynamic_cast<ShipHeroPivotComponent*>(_spawned[id].Get()) : nullptr;
    if (pivot) Clear(*pivot);
}

void ShipCharactersSpawnController::FillPodium(ShipHeroPivotComponent& podium) {
    int chosen = 0, star = 0;
    for (const auto& user : Use<SocialService>().Squad().CurrentSquad().Peek())
        if (user->IsMy && user->HeroData.Peek()) chosen = user->HeroData.Peek()->HeroId;
    for (const HeroModel* hero : Use<HeroesModel>().AllHeroes()) {
        bool isBusy = _spawned.contains(hero->Id) &&
                      dynamic_cast<ShipHeroPivotComponent*>(_spawned[hero->Id].Get()) == nullptr;
        if (isBusy || hero->UnlockState.Peek() == HeroUnlockState::Locked) continue;
        // The first eligible hero is a fallback that the chosen one replaces: with 1, 2 and 3
        // eligible and 3 chosen, star goes from 1 to 3; with 3 busy it stays 1.
        if (star == 0 || hero->Id == chosen) star = hero->Id;
    }
    if (star == 0 || podium.EntityId() == star) return;
    Clear(podium);
    // The star may idle elsewhere; his old place is emptied before he is registered on the podium.
    StopIdling(star);
    podium.SetContent(star);
    _spawned[star] = &podium;
}

void ShipCharactersSpawnController::SpawnRemainingHeroes(std::optional<int> exceptRoom) {
    std::vector<ShipHeroPivotComponent*> free;
    for (const Ref<ShipRoomComponent>& room : _container->Rooms()) {
        const bool isTalkThere = std::ranges::any_of(room->GetPivots<ShipSpeakerPivotComponent>(),
                                                     &ShipSpeakerPivotComponent::EntityId);
        bool isTaken =
            isTalkThere || room->Id() == exceptRoom || (_isSquadExists && room->Id() == _friendsRoomId);
        if (isTaken || room->RoomState().Peek() != ShipRoomState::Unlocked) continue;
        std::ranges::copy(room->GetPivots<ShipHeroPivotComponent>(), std::back_inserter(free));
    }
    auto podium = std::ranges::find_if(free, &ShipHeroPivotComponent::IsPodium);
    // The podium is filled while occupied places are still in the list, since its present hero may
    // have to give way.
    if (podium != free.end()) FillPodium(**podium);
    std::erase_if(free, [](const auto* pivot) { return pivot->EntityId() != 0; });
    Random::Generator random;
    for (const HeroModel* hero : Use<HeroesModel>().AllHeroes()) {
        if (hero->UnlockState.Peek() == HeroUnlockState::Locked || _spawned.contains(hero->Id)) continue;
        // Heroes beyond the number of places stay without one, and the pick below gets a list that
        // isn't empty.
        if (free.empty()) return;
        ShipHeroPivotComponent* pivot =
            RandomEntitiesExtension::PickRandomWeighted(free, &ShipHeroPivotComponent::Weight, random);
        pivot->SetContent(hero->Id);
        _spawned[hero->Id] = pivot;
        std::erase(free, pivot);
    }
}

// ---- dialogs

bool ShipCharactersSpawnController::SpawnSpeakers(int dialogId, std::optional<int> roomId) {
    DialogModel dialog = Use<DialogsModel>().GetDialog(dialogId);
    const ShipRoomComponent* room = _container->GetRoom(roomId.value_or(dialog.Room));
    auto pivots =
        room ? room->GetPivots<ShipSpeakerPivotComponent>() : std::vector<ShipSpeakerPivotComponent*>();
    // Checked before anyone is moved, so that a failure leaves all places as they were.
    if (room == nullptr || dialog.Speakers.size() > pivots.size()) {
        Log::Error("The dialog {0} has {1} speakers, and its room has places for {2}", dialogId,
                   dialog.Speakers.size(), pivots.size());
        return false;
    }
    for (const Ref<ShipRoomComponent>& each : _container->Rooms()) {
        for (auto* pivot : each->GetPivots<ShipSpeakerPivotComponent>())
            Clear(*pivot);
    }
    RemoveCharactersFromRoom(*room);
    for (std::size_t i = 0; i < dialog.Speakers.size(); i++) {
        int speaker = dialog.Speakers[i];
        StopIdling(speaker);
        pivots[i]->SetContent(speaker);
        // Replaces the entry of a squad member with the same hero; Clear later hands it back to
        // his squad place.
        _spawned[speaker] = pivots[i];
    }
    return true;
}

void ShipCharactersSpawnController::ResetDialog(int dialogId) {
    DialogModel dialog = Use<DialogsModel>().GetDialog(dialogId);
    for (int speaker : dialog.Speakers)
        if (_spawned.contains(speaker)) Clear(*_spawned[speaker]);
}

// ---- the squad

void ShipCharactersSpawnController::SpawnSquad(const SquadUsers& squad) {
    // A squad of one counts as none: size 1 gives false and leaves the friends' room to idlers.
    _isSquadExists = squad.size() > 1;
    // The former members' subscriptions go first, so that no change of theirs can refill a place
    // cleared below.
    _squadDisposables.Dispose();
    // Not the room's own word: it may be injected after this.
    ShipRoomState state = Use<ShipModel>().GetRoom(_friendsRoomId).RoomState.Peek();
    bool isShown = _isSquadExists && state == ShipRoomState::Unlocked;
    if (isShown) RemoveCharactersFromRoom(FriendsRoom());

    auto pivots = FriendsRoom().GetPivots<SquadMemberPivotComponent>();
    for (auto* pivot : pivots)
        Clear(*pivot);
    for (std::size_t i = 0; isShown && i < std::min(pivots.size(), squad.size()); i++) {
        auto show = [this, pivot = Ref(pivots[i])](const std::optional<SquadHeroData>& hero) {
            if (hero) ShowMember(*pivot, *hero);
        };
        show(squad[i]->HeroData.Peek());
        _squadDisposables += squad[i]->HeroData.SubscribeToChanges([this, show](const auto& hero) {
            show(hero);
            SpawnRemainingHeroes(); // he may have stood on the podium, and who was chosen before is free
        });
    }
    SpawnRemainingHeroes();
}

void ShipCharactersSpawnController::ShowMember(SquadMemberPivotComponent& pivot, const SquadHeroData& hero) {
    Clear(pivot);
    // Must precede try_emplace, which would otherwise keep the idle place as his entry.
    StopIdling(hero.HeroId);
    pivot.SetContent(hero.HeroId, hero.SkinId, hero.WeaponSkinId);
    _spawned.try_emplace(hero.HeroId, &pivot); // a speaker stays one
}

} // namespace Quarvel
