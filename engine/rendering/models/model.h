// A model is a list of shapes. README.md tells how one is written.
#pragma once

#include "engine/graphics/color.h"
#include "engine/rendering/models/nooks.h"
#include "engine/scenes/assets.h"

namespace Engine {

class Model;

/// Colours by the role that they play in a model.
using Palette = std::map<std::string, Color>;

/// A solid with its place and paint, or a whole other model.
struct ModelShape : Solid {
    glm::vec3 Position{0}; ///< of its middle
    glm::vec3 Rotation{0};
    std::string Bone;
    std::string Color = "#FFFFFF"; ///< or a role; those that begin with "team" tint the material's _TeamColor
    std::string Bottom;            ///< what it fades to at its foot; a little darker if none is said
    std::string On; ///< the colour of the level's part that this or its Model is painted on, see README.md
    /// What it is made of, see README.md. What says nothing is as its model's Finishes say for its colour, or
    /// 0.5.
    std::optional<float> Gloss;
    float Unlit = 0;     ///< the share of its colour that ignores light
    bool Mirror = false; ///< a second one stands across x, on the Left bone for a Right one
    int Count = 1; ///< copies, each moved by Step and turned by Turn about the origin from the one before
    glm::vec3 Step{0}, Turn{0};
    Ref<Engine::Model> Model; ///< in place of the solid
    float Scale = 1;          ///< of that model
    Palette Colors;           ///< for that model
    float Sway = 0;  ///< of that model: how far the wind moves what is a metre above its origin, or below
    int Number = -1; ///< for shaders that read it in place of team, on all of a model too; only code sets it
    FIELDS_OF(ModelShape, Solid, Position, Rotation, Bone, Color, Bottom, On, Gloss, Unlit, Mirror, Count,
              Step, Turn, Model, Scale, Colors, Sway);
};

/// What names the first of these bones bends along all of them.
struct BoneChain {
    std::vector<std::string> Bones; ///< from the top, all with the frame of the first
    float From = 0, To = -1;        ///< heights: above, the first is followed alone, and the last below
    std::vector<std::string> Knees; ///< a single bone with these is a skirt, which lifts over them
    FIELDS(BoneChain, Bones, From, To, Knees);
};

/// Its triangles are made when they are drawn. It must not be changed from then on.
class Model : public Asset {
public:
    float Detail = 0; ///< see BuildSolid; 0 leaves it to the model that holds this one, or else to 11
    /// Whether it has meshes of up to three times the detail, for when it is large; all suit outlines.
    bool HasCloseUp = false;
    Palette Colors; ///< hold over those of the models inside
    /// Gloss by colour, as the shapes call it; for the models inside, too.
    std::map<std::string, float> Finishes;
    std::vector<BoneChain> Chains;
    std::vector<ModelShape> Shapes;
    Ref<Engine::Stance> Stance;    ///< of a figure, which is darker where its parts meet
    std::vector<ModelShape> Shade; ///< if there are any, they throw its coarse shadows in place of its shapes
    FIELDS(Model, Detail, HasCloseUp, Colors, Finishes, Chains, Shapes, Stance, Shade);

    static constexpr std::size_t MostBones = 32;
    struct Bone {
        std::string Name; ///< empty for the object of the renderer
        Engine::Bounds Bounds;
        std::vector<glm::mat4> Solids; ///< each turns a ball of radius 1 into one that fills it
        float Share = 0; ///< of the way to the next bone of its chain, which follows with a share of 0
        const BoneChain* Chain = nullptr;
    };
    const std::vector<Bone>& Bones() const;
    /// For one picture. It's made when it is missing; 0 is for shadows.
    const Mesh& MeshFor(float pixelsPerMetre) const;
    /// Frees the meshes of all models that no picture has shown for a minute.
    static void FreeUnseenMeshes();
    /// The triangles of the ordinary mesh, for whoever draws many copies at once.
    const MeshData& Triangles() const;

    /// Mistakes in its colours are reported now.
    void OnLoaded() override { Bones(); }

private:
    struct Part;
    struct Setting;
    struct KeptMesh;

    void Unfold(const Setting& outer, std::vector<Part>& parts) const;
    std::vector<Part> Parts(bool areForShadow = false) const;
    /// Of the part whose triangles begin there, those within another one of the same bone.
    static void DropCovered(MeshData& mesh, std::size_t firstIndex, const Part& part,
                            const std::vector<Part>& all);
    MeshData Build(float fineness, std::vector<Mesh::Piece>* pieces) const;

    mutable std::optional<std::vector<Bone>> _bones;
    mutable std::array<std::weak_ptr<KeptMesh>, 4> _meshes;
    mutable std::weak_ptr<KeptMesh> _shadowMesh; ///< for coarse shadows
    mutable std::optional<MeshData> _triangles;
};

} // namespace Engine
