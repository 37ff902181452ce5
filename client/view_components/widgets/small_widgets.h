// Small things that templates add to an object: fitting it, shaking the pad, starting and ending it.
#pragma once

#include "client/elements/base_element.h"

namespace Quarvel {

/// The wider the picture of its object's camera, the wider the field of view.
class CameraWidget final : public BaseElement, public IBaseWidget {
public:
    void InitWidget() override;

private:
    void OnIniting() override { InitWidget(); }

    float _fovFactor = 0;
    FIELDS(CameraWidget, _fovFactor);
};

/// Keeps one side of its rectangle, and makes the other fit the reference's proportions.
class RectTransformAspectSaver final : public BaseWidget {
public:
    enum class Axis { Vertical, Horizontal };
    friend ENUM_NAMES(Axis, Vertical, Horizontal);

    void Adjust();

private:
    void OnIniting() override { Adjust(); }

    Axis _targetAxis = Axis::Vertical; ///< the one that stays
    glm::vec2 _referenceSize{1};
    FIELDS(RectTransformAspectSaver, _targetAxis, _referenceSize);
};

/// Grows its rectangle, in its proportions, until it covers the topmost one, whatever shape that takes.
class RectTransformScreenAdjuster final : public BaseWidget {
    void OnIniting() override { Adjust(); }
    void OnUpdating() override { Adjust(); }
    void Adjust();
};

/// Rumbles the game pad, if the player wants that and has it in his hands.
class HapticComponent final : public BaseElement {
public:
    void Vibrate() { Rumble(0.8f, 0.4f); }
    void Pop() { Rumble(0.7f, 0.06f); }
    void Peek() { Rumble(0.35f, 0.05f); }
    void Nope();
    void VibrateLight() { Rumble(0.5f, 0.03f); }
    ACTIONS(HapticComponent, Vibrate, Pop, Peek, Nope, VibrateLight);

private:
    void Rumble(float strength, float seconds) const;
    Engine::Task<> Thrice() const;
};

/// Plays the first clip of its object whenever that is switched on.
class AnimationStarter final : public Engine::SceneComponent {
public:
    void Play();
    ACTIONS(AnimationStarter, Play);

private:
    void OnEnable() override { Play(); }
    void OnDisable() override;
};

/// Switches its object off again after a while of game time.
class DisableOnFinish final : public Engine::SceneComponent {
public:
    float LifeTime = 0;
    FIELDS(DisableOnFinish, FIELD_AS(LifeTime, "_lifeTime"));

private:
    void OnEnable() override { _timer = 0; }
    void OnUpdate() override;

    double _timer = 0;
};

} // namespace Quarvel
