// The match that is played when the program starts in a level's scene, without lobby and backend.
#pragma once

#include "foundation/settings/player_spawner.h"

namespace Quarvel {

struct LoadSceneSettings : Authored {
    bool TutorialIsAllowed = false; // in the tutorial's scene
    int CustomConfigId = 0;         // the level's preset in any other
    MatchModifierType ModifierType = MatchModifierType::None;
    PlayerSpawner MyPlayer;
    std::vector<PlayerSpawner> Allies, Enemies;
    int LevelId = 0;
    int HeroLevelsCount = 0; // this and the next stand in for the design data where there is none
    std::vector<int> Heroes;
    std::string NameTutorialScene = "TutorialArena";
    int TutorialConfigId = 40938683;

    bool IsTutorialScene() const;
    bool EnableTutorial() const { return TutorialIsAllowed && IsTutorialScene(); }
    int PresetId() const { return EnableTutorial() ? TutorialConfigId : CustomConfigId; }

    FIELDS(LoadSceneSettings, FIELD_AS(TutorialIsAllowed, "_enableTutorial"), CustomConfigId, ModifierType,
           MyPlayer, Allies, Enemies, LevelId, FIELD_AS(HeroLevelsCount, "_heroesLevelsCount"),
           FIELD_AS(Heroes, "_allServerHeroes"), NameTutorialScene, TutorialConfigId);
};

} // namespace Quarvel
