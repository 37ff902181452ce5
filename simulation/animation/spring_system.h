// Steps the loose parts of all models of a scene, in the order in which they came.
#pragma once

#include "foundation/configs/effect_settings.h"
#include "simulation/animation/spring_bones.h"

namespace Quarvel::Gameplay::Core::Logic {

class SpringSystem : public BaseSpringSystem {
public:
    bool IsCustom = false; // only its owner calls the two updates
    bool IsDebug = false;  // applies the settings anew each frame, for tuning
    FIELDS(SpringSystem, IsCustom, IsDebug);

    /// The one created last; null once any was destroyed.
    static SpringSystem* Instance();

    void AddListener(SpringManager& manager);
    void RemoveListener(SpringManager& manager) { std::erase(_managers, Engine::Ref(&manager)); }

    void CustomUpdate() override;
    void CustomLateUpdate() override;

private:
    void OnCreate() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDestroy() override;

    std::vector<Engine::Ref<SpringManager>> _managers; // one may go while another system is the current one
};

} // namespace Quarvel::Gameplay::Core::Logic
