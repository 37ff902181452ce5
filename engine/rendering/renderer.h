// What a picture of the scene is drawn from: shapes with their materials, and animators that move models.
// This program draws none yet; the state is kept for whoever will.
#pragma once

#include <map>

#include "engine/scenes/scene_component.h"

namespace Engine {

/// The values of a shader's properties, and the variants of it that are switched on.
struct Material {
    std::vector<std::string> Keywords;
    std::map<std::string, glm::vec4> Colors;
    std::map<std::string, float> Numbers;
    FIELDS(Material, Keywords, Colors, Numbers);

    void SetKeyword(const std::string& keyword, bool enabled) {
        std::erase(Keywords, keyword);
        if (enabled) Keywords.push_back(keyword);
    }
};

class Renderer : public SceneComponent {
public:
    Engine::Material Material;
    FIELDS(Renderer, Material);
};

/// Draws a shape that doesn't bend.
class MeshRenderer : public Renderer {
public:
    FIELDS_OF(MeshRenderer, Renderer);
};

/// Plays the motions of an authored controller on a model.
class Animator : public SceneComponent {
public:
    std::string Controller;
    FIELDS(Animator, Controller);

    std::map<std::string, int> Integers;
    std::vector<std::string> Triggers; ///< set, and not yet taken by a motion
};

} // namespace Engine
