// What the cards of players show: of others what the backend has told, of the local player what his state
// says.
#pragma once

#include "engine/core/event.h"
#include "engine/reactive/property.h"
#include "network/match/matchmaking_logic.h"

namespace Quarvel {

namespace Meta {
class ClientMetaFacade;
class LogicObserverCreator;
} // namespace Meta

struct PlayerProfileData {
    std::string Name;
    int Level = 0;
    int Avatar = 0;
    int Rating = 0;
    int Background = 0;
    std::int64_t UpdateTime = 0; // when it was taken from an account's state, in Unix seconds

    std::string ToString() const;
    bool operator==(const PlayerProfileData&) const = default;

    // A stored one says its values twice.
    FIELDS(PlayerProfileData, FIELD_AS(Name, "_name"), FIELD_AS(Level, "_level"), FIELD_AS(Avatar, "_avatar"),
           FIELD_AS(Rating, "_rating"), FIELD_AS(Background, "_background"), UpdateTime, Background, Name,
           Rating, Level, Avatar);
};

enum class SquadSizeState { Single, HasSlot, Full };
ENUM_NAMES(SquadSizeState, Single, HasSlot, Full);

/// In a match, or in the lobby.
enum class RichStatusState { InAction, OnTheShip };
ENUM_NAMES(RichStatusState, InAction, OnTheShip);

struct PlayerInfoData {
    explicit PlayerInfoData(std::string id) : Id(std::move(id)) {}

    const std::string Id;
    Engine::Property<std::optional<PlayerProfileData>> Profile; // none until it is loaded
    Engine::Property<SquadSizeState> SquadSize;
    Engine::Property<int> LastOnlineTimestamp;
    Engine::Property<bool> Online;
    Engine::Property<RichStatusState> State;
    bool HasStatus = false; // the backend has said the last four
};

class LocalPlayerInfoData final : public PlayerInfoData {
public:
    LocalPlayerInfoData(const Meta::ClientMetaFacade& facade, const Meta::LogicObserverCreator& reactiveLogic,
                        const Engine::Observable<MatchmakingState>& matchmaking);
    void Dispose() { _disposableList.Dispose(); }

private:
    Engine::DisposableList _disposableList;
};

/// The hero that a member of a squad shows.
struct SquadHeroData {
    int HeroId = 0;
    int SkinId = 0;
    int WeaponSkinId = 0;
    bool operator==(const SquadHeroData&) const = default;
};

} // namespace Quarvel
