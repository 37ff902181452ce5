/*
 * Runs an endless loop for the hero that was loaded last: wait, then play a random pastime state.
 * Those states call back into the actions, which move the hero's animator or character.
 */
#include "presentation/lobby/ship/crew_routine.h"

#include "engine/motion/animator.h"
#include "engine/time/frame_loop.h"
#include "foundation/extensions/random_entities_extension.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(CrewRoutine);

void CrewRoutine::OnLoad(SceneObject& loaded) {
    // Drops the loop of the previous hero, or two would run side by side.
    Tasks.Clear();
    _hero = &loaded;
    _state->PlayState("Arrive");
    Tasks.Start(Live());
}

Task<> CrewRoutine::Live() {
    Random::Generator random;
    while (true) {
        // With pauses of 5.5 to 10 seconds, a draw of 0.5 waits 7.75.
        co_await MainLoop().After(std::lerp(_pause.x, _pause.y, random.NextDouble()));
        // Checked after the wait, as the hero may have gone meanwhile.
        if (!_hero) co_return;
        _state->PlayState(RandomEntitiesExtension::PickRandom(_pastimes, random));
    }
}

void CrewRoutine::Begin(const char* motion) {
    if (auto* animator = _hero ? _hero->FindInTree<Animator>() : nullptr) animator->SetTrigger(motion);
}

void CrewRoutine::SetAnimation(AnimationState state, std::optional<int> index) {
    if (auto* character = _hero ? _hero->FindInTree<BaseCharacterInfo>() : nullptr)
        character->SetStateForce(state, index);
}

} // namespace Quarvel
