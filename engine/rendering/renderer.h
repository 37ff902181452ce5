// Renderers make scene objects visible. All of them load and keep their state without a display too.
#pragma once

#include "engine/rendering/material.h"
#include "engine/rendering/models/model.h"
#include "engine/rendering/view.h"

namespace Engine {

enum class Shadows { Off, On, Only };
ENUM_NAMES(Shadows, Off, On, Only);

/// Where something is seen when there are sprite masks.
enum class Masking { Off, Inside, Outside };
ENUM_NAMES(Masking, Off, Inside, Outside);

/// The triangles of a renderer, and where they are.
struct PlacedMesh {
    const Engine::Mesh* Mesh = nullptr;
    glm::mat4 ToWorld{1};
    std::vector<glm::mat4> Bones; ///< in place of ToWorld, for a mesh that has any
    /// Its bone, with radius and height of its waist; and over each leg the way there, and how far it lifts.
    std::array<glm::vec4, 3> Skirt{glm::vec4(-1)};
};

class Renderer : public SceneComponent {
public:
    using MaterialList = std::vector<Ref<Material>>;

    /// A model is drawn once with each, anything else with the first. None means the usual one of the kind.
    MaterialList Materials;
    /// Hold over the values of all its materials, which stay as they are.
    ShaderValues Overrides;
    FIELDS(Renderer, Materials, Overrides);

    /// The first material, or the usual one. Null only when the content has none.
    Material* SharedMaterial() const;
    /// Puts a copy in place of the material, unless it is the renderer's own copy already.
    Material& OwnMaterial(std::size_t index = 0);
    /// The same for all of them. The copies live as long as the renderer.
    MaterialList OwnMaterials();

    /// Whether it lies in the view of a running camera. That doesn't depend on any drawing.
    bool IsVisible() const;
    /// Empty while there is nothing to draw.
    virtual Bounds WorldBounds() const { return {}; }
    /// Of a part that is soon found: who sees that needn't ask for the whole.
    virtual Bounds BoundsOfPart() const { return {}; }
    virtual Shadows CastsShadows() const { return Shadows::Off; }
    virtual Masking IsMasked() const { return Masking::Off; }
    virtual bool IsEffect() const { return false; }

    // For the drawing

    virtual PlacedMesh Place(const View& /*view*/) { return {}; }
    virtual bool IsDrawnWithEachMaterial() const { return false; }

protected:
    void OnEnable() override;
    virtual std::string_view UsualMaterial() const { return "Materials/Lit"; }

private:
    std::vector<std::unique_ptr<Material>> _ownMaterials;
    mutable Ref<Material> _usualMaterial;
};

/// Draws a model. Shapes that name a bone follow the object of that name below this one, and throw no shadow
/// while that isn't active.
class MeshRenderer : public Renderer {
public:
    Ref<Engine::Model> Model;
    Engine::Shadows Shadows = Shadows::On;
    FIELDS_OF(MeshRenderer, Renderer, Model, Shadows);
    /// While it makes way it sinks into its foot, and isn't drawn with 0. Its bounds stay.
    float SizeLeft = 1;

    Bounds WorldBounds() const override;
    Bounds BoundsOfPart() const override;
    Engine::Shadows CastsShadows() const override { return Shadows; }
    PlacedMesh Place(const View& view) override;
    bool IsDrawnWithEachMaterial() const override { return true; }
    /// Where the model's bones are: all, or one by its index.
    std::vector<glm::mat4> BoneMatrices() const;
    glm::mat4 BoneMatrix(std::size_t index) const;

private:
    const std::vector<Ref<SceneObject>>& Bones() const;
    std::array<glm::vec4, 3> SkirtOver(const std::vector<glm::mat4>& bones) const;

    mutable const Engine::Model* _modelOfBones = nullptr;
    mutable std::vector<Ref<SceneObject>> _bones;
};

} // namespace Engine
