/*
 * Plays a currency's particles from this object's rectangle, with the texture from SetValue or
 * else the icon loaded for the id, and a sound.
 */
#include "client/view_components/widgets/currency_particle_spawner.h"

#include "client/services/content/content_service.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(CurrencyParticleSpawner);

void CurrencyParticleSpawner::SetValue(int id, Texture* texture) {
    _id = id;
    _texture = texture;
}

void CurrencyParticleSpawner::Spawn() {
    // An id from SetValue comes first; the linked context is asked only while _id is 0.
    int id = _id == 0 && _linkIdComponent ? _linkIdComponent->ContextId().Peek() : _id;
    if (id == 0 || !Object().IsActive()) return;
    ParticleService::Picture picture{_texture.Get()};
    if (!_texture)
        picture.Sprite =
            Use<ContentService>().LoadConfig<Ui::Sprite>({id, PrefixOf(ContentType::Sprite, "Icon")});
    Use<ParticleService>().Play(id, _particleType, picture, Ui::Rect::Of(Object()));
    TryPlay(_audio);
}

} // namespace Quarvel
