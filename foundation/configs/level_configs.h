// How a level becomes entities: the level itself, the objects that stand in it, and those that a match adds.
#pragma once

#include "engine/core/flags.h"
#include "foundation/configs/shared_config.h"

namespace Quarvel {

/// A part of a scene object with an id of its own.
class SceneDependencyComponent : public Engine::SceneComponent, public ISharedEntityComponent {
public:
    int Id() const override { return _id; }
    Engine::Ref<Engine::SceneObject> VisualRoot;

private:
    int _id = 0;
    FIELDS(SceneDependencyComponent, VisualRoot, FIELD_AS(_id, "Id"));
};

/// Stands on every object of a level that the players must know of. Its id is authored, and is the entity's
/// network id too: number these from 2046 downward, since those of a match are drawn from 1 up.
class SceneObjectConfig : public Engine::SceneComponent, public ISharedEntityComponent {
public:
    enum class Type {
        Dynamic = 0,
        Breakable = 1,
        CapturePoint = 3,
        Grid = 4,
        TeamPoint = 5,
        GemGrabSpawner = 6,
        LogicObject = 7
    };
    friend ENUM_NAMES(Type, Dynamic, Breakable, CapturePoint, Grid, TeamPoint, GemGrabSpawner, LogicObject);
    enum class TutorialAvailableType { None, Show, Hide };
    friend ENUM_NAMES(TutorialAvailableType, None, Show, Hide);

    /// In which matches the object exists.
    struct Available {
        GameModeType _gameModeType = GameModeType::All;
        MatchModifierType MatchModifier = MatchModifierType::All;
        /// Counts when any other modifier is fine.
        MatchModifierType ExceptModifier = MatchModifierType::None;
        TutorialAvailableType TutorialType = TutorialAvailableType::None; ///< else it alone decides
        FIELDS(Available, FIELD_WAS(_gameModeType, "GameMode"), MatchModifier, ExceptModifier, TutorialType);

        bool Has(const StartData& data) const;
    };

    struct InitData {
        int NetworkId = 0;
        Engine::Ref<Engine::SceneObject> VisualRoot;
        SceneObjectConfig::Type Type = SceneObjectConfig::Type::Dynamic;
        std::vector<Engine::Ref<SceneDependencyComponent>> Dependencies;
        bool Available = true; ///< in this match
        std::string Postfix() const;
    };

    int Id() const override { return SceneId; }

    int SceneId = 0;
    Engine::Ref<Engine::SceneObject> VisualRoot;
    std::vector<Engine::Ref<SceneDependencyComponent>> _dependencies;
    Type SceneType = Type::Dynamic;
    Available available;
    FIELDS(SceneObjectConfig, SceneId, VisualRoot, _dependencies, SceneType, available);
};

/// The root of a level.
class SceneRootConfig : public BaseSharedConfig<LevelSharedEntityComponent> {
public:
    struct InitData {
        int NetworkId = 0;
        const Quarvel::StartData& StartData;
        std::string Postfix() const { return std::to_string(NetworkId); }
    };

    glm::vec3 WorldBounds{0};      ///< how far the world reaches from the origin
    float VelocityDampHeight = 50; ///< above it bodies are slowed down on their way up
    std::vector<Engine::Ref<SceneObjectConfig>> _levelDynamicObjects; ///< none: all that stand below it
    std::vector<Engine::Ref<SceneObjectConfig>> Objects() const;
    FIELDS(SceneRootConfig, WorldBounds, VelocityDampHeight, _levelDynamicObjects);
};

/// On the template of an object that a match may add to the level, such as a gem.
class MechanicObjectConfig : public Engine::SceneComponent, public ISharedEntityComponent {
public:
    struct InitData {
        int NetworkId = 0;
        std::optional<glm::vec3> Position; ///< else where its template puts it
        std::string Postfix() const { return std::to_string(NetworkId) + "_"; }
    };

    int Id() const override { return _id; }

private:
    int _id = 0;
    FIELDS(MechanicObjectConfig, _id);
};

} // namespace Quarvel
