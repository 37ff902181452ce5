/*
 * Plays effects from pools, loads others as content and limits how often particles are emitted. A
 * trigger takes an idle instance from the pool of its type, or adds one while there is room.
 * Loaded effects are cached by id and prefix until Dispose unloads them, and emitter copies are
 * cached by their template.
 */
#include "presentation/match/effects_system.h"

#include "engine/core/log.h"
#include "engine/math/rotation.h"
#include "engine/scenes/scene.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(EffectsSystem);
REGISTER_CONTENT(ParticlesEmitter);

// ---- pools

void BaseEffectPool::Create() {
    if (!_fillPoolOnInit) return;
    for (const EffectDescription& description : _effectDescriptions) {
        if (description.Type == EffectType::None) {
            Log::Error("Wrong effect type {0}", EnumText(description.Type));
            continue;
        }
        // Adding comes before the size check, and a missing prefab ends the loop at once. With a
        // size of 3 and an empty pool, it stops after the third instance.
        while (AddNewFx(description.Type) && std::ssize(_effects[description.Type]) < _poolSizePerType) {
        }
    }
}

ObjectFxOutputComponent* BaseEffectPool::AddNewFx(EffectType type) {
    auto description = std::ranges::find(_effectDescriptions, type, &EffectDescription::Type);
    if (description == _effectDescriptions.end() || !description->Prefab) {
        Log::Error("Can't find prefab for {0} FX", EnumText(type));
        return nullptr;
    }
    ObjectFxOutputComponent& fx = Instantiate(*description->Prefab, &Object());
    fx.Start(EntityNetworkId(), Facade(), false);
    return _effects[type].emplace_back(&fx).Get();
}

// The first instance that isn't playing is used again. With 4 of 10 made and all busy a fifth is
// created; with 10 busy the result is null.
ObjectFxOutputComponent* BaseEffectPool::TryGetFx(EffectType type) {
    for (const auto& fx : _effects[type]) {
        if (!fx->IsPlaying()) return fx.Get();
    }
    return std::ssize(_effects[type]) < _poolSizePerType ? AddNewFx(type) : nullptr;
}

void BaseEffectPool::EffectTrigger(const PlayEffectTriggerData& trigger) {
    if (ObjectFxOutputComponent* fx = TryGetFx(EffectType(trigger.Id))) {
        fx->Object().SetActive(true);
        fx->Play();
    }
}

void BaseEffectPool::WorldEffectTrigger(const PlayWorldEffectTriggerData& trigger) {
    // The splash doesn't depend on the pool, so it happens even when no instance is free.
    Facade().Splash(trigger.Position, 0.6f);
    if (ObjectFxOutputComponent* fx = TryGetFx(EffectType(trigger.Id))) {
        fx->PlaceAt(trigger.Position, trigger.Rotation);
        fx->Play();
    }
}

// ---- effects that are content

void LoadedEffect::Play() const {
    for (const auto& fx : _fx)
        fx->Play();
}

void LoadedEffect::Stop(bool fullClear) const {
    for (const auto& fx : _fx)
        fx->Stop(fullClear);
}

void LoadedEffect::PlaceAt(const glm::vec3& position, const glm::quat& rotation) const {
    for (const auto& fx : _fx)
        fx->PlaceAt(position, rotation);
}

void LoadedEffect::SetConcernsPlayer(bool concernsPlayer) const {
    for (const auto& fx : _fx)
        fx->SetConcernsPlayer(concernsPlayer);
}

const LoadedEffect& LoadableEffectsAssistant::GetEffect(int id, ContentPrefixSettings prefix) {
    // The entry is made before loading, so a repeated request returns it without loading again.
    // References to it stay valid while others are added, as map nodes don't move.
    auto [place, isNew] = _loadedEffects.try_emplace({id, prefix.EffectPrefix});
    if (!isNew || prefix.EffectPrefix == ContentPrefixSettings::NONE) return place->second;

    SceneObject& object = _facade.Entities.LoadEntity(_entityNetworkId, place->first);
    std::vector<Ref<BattleFxOutputComponent>> all;
    for (const Ref<MatchView>& view : _facade.Entities.ViewsOf(object))
        if (auto* fx = dynamic_cast<BattleFxOutputComponent*>(view.Get())) all.emplace_back(fx);
    // The local position and rotation are reset so that the effect sits exactly on its parent;
    // world objects stay where they were loaded.
    if (auto* fx = object.Find<BaseFxOutputComponent>(); _parent && fx && !fx->IsWorldObject()) {
        object.MoveTo(*_parent, Keep::Local);
        object.LocalPosition = {};
        object.LocalRotation = Math::Identity;
    }
    return place->second = LoadedEffect(object, std::move(all));
}

void LoadableEffectsAssistant::Dispose() {
    for (const auto& [id, effect] : std::exchange(_loadedEffects, {}))
        _facade.Entities.UnloadEntity(id, effect.Object());
}

// ---- emitters

void ParticlesEmitter::Emit(const EmitParams& params) {
    double now = MainLoop().Clock.Time;
    // A refused call doesn't restart the interval. With 0.5 and an emit at 1.0, a call at 1.25 is
    // dropped and one at 1.5 passes. The first call always passes.
    if (_lastEmitTime && now - *_lastEmitTime < _minEmitInterval) return;
    _lastEmitTime = now;
    Object().Find<ParticleSystem>()->Emit(_count, params);
}

void ParticlesEmitter::Stop() {
    Object().Find<ParticleSystem>()->Stop(WithChildren::No, StopBehavior::StopEmittingAndClear);
}

const std::vector<ParticlesEmitter*>&
ParticleEmittersCache::GetParticalEmmiters(const SceneObject& original) {
    // Without a root the cached emitters are dropped too, since their copies were made below the
    // earlier one.
    if (!_effectsRoot) {
        _effectsRoot = &Scenes::Active().Top.AddChild(_rootName);
        _effectInstances.clear();
    }
    // The key is the template's address, so callers that pass the same template share one copy and
    // its emitters.
    auto [place, isNew] = _effectInstances.try_emplace(&original);
    if (isNew) place->second = Instantiate(original, _effectsRoot.Get()).FindAllInTree<ParticlesEmitter>();
    return place->second;
}

} // namespace Quarvel
