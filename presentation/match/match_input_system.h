// Turns what the player does with sticks, keys and buttons into the inputs of the match, and counts it.
#pragma once

#include "client/services/input/input_service.h"
#include "engine/scenes/scene_object.h"
#include "foundation/contracts/presentation_handler.h"

namespace Quarvel {

/// An ability's button of the HUD.
class IDirectInputButton {
public:
    virtual ~IDirectInputButton() = default;
    virtual InputButtonType AbilityButtonId() const = 0;
    /// Whether a press had better wait, so many seconds after another ability was used.
    virtual bool ShouldWait(double sinceOther) const = 0;
    /// Answers a press. None while the button has no ability, or refuses.
    virtual std::optional<int> AbilityNetworkId() = 0;
};

class MatchInputSystem {
public:
    MatchInputSystem(InputService& service, IPresentationInput& input) : _service(service), _input(input) {}

    /// The way that the player looks, in degrees, and whether it has jumped there.
    Engine::Event<float, bool> OnRotate;
    [[nodiscard]] Engine::Subscription AddConsumer(IDirectInputButton& button);

    /// Switching it off stops the hero, and locks the turning until the next ResetRotation.
    void Enable(bool value);
    bool IsEnabled() const { return !_dealers.IsEmpty(); }
    /// After each spawn: only then does the hero obey.
    void ResetRotation(std::optional<float> angle);
    /// x to the right, y ahead.
    glm::vec2 Move() const { return IsEnabled() ? _move : glm::vec2(); }

    // The first two count from the last time that they were asked.
    int GetDeltaMove() { return static_cast<int>(std::exchange(_currentMove, 0)); }
    int GetDeltaRotation() { return static_cast<int>(std::exchange(_currentAngle, 0)); }
    int GetUseAbilities(std::optional<InputButtonType> button) const;

private:
    void SetAxis(float& axis, float value);
    void Turn(float degrees);
    void SetAngle(float angle, bool force);
    Engine::Task<> Press(IDirectInputButton& button);

    InputService& _service;
    IPresentationInput& _input;
    Engine::DisposableList _dealers;
    glm::vec2 _move{0};
    float _angle = 0;
    bool _noReset = true;
    float _currentMove = 0, _currentAngle = 0;
    std::map<InputButtonType, int> _uses;
    InputButtonType _lastUsed{};
    double _lastUseTime = 0;
};

/// For a spectator: one object goes and turns with another.
struct SpectatorInputDealer {
    Engine::Ref<Engine::SceneObject> Player, FollowWith;

    void UpdateMove() const { Player->SetPosition(FollowWith->Position()); }
    void UpdateRotation() const { Player->SetRotation(FollowWith->Rotation()); }
};

} // namespace Quarvel
