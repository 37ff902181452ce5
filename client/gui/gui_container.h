// The root of all windows, with what lies between them: the fade below dialogs, the locks that swallow input
// while windows move, and the place for particles.
#pragma once

#include "engine/core/event.h"
#include "engine/scenes/scene_object.h"

namespace Quarvel {

/// Covers the screen until its time is up, so that a flow that never ends doesn't take the input with it.
class LockGuiObject final : public Engine::SceneComponent {
public:
    /// Adds to what is left.
    void SetTimer(float time);
    void ResetTimer();

private:
    void OnUpdate() override;
    void OnDisable() override { _time = 0; }

    float _time = 0;
};

class GuiLogicContainer final : public Engine::SceneComponent {
public:
    std::vector<Engine::Ref<LockGuiObject>> _locks;
    Engine::Ref<Engine::SceneObject> _fade; ///< with a canvas and the states "Show" and "Hide"
    Engine::Ref<Engine::SceneObject> _particleContainer;
    Engine::Ref<Engine::SceneObject> _tutorial;
    float _maxTime = 3;

    Engine::Event<> FadeTapped;
    void TapFade() { FadeTapped(); }

    FIELDS(GuiLogicContainer, _locks, _fade, _particleContainer, _tutorial, _maxTime);
    ACTIONS(GuiLogicContainer, TapFade);
};

} // namespace Quarvel
