#include "foundation/settings/player_spawner.h"

namespace Quarvel {

std::vector<Perk> PlayerSpawner::HeroData::GetPerks() const {
    std::vector<Perk> perks;
    for (const PerkLevel& perk : PerkLevels)
        perks.push_back({perk.PerkId, perk.Level});
    return perks;
}

const PlayerSpawner::HeroData* PlayerSpawner::GetHeroData(int heroId) const {
    auto hero = std::find_if(Heroes.begin(), Heroes.end(), [&](auto& data) { return data.HeroId == heroId; });
    return hero == Heroes.end() ? nullptr : &*hero;
}

PickList PlayerSpawner::HeroData::GetSkinIdsDropdown() const {
    return EditorDropdownHelper::GetCosmeticsDropdown(CosmeticsItemType::HeroSkin, HeroId);
}

PickList PlayerSpawner::HeroData::GetVictoryPoseIdsDropdown() const {
    return EditorDropdownHelper::GetCosmeticsDropdown(CosmeticsItemType::HeroVictoryPose, HeroId);
}

PickList PlayerSpawner::HeroData::GetWeaponSkinIdsDropdown() const {
    return EditorDropdownHelper::GetCosmeticsDropdown(CosmeticsItemType::HeroWeaponSkin, HeroId);
}

PickList PlayerSpawner::GetHeroIdsDropdown() {
    return EditorDropdownHelper::GetEntityIdsDropdown(EntityType::Hero);
}

PickList PlayerSpawner::GetPerkIdsDropdown() {
    return EditorDropdownHelper::GetEntityIdsDropdown(EntityType::Perk);
}

PickList PlayerSpawner::GetAvatarIdsDropdown() {
    return EditorDropdownHelper::GetCosmeticsDropdown(CosmeticsItemType::ProfileAvatar);
}

PickList PlayerSpawner::GetBackgroundIdsDropdown() {
    return EditorDropdownHelper::GetCosmeticsDropdown(CosmeticsItemType::ProfileCardBackground);
}

} // namespace Quarvel
