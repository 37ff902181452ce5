// How objects of a level, and templates, are told apart: by tags, and by an id that presets refer to.
#pragma once

#include "engine/scenes/scene_component.h"
#include "simulation/basics/gameplay_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

/// The point that weapons and abilities aim at. Every target has one.
class AimTargetAuthoring : public SceneComponent {
public:
    void Bake(Baker& baker) override;

private:
    glm::vec3 _offset{0};
    FIELDS(AimTargetAuthoring, _offset);
};

class TagAuthoring : public SceneComponent {
public:
    const std::vector<EGameplayTag>& Tags() const { return _tags; }
    void Bake(Baker& baker) override;

private:
    std::vector<EGameplayTag> _tags;
    FIELDS(TagAuthoring, _tags);
};

class SceneIdLinkAuthoring : public SceneComponent {
public:
    void Bake(Baker& baker) override;

private:
    int _linkId = 0; ///< 0: none
    FIELDS(SceneIdLinkAuthoring, _linkId);
};

} // namespace Quarvel::Gameplay::Core::Logic
