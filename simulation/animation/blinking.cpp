// Whoever looks calm blinks now and then, wherever he is shown.
#include "engine/time/frame_loop.h"
#include "foundation/characters/character.h"

namespace Quarvel {

class Blinking final : public BaseCharacterComponent {
    void Init(CharacterRuntimeInfo& info) override {
        const Engine::SceneObject* head = info.TryGetTransform(SkeletonSlot::Head);
        _face = head ? head->FindChild(Engine::EnumText(Mood::Calm)) : nullptr;
    }

    void OnLateUpdate() override {
        constexpr float moments[]{1.6f, 4.9f, 5.2f}, eyes = 0.25f; // seconds, and metres above the neck
        constexpr float closing = 0.07f, shut = 0.2f;              // seconds, and a share
        if (!_face || _face->LocalScale.x < 0.5f) return;
        const glm::vec3 place = _face->Position();
        _time = std::fmod(_time.value_or(std::abs(1.3f * place.x + 2.9f * place.z)) + Engine::FrameTime(),
                          Round); // no two at once
        float open = 1;
        for (const float moment : moments)
            open = std::min(
                open, glm::mix(shut, 1.f, glm::smoothstep(0.3f, 1.f, std::abs(*_time - moment) / closing)));
        _face->LocalScale.y = open;
        _face->LocalPosition.y = (1 - open) * eyes;
    }

    static constexpr float Round = 8.3f; // seconds
    Engine::Ref<Engine::SceneObject> _face;
    std::optional<float> _time;
};
REGISTER_CONTENT(Blinking);

} // namespace Quarvel
