// Keeps an idle hero from standing like a statue: now and then he looks about, strolls, or shows off.
#pragma once

#include "client/elements/base_element.h"
#include "client/services/content/load_handlers.h"
#include "client/view_components/states/state_component.h"
#include "foundation/characters/character.h"

namespace Quarvel {

/// What he may do are states of his place. They call the actions for his limbs.
class CrewRoutine final : public BaseElement, public ILoadObjectHandler {
public:
    void OnLoad(Engine::SceneObject& loaded) override;
    /// One that is there twice is chosen twice as often.
    const std::vector<std::string>& Pastimes() const { return _pastimes; }

    void Pose(int index) { SetAnimation(AnimationState::VictoryPose, index); }
    void Stand() { SetAnimation(AnimationState::Idle, {}); }
    void Walk() { Begin("Stroll"); }
    void Talk() { Begin("Talk"); }
    ACTIONS(CrewRoutine, Pose, Stand, Walk, Talk);

private:
    Engine::Task<> Live();
    void Begin(const char* motion);
    void SetAnimation(AnimationState state, std::optional<int> index);

    Engine::Ref<StateComponent> _state;
    std::vector<std::string> _pastimes;
    glm::vec2 _pause{5.5f, 10}; ///< seconds from one to the next
    Engine::Ref<Engine::SceneObject> _hero;
    FIELDS(CrewRoutine, _state, _pastimes, _pause);
};

} // namespace Quarvel
