// The levels that can be played and the presets that shape a match on them.
#pragma once

#include "engine/scenes/assets.h"
#include "engine/scenes/scene.h"
#include "engine/tasks/task.h"
#include "foundation/contracts/global_preset_type.h"
#include "foundation/contracts/start_data.h"
#include "foundation/editor/editor_data_storage.h"

namespace Quarvel {

/// A level preset that has a say in the start record of a match, before any entity is made.
class ISharedLevelPreset {
public:
    virtual ~ISharedLevelPreset() = default;
    virtual void Initialize(StartData& data) = 0;
};

/// The presets of a kind of match: one for each type.
class GlobalPresetConfig : public Engine::Asset {
public:
    struct GlobalPreset {
        int Id = 0;
        GlobalPresetType Type = GlobalPresetType::AI;
        FIELDS(GlobalPreset, Id, Type);
    };

    const std::vector<GlobalPreset>& Presets() const { return _presets; }

private:
    int _id = 0;
    std::vector<GlobalPreset> _presets;
    FIELDS(GlobalPresetConfig, FIELD_AS(_id, "Id"), _presets);
};

class CoreConfigLogicStorage : public Engine::Asset {
public:
    struct LevelData {
        std::string LevelName; ///< the scene
        int PresetConfigId = 0;
        int Id = 0;
        FIELDS(LevelData, LevelName, PresetConfigId, Id);
    };
    struct Preset {
        Engine::Ref<Engine::Asset> PresetData;
        int Id = 0;
        GlobalPresetType Type = GlobalPresetType::AI;
        std::string Name;
        FIELDS(Preset, PresetData, Id, Type, Name);
    };
    struct Config {
        Engine::Ref<GlobalPresetConfig> Data;
        int Id = 0;
        std::string Name;
        FIELDS(Config, Data, Id, Name);
    };
    /// Names for the ids of what levels are made of, for those who author them.
    struct DropdownData {
        struct Data {
            int Id = 0;
            std::string Name;
            FIELDS(Data, Id, Name);
        };
        LevelDropdownType Type{};
        std::vector<Data> Names;
        FIELDS(DropdownData, Type, Names);
    };

    std::vector<LevelData> SceneConfigs;
    std::vector<Preset> Presets;
    std::vector<Config> Globals;       ///< by the levels' PresetConfigId
    std::vector<Config> GlobalCustoms; ///< by the level preset id of a match
    std::vector<DropdownData> TechNames;
    int MetaPerkPresetId = 0; ///< the preset whose perks the lobby shows

    /// The scene of a level; empty when there is no such level.
    std::string GetLevel(int levelId) const;
    /// Adds the scene to those that are loaded, in the next frame. Fails when there is no such scene.
    static Engine::Task<Engine::Scene*> LoadLevel(std::string sceneName);
    /// -1 when no level has the scene.
    int FindLevel(std::string_view sceneName) const;
    /// The ids of the presets that shape a match on the level. A preset id other than 0 replaces some and
    /// adds others.
    std::vector<int> GetConfig(int levelId, int presetId) const;
    /// Null when there is no such preset, or it is no T.
    template<class T>
    T* GetLevelPreset(int presetId) const {
        return Engine::As<T>(FindPreset(presetId));
    }

private:
    Engine::Asset* FindPreset(int presetId) const;

    Engine::Ref<GlobalPresetConfig> _default; ///< of levels without a config of their own
    FIELDS(CoreConfigLogicStorage, SceneConfigs, Presets, Globals, GlobalCustoms, _default, TechNames,
           MetaPerkPresetId);
};

/// The templates of all that a match is made of. Each carries a shared entity component.
class CoreConfigPresentationStorage : public Engine::Asset {
public:
    std::vector<Engine::Ref<Engine::SceneObject>> Configs;

    /// The template with this id; an empty one when there is none.
    Engine::SceneObject& GetConfig(int id) const;

private:
    void OnLoaded() override;

    /// Whose templates belong to the configs, too. One without an id is there for others to be made of.
    std::vector<std::string> _folders;
    mutable std::map<int, Engine::Ref<Engine::SceneObject>> _dict; ///< made when it is first needed
    mutable Engine::SceneObject _empty;
    FIELDS(CoreConfigPresentationStorage, Configs, _folders);
};

} // namespace Quarvel
