// What the player gains flies from where it is shown to where it is counted.
// content/Data/ParticleStorage.json says which entity flies to which kind of counter.
#pragma once

#include "client/elements/base_element.h"
#include "client/services/particles/particle_storage.h"
#include "engine/ui/particle_image.h"

namespace Quarvel {

class ParticleService {
public:
    /// The effects are shown below the container.
    ParticleService(const ParticleStorage& storage, Engine::SceneObject& container);

    /// It goes before the earlier ones of its type, for as long as it is bound and shown.
    void BindPivot(ParticlePivotType pivotType, Engine::SceneObject& pivot);
    void UnbindPivot(ParticlePivotType pivotType, const Engine::SceneObject& pivot);
    /// The first of the entity's kinds of counter.
    ParticlePivotType GetBindType(int id) const;

    /// What the particles show; with neither, what their template says.
    struct Picture {
        Engine::Texture* Texture = nullptr;
        Engine::Ui::Sprite* Sprite = nullptr;
    };
    /// They fly to the first of the entity's counters that is shown.
    void Play(int id, ParticlePrefabType particleType, Picture picture, Engine::Ui::Rect& source);

private:
    Engine::SceneObject* TargetOf(const std::vector<ParticlePivotType>& types) const;

    std::map<ParticlePivotType, std::vector<Engine::Ref<Engine::SceneObject>>> _pivots;
    std::map<int, std::vector<ParticlePivotType>> _pivotTypes;
    std::map<ParticlePrefabType, Engine::Ref<Engine::SceneObject>> _effectTemplates;
    Engine::Ref<Engine::SceneObject> _container;
    Engine::TaskScope _effects;
};

/// Marks a counter, from the start of its window to the disposal.
class ParticlePivot final : public BaseElement, public IBaseWidget {
public:
    void InitWidget() override;
    void Dispose() override;

private:
    ParticlePivotType _pivotType = ParticlePivotType::None;
    Engine::Ref<Engine::SceneObject> _pivot; ///< else its own object
    bool _isBound = false;
    FIELDS(ParticlePivot, _pivotType, _pivot);
};

} // namespace Quarvel
