// Authored settings that the views of a match share.
#pragma once

#include "engine/scenes/scene_component.h"

namespace Quarvel {

/// What an effect of an impact looks like: what was hit is made of it.
enum class EffectType { None, Default, Stone, Metal, Wood };
ENUM_NAMES(EffectType, None, Default, Stone, Metal, Wood);

/// The content id of an effect that can be loaded.
struct ContentPrefixSettings {
    static constexpr int NONE = 0;
    int EffectPrefix = NONE;
    FIELDS(ContentPrefixSettings, EffectPrefix);
};

struct PlayEffectDescription {
    int EffectPrefix = ContentPrefixSettings::NONE;
    float EffectDuration = 0;
    float EffectTimeout = 0;
};

struct PlayEffectDescriptionSettings {
    ContentPrefixSettings EffectPrefix;
    float EffectDuration = 0;
    float EffectTimeout = 0;
    FIELDS(PlayEffectDescriptionSettings, EffectPrefix, EffectDuration, EffectTimeout);

    PlayEffectDescription GetValue() const {
        return {EffectPrefix.EffectPrefix, EffectDuration, EffectTimeout};
    }
};

/// Moves what hangs loosely on the models. The views of a match call it, on the level's environment object.
class BaseSpringSystem : public Engine::SceneComponent {
public:
    virtual void CustomUpdate() = 0;
    virtual void CustomLateUpdate() = 0;
};

} // namespace Quarvel
