// An authored player of a local match: his heroes, how far they have come, and how he looks.
#pragma once

#include "foundation/contracts/start_data.h"
#include "foundation/settings/authored.h"

namespace Quarvel {

struct PlayerSpawner : Authored {
    struct PerkLevel {
        int PerkId = 0;
        int Level = 0;
        FIELDS(PerkLevel, PerkId, Level);
    };
    struct HeroData {
        int HeroId = 0;
        int Level = 0;
        int SkinId = 0;
        int VictoryPoseId = 0;
        int WeaponSkinId = 0;
        std::vector<PerkLevel> PerkLevels;

        std::vector<Perk> GetPerks() const;
        FIELDS(HeroData, HeroId, Level, SkinId, VictoryPoseId, WeaponSkinId, PerkLevels);
    };

    int FirstPeekHeroId = 0; // enters the match
    std::vector<HeroData> Heroes;
    int AvatarId = 0;
    int BackgroundId = 0;

    /// Then he gets every hero there is, at level 1.
    bool AllHeroes() const { return Heroes.empty(); }
    /// The first entry of that hero, or null.
    const HeroData* GetHeroData(int heroId) const;

    FIELDS(PlayerSpawner, FirstPeekHeroId, FIELD_AS(Heroes, "Heroes"), AvatarId, BackgroundId);
};

} // namespace Quarvel
