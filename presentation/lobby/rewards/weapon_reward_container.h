// The stand on which a weapon skin is shown as a reward.
#pragma once

#include "client/view_components/content/content_component.h"

namespace Quarvel {

class WeaponRewardContainerComponent final : public BaseElement, public ILoadObjectHandler {
public:
    void SetWeapon(int id) { _weaponContent->SetValue(id); }
    void OnLoad(Engine::SceneObject& loaded) override;

private:
    Engine::Ref<ContentComponent> _weaponContent;
    Engine::Ref<StateComponent> _state;
    FIELDS(WeaponRewardContainerComponent, _weaponContent, _state);
};

} // namespace Quarvel
