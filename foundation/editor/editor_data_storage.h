// What whoever authors content can pick from: the game-design entities, default assets and level objects by
// their names. A running game has no such storage, and every list is empty.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <typeinfo>
#include <vector>

#include "engine/core/ordered_map.h"
#include "foundation/contracts/entity_type.h"
#include "foundation/contracts/global_preset_type.h"

namespace Quarvel {

enum class DropdownType { ControlId = 17885930, WindowId = 6972938, StateElementId = 10711262 };
ENUM_NAMES(DropdownType, ControlId, WindowId, StateElementId);
enum class LevelDropdownType { SceneObject, TutorialStep };
enum class CosmeticsItemType {
    HeroSkin = 15985550,
    HeroVictoryPose = 13855482,
    HeroWeaponSkin = 17564640,
    ProfileAvatar = 15990292,
    ProfileCardBackground = 6810544
};
ENUM_NAMES(CosmeticsItemType, HeroSkin, HeroVictoryPose, HeroWeaponSkin, ProfileAvatar,
           ProfileCardBackground);

/// From names to ids.
using NameIds = Engine::OrderedMap<std::string, int>;

class IEditorDropdownStorage {
public:
    virtual ~IEditorDropdownStorage() = default;
    /// The id of the new entry.
    virtual int AddDropdown(DropdownType dropdownType, const std::string& newKey) = 0;
    virtual NameIds GetDropdown(DropdownType dropdownType) = 0;
};

class IEditorLevelStorage {
public:
    virtual ~IEditorLevelStorage() = default;
    /// The id of the new entry.
    virtual int AddLevelNameId(LevelDropdownType dropdownType, const std::string& newKey) = 0;
    virtual NameIds GetLevelNameIds(LevelDropdownType dropdownType) = 0;
    virtual NameIds GetLevelNameIds(GlobalPresetType dropdownType) = 0;
    virtual NameIds GetConfigNameIds(bool isCustom) = 0;
};

class IEditorDataStorage {
public:
    virtual ~IEditorDataStorage() = default;

    /// The game-design data if they are a T, else null.
    template<class T>
    T* GetStaticData() {
        return static_cast<T*>(GetStaticData(typeid(T)));
    }
    virtual NameIds GetEntities(EntityType type) = 0;
    virtual NameIds GetDefaultColors() = 0;
    virtual NameIds GetDefaultGradients() = 0;
    virtual NameIds GetDefaultTextures() = 0;
    virtual NameIds GetDefaultSprites() = 0;
    virtual NameIds GetDefaultPrefabs() = 0;
    virtual NameIds GetDefaultVideoClips() = 0;
    virtual NameIds GetDefaultLocales() = 0;
    /// `contextId` is the hero, or 0.
    virtual NameIds GetCosmeticsItems(CosmeticsItemType type, int contextId) = 0;
    virtual int GetAbilityId(int heroId, int slotId) = 0;
    virtual std::vector<std::string> GetLocales() = 0;
    virtual void AddLocale(const std::string& newKey, const std::string& newValue) = 0;
    virtual const std::map<int, std::string>& AllTechNames() = 0;
    virtual void SetPerk(int perkId, int heroId, int abilityId, int oldAbilityId) = 0;
    /// The new perk's id.
    virtual int CreatePerk(const std::string& perkName) = 0;
    virtual IEditorDropdownStorage& Dropdown() = 0;
    virtual IEditorLevelStorage& Levels() = 0;

protected:
    virtual void* GetStaticData(const std::type_info& type) = 0;
};

namespace EditorDataHelper {

void SetStorage(std::shared_ptr<IEditorDataStorage> storage);
/// Without an installed storage this logs an error, once, and installs an empty one.
IEditorDataStorage& Storage();

} // namespace EditorDataHelper

/// What a designer picks from: names with their ids, in order.
using PickList = std::vector<std::pair<std::string, int>>;

} // namespace Quarvel
