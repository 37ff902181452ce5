// Ready-made effects for the views: pools of impacts by what was hit, and effects that an entity loads as
// content.
#pragma once

#include "design_data/storage/content_id.h"
#include "foundation/configs/effect_settings.h"
#include "presentation/match/fx_output.h"

namespace Quarvel {

/// A view that plays impacts from a pool of its own, below its object. When all of a type are playing, a
/// trigger is dropped.
class BaseEffectPool : public MatchView {
public:
    void EffectTrigger(const PlayEffectTriggerData& trigger);
    void WorldEffectTrigger(const PlayWorldEffectTriggerData& trigger);

private:
    struct EffectDescription {
        EffectType Type = EffectType::None;
        Engine::Ref<ObjectFxOutputComponent> Prefab;
        FIELDS(EffectDescription, Type, Prefab);
    };

    void Create() override;
    ObjectFxOutputComponent* TryGetFx(EffectType type);
    ObjectFxOutputComponent* AddNewFx(EffectType type);

    int _poolSizePerType = 10;
    bool _fillPoolOnInit = true;
    std::vector<EffectDescription> _effectDescriptions;
    std::map<EffectType, std::vector<Engine::Ref<ObjectFxOutputComponent>>> _effects;

    FIELDS(BaseEffectPool, _poolSizePerType, _fillPoolOnInit, _effectDescriptions);
};

/// The level's pool. World effects stand below it.
class EffectsSystem final : public BaseEffectPool {
public:
    Engine::SceneObject& Root() const { return Object(); }
};

/// The effects of one template of the content. Empty, it does nothing.
class LoadedEffect {
public:
    LoadedEffect() = default;
    explicit LoadedEffect(Engine::SceneObject& object, std::vector<Engine::Ref<BattleFxOutputComponent>> fx)
        : _object(&object), _fx(std::move(fx)) {}

    explicit operator bool() const { return static_cast<bool>(_object); }
    Engine::SceneObject* Object() const { return _object.Get(); }
    const std::vector<Engine::Ref<BattleFxOutputComponent>>& Fx() const { return _fx; }

    void Play() const;
    void Stop(bool fullClear = false) const;
    void PlaceAt(const glm::vec3& position, const glm::quat& rotation = {1, 0, 0, 0}) const;
    void SetConcernsPlayer(bool concernsPlayer) const;

private:
    Engine::Ref<Engine::SceneObject> _object;
    std::vector<Engine::Ref<BattleFxOutputComponent>> _fx;
};

/// Loads each effect of an entity once, and gives them all back when it is dropped.
class LoadableEffectsAssistant {
public:
    /// Effects that aren't world objects are hung below the parent, if there is one.
    LoadableEffectsAssistant(MatchFacade& facade, int entityNetworkId, Engine::SceneObject* parent)
        : _facade(facade), _entityNetworkId(entityNetworkId), _parent(parent) {}
    LoadableEffectsAssistant(const LoadableEffectsAssistant&) = delete;

    /// Empty for the prefix NONE.
    const LoadedEffect& GetEffect(int id, ContentPrefixSettings prefix);
    void Dispose();

private:
    MatchFacade& _facade;
    int _entityNetworkId;
    Engine::Ref<Engine::SceneObject> _parent;
    std::map<ContentId, LoadedEffect> _loadedEffects;
};

/// Beside a particle system: emits a few of its particles when told to, but not too often.
class ParticlesEmitter final : public Engine::SceneComponent {
public:
    void Emit(const Engine::EmitParams& params = {});
    void Stop();

private:
    int _count = 1;
    float _minEmitInterval = 0;
    std::optional<double> _lastEmitTime;
    FIELDS(ParticlesEmitter, _count, _minEmitInterval);
};

/// One copy of each template that is asked for, in the active scene.
class ParticleEmittersCache {
public:
    explicit ParticleEmittersCache(std::string rootName = "Effects") : _rootName(std::move(rootName)) {}
    const std::vector<ParticlesEmitter*>& GetParticalEmmiters(const Engine::SceneObject& original);

private:
    std::string _rootName;
    Engine::Ref<Engine::SceneObject> _effectsRoot;
    std::map<const Engine::SceneObject*, std::vector<ParticlesEmitter*>> _effectInstances;
};

} // namespace Quarvel
