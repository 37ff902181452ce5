// Fades the graphics on and below its object in and out, each to the opacity that it began with.
#pragma once

#include "engine/tasks/task.h"
#include "engine/ui/image.h"

namespace Quarvel {

class FadeGroup final : public Engine::SceneComponent {
public:
    /// Collects the graphics; again only when it is forced.
    void Init(bool force = false);
    /// With `check` nothing happens when it is so already, unless a group above has faded it since.
    void SetActive(bool enabled, bool immediately = false, bool check = true);
    bool Enabled() const { return _enabled; }

    Engine::Ui::Image* RootImage() const { return Object().Find<Engine::Ui::Image>(); }
    void SeRootAlpha(float alpha) const;

private:
    struct Data {
        Engine::Ref<Engine::Ui::Graphic> Graphic;
        float initalAlpha = 1, startAlpha = 0, targetAlpha = 0;
        bool raycastTarget = true;
    };

    void OnCreate() override { Init(); }
    Engine::Task<> Fade();
    void Show(float share) const;

    bool _enabledAtAwake = false;
    bool _fadeChildsOnly = false;
    float _fadeTime = 0.1f;                    ///< of real time
    float _enableDelay = 0, _disableDelay = 0; ///< of game time
    bool _modifyRaycastTarget = true;
    bool _modifyEnable = false; ///< what is quite clear is switched off
    bool _disregardInitialAlpha = false;

    std::vector<Data> _data;
    std::vector<Engine::Ref<FadeGroup>> _fadeGroups;
    bool _isInited = false, _enabled = false, _changed = false;
    Engine::Task<> _fade;

    FIELDS(FadeGroup, _enabledAtAwake, _fadeChildsOnly, _fadeTime, _enableDelay, _disableDelay,
           _modifyRaycastTarget, _modifyEnable, _disregardInitialAlpha);
};

} // namespace Quarvel
