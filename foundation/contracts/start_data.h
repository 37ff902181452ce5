// Everything that describes a match before it begins. The server's simulation and every client's presentation
// build their entities from equal copies of this record.
#pragma once

#include "foundation/contracts/match_types.h"
#include "foundation/contracts/perk_modifier_type.h"

namespace Quarvel {

struct StartPerkData {
    PerkModifierType Modifier = PerkModifierType::None;
    float Value = 0;
    FIELDS(StartPerkData, Modifier, Value);
};

struct Perk {
    int Id = 0;
    int Level = 0;
    FIELDS(Perk, Id, Level);
};

struct StartAbilityData {
    int Id = 0;
    std::vector<StartPerkData> PerkData; // effects on this ability
    FIELDS(StartAbilityData, Id, PerkData);
};

struct StartHeroData {
    int Id = 0;
    int Level = 0; // below 1: the hero is not created
    int SkinId = 0;
    int VictoryPoseId = 0;
    int WeaponSkinId = 0;
    std::vector<Perk> PerkLevels;
    std::vector<StartAbilityData> Abilities;
    std::vector<StartPerkData> PerkData; // effects on the hero
    FIELDS(StartHeroData, Id, Level, SkinId, VictoryPoseId, WeaponSkinId, PerkLevels, Abilities, PerkData);
};

struct StartPlayerData {
    int PlayerMatchId = 0;
    std::string PlayerId; // of the account
    std::string SquadId;
    Quarvel::Team Team = Quarvel::Team::Unknown;
    bool IsBot = false;
    std::string Name;
    int AvatarId = 0;
    int BackgroundId = 0;
    int LeagueId = 0;
    int Rating = 0;
    int Level = 0;
    float DamageMultiplier = 0;
    int FirstPeekHeroId = 0;
    std::vector<StartHeroData> Heroes;
    FIELDS(StartPlayerData, PlayerMatchId, PlayerId, SquadId, Team, IsBot, Name, AvatarId, BackgroundId,
           LeagueId, Rating, Level, DamageMultiplier, FirstPeekHeroId, Heroes);
};

struct StartGemData {
    int Id = 0; // config id of the gem's mechanic object
    int GemsCount = 0;
    FIELDS(StartGemData, Id, GemsCount);
};

struct StartModifierData {
    MatchModifierType Type = MatchModifierType::None;
    int MechanicsObjectId = 0; // config id of the object that the modifier places in the level, 0 for none
    FIELDS(StartModifierData, Type, MechanicsObjectId);
};

struct StartData {
    std::string MatchId;
    std::vector<StartPlayerData> Players; // humans and bots of both teams
    int LevelPresetId = 0;
    int LevelId = 0;
    bool IsLocal = false; // the match runs in this process
    std::optional<int> TutorialId;
    Quarvel::GameModeType GameModeType = Quarvel::GameModeType::None;
    StartGemData GemData;
    StartModifierData ModifierData;

    MatchModifierType& ModifierType() { return ModifierData.Type; }
    MatchModifierType ModifierType() const { return ModifierData.Type; }
    bool EnableTutorial() const { return TutorialId.has_value(); }

    /// The id inside the match of the player with this account id, or 0.
    int FindPlayerMatchId(std::string_view playerId) const;
    /// Makes this a tutorial match, in which the human always plays in Team2.
    void SetTutorial(int id);
    std::string ToString() const;

    FIELDS(StartData, MatchId, Players, LevelPresetId, LevelId, FIELD_AS(ModifierData.Type, "ModifierType"),
           IsLocal, TutorialId, FIELD_COMPUTED(EnableTutorial), GameModeType, GemData, ModifierData);
};

} // namespace Quarvel
