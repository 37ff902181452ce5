// The account document: all that a player is and has between matches.
#pragma once

#include "meta/state/account_state.h"
#include "meta/state/possessions_state.h"
#include "meta/state/progress_state.h"

namespace Quarvel::Meta {

struct StateData : StateRecord {
    StateSlice<Meta::CheatState> CheatState;
    StateSlice<Meta::CountersState> CountersState;
    StateSlice<Meta::CurrenciesState> CurrenciesState;
    StateSlice<Meta::FriendsState> FriendsState;
    StateSlice<Meta::HeroesState> HeroesState;
    StateSlice<Meta::MatchState> MatchState;
    StateSlice<Meta::PlayerState> PlayerState;
    StateSlice<Meta::QuestsState> QuestsState;
    StateSlice<Meta::RoadsState> RoadsState;
    StateSlice<Meta::ShipState> ShipState;
    StateSlice<Meta::ShopState> ShopState;
    StateSlice<Meta::SocialNetworksState> SocialNetworksState;
    StateSlice<Meta::TechnicalServerState> TechnicalServerState;
    Meta::TechnicalState TechnicalState;
    StateSlice<Meta::TutorialState> TutorialState;
    std::int64_t LastCommandId = 0; // not journalled
    ServerState Server;

    StateData();
    ~StateData();
    /// Throws if the text is no document.
    static std::unique_ptr<StateData> Parse(std::string_view document);
    std::string ToJson() const;

    /// Once, before anything is loaded.
    void Attach(ChangeStorage& journal);
    /// Takes the content of another document. Observers stay, and hear of the differences.
    void Load(StateData& read);
    /// Adds the slices that the document lacks.
    void TryMigrate();

    auto& LastMatchResult() { return Server.TechnicalServerState.LastMatchResult; }
    const auto& LastMatchResult() const { return Server.TechnicalServerState.LastMatchResult; }

    STATE_FIELDS(StateData, CheatState, CountersState, CurrenciesState, FriendsState, HeroesState, MatchState,
                 PlayerState, QuestsState, RoadsState, ShipState, ShopState, SocialNetworksState,
                 TechnicalServerState, FIELD_AS(TechnicalState.Id, "player_id"),
                 FIELD_AS(TechnicalState.PublicId, "public_id"),
                 FIELD_AS(TechnicalState.RandomSeeds, "random_seeds"),
                 FIELD_AS(TechnicalState.CountSession, "count_session"),
                 FIELD_AS(TechnicalState.CurrentLog, "current_log"),
                 FIELD_AS(TechnicalState.CurrentNetworkId, "current_network_id"),
                 FIELD_AS(TechnicalState.LastMigrationVersionApplied, "last_migration_version_applied"),
                 FIELD_AS(TechnicalState.ServerCommandId, "server_command_id"),
                 FIELD_AS(TechnicalState.SearchName, "search_name"), TutorialState, LastCommandId, Server);
};

/// The document of a player who has never played, named "Player" and four digits.
std::string CreateDefaultData(const std::string& playerId);

} // namespace Quarvel::Meta
