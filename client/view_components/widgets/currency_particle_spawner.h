// Sends a currency flying from its rectangle to its counter, when a state calls Spawn.
#pragma once

#include "client/elements/context.h"
#include "client/services/audio/audio_component.h"
#include "client/services/particles/particle_service.h"

namespace Quarvel {

class CurrencyParticleSpawner final : public BaseElement {
public:
    /// Without a texture, the particles show the entity's icon.
    void SetValue(int id, Engine::Texture* texture = nullptr);
    /// Nothing happens without an entity, or on an inactive object.
    void Spawn();
    ACTIONS(CurrencyParticleSpawner, Spawn);

private:
    ParticlePrefabType _particleType = ParticlePrefabType::Currency;
    Engine::Ref<IContext> _linkIdComponent; ///< names the entity where nobody sets one
    Engine::Ref<AudioComponent> _audio;
    int _id = 0;
    Engine::Ref<Engine::Texture> _texture;
    FIELDS(CurrencyParticleSpawner, _particleType, _linkIdComponent, _audio);
};

} // namespace Quarvel
