// Keeps an idle hero from standing like a statue: now and then he looks about, strolls, or shows off.
#include "client/elements/base_element.h"
#include "client/services/content/load_handlers.h"
#include "client/view_components/states/state_component.h"
#include "engine/motion/animator.h"
#include "engine/time/frame_loop.h"
#include "foundation/characters/character.h"
#include "foundation/extensions/random_entities_extension.h"

namespace Quarvel {

using namespace Engine;

/// What he may do are states of his place. They call the actions for his limbs.
class CrewRoutine final : public BaseElement, public ILoadObjectHandler {
public:
    void OnLoad(SceneObject& loaded) override {
        Tasks.Clear();
        _hero = &loaded;
        _state->PlayState("Arrive");
        Tasks.Start(Live());
    }

    void Pose(int index) { SetAnimation(AnimationState::VictoryPose, index); }
    void Stand() { SetAnimation(AnimationState::Idle, {}); }
    void Walk() {
        if (auto* animator = _hero ? _hero->FindInTree<Animator>() : nullptr) animator->SetTrigger("Stroll");
    }
    ACTIONS(CrewRoutine, Pose, Stand, Walk);

private:
    Task<> Live() {
        Random::Generator random;
        while (true) {
            co_await MainLoop().After(std::lerp(_pause.x, _pause.y, random.NextDouble()));
            if (!_hero) co_return;
            _state->PlayState(RandomEntitiesExtension::PickRandom(_pastimes, random));
        }
    }

    void SetAnimation(AnimationState state, std::optional<int> index) {
        if (auto* character = _hero ? _hero->FindInTree<BaseCharacterInfo>() : nullptr)
            character->SetStateForce(state, index);
    }

    Ref<StateComponent> _state;
    std::vector<std::string> _pastimes;
    glm::vec2 _pause{5.5f, 10}; ///< seconds from one to the next
    Ref<SceneObject> _hero;
    FIELDS(CrewRoutine, _state, _pastimes, _pause);
};
REGISTER_CONTENT(CrewRoutine);

} // namespace Quarvel
