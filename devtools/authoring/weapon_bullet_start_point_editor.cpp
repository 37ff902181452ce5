// Tells an editor whose muzzle the object stands for. It means nothing to the game.
#include "presentation/match_views/characters/weapon_view_settings.h"

namespace Quarvel {

class WeaponBulletStartPointEditor final : public Engine::SceneComponent {
    Engine::Ref<WeaponViewSettings> _weaponBulletStartPoint;
    FIELDS(WeaponBulletStartPointEditor, _weaponBulletStartPoint);
};
REGISTER_CONTENT(WeaponBulletStartPointEditor);

} // namespace Quarvel
