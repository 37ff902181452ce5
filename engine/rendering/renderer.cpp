/*
 * Gives renderers their materials, and works out where a model's bones, bounds and mesh are for a
 * view. Bones() matches the model's bones with scene objects; BoneMatrix() builds on it, and the
 * bounds and Place() build on that. Place() brings it all together for the drawing: it sinks the
 * bones, chooses a mesh, then fits the skirt to the moved knees.
 */
#include "engine/rendering/renderer.h"

#include "engine/core/log.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/closeness.h"
#include "engine/rendering/stage.h"

namespace Engine {

REGISTER_CONTENT(Renderer);
REGISTER_CONTENT(MeshRenderer);

void Renderer::OnEnable() {
    MainStage().Renderers.Enter(*this);
}

Material* Renderer::SharedMaterial() const {
    if (!Materials.empty()) return Materials.front().Get();
    if (!_usualMaterial) _usualMaterial = Assets::Load<Material>(UsualMaterial());
    return _usualMaterial.Get();
}

// An empty list first gets the shared material, so index 0 always works; a higher index beyond the
// list throws. An empty entry becomes a new material. If someone has since put another material in
// place of the copy, that one is copied in turn.
Material& Renderer::OwnMaterial(std::size_t index) {
    if (Materials.empty()) Materials.push_back(SharedMaterial());
    Ref<Material>& material = Materials.at(index);
    if (std::ranges::none_of(_ownMaterials, [&](auto& own) { return own.get() == material.Get(); }))
        material =
            _ownMaterials.emplace_back(material ? material->Copy() : std::make_unique<Material>()).get();
    return *material;
}

Renderer::MaterialList Renderer::OwnMaterials() {
    // The first round runs even with an empty list, since OwnMaterial(0) fills it.
    for (std::size_t i = 0; i == 0 || i < Materials.size(); i++)
        OwnMaterial(i);
    return Materials;
}

bool Renderer::IsVisible() const {
    if (!IsRunning()) return false;
    // Worked out for the first camera that misses the part, then kept for the others.
    std::optional<Bounds> whole;
    return std::ranges::any_of(MainStage().Cameras.All(), [&](const Camera* camera) {
        if (!HasLayer(camera->SeenLayers(), Object().Layer)) return false;
        const Frustum frustum(camera->View().WorldToClip());
        if (frustum.Sees(BoundsOfPart())) return true;
        if (!whole) whole = WorldBounds();
        return frustum.Sees(*whole);
    });
}

// ---- models

const std::vector<Ref<SceneObject>>& MeshRenderer::Bones() const {
    // The search through the tree is done again only when the model is another one than last time.
    if (std::exchange(_modelOfBones, Model.Get()) == Model.Get()) return _bones;
    const std::vector<SceneObject*> tree = Object().Tree(Inactive::Include);
    _bones.clear();
    for (const Model::Bone& bone : Model->Bones()) {
        auto found =
            bone.Name.empty() ? tree.begin() : std::ranges::find(tree, bone.Name, &SceneObject::Name);
        if (found == tree.end())
            Log::Error("{0} has no bone {1} for {2}", Object().Path(), bone.Name, Model->Path);
        // A bone that isn't found follows this object, so that the list keeps the same indices as
        // the model's bones.
        _bones.push_back(found == tree.end() ? &Object() : *found);
    }
    return _bones;
}

glm::mat4 MeshRenderer::BoneMatrix(std::size_t index) const {
    const std::vector<Model::Bone>& bones = Model->Bones();
    auto placeOf = [&](std::size_t i) { return (Bones()[i] ? *Bones()[i] : Object()).WorldMatrix(); };
    // A bone with a share lies between its own object and that of the next bone without one: 0.25
    // takes a quarter of the latter. Such a bone must come after it in the model, for the loop has
    // no other end.
    const float share = bones[index].Share;
    if (share == 0) return placeOf(index);
    std::size_t next = index + 1;
    while (bones[next].Share > 0)
        next++;
    return (1 - share) * placeOf(index) + share * placeOf(next);
}

std::vector<glm::mat4> MeshRenderer::BoneMatrices() const {
    std::vector<glm::mat4> matrices;
    matrices.reserve(Bones().size());
    for (std::size_t i = 0; i < Bones().size(); i++)
        matrices.push_back(BoneMatrix(i));
    return matrices;
}

// Tells how far each knee pushes the skirt up. This happens in the space of the first bone whose
// chain names knees; with no such bone the default stays, whose first entry is -1.
std::array<glm::vec4, 3> MeshRenderer::SkirtOver(const std::vector<glm::mat4>& bones) const {
    constexpr float thick = 0.14f; // what is drawn of a knee, about its bone
    std::array<glm::vec4, 3> skirt = PlacedMesh().Skirt;
    const std::vector<Model::Bone>& all = Model->Bones();
    const auto own = std::ranges::find_if(
        all, [](const Model::Bone& bone) { return bone.Chain && !bone.Chain->Knees.empty(); });
    if (own == all.end()) return skirt;
    const auto index = std::size_t(own - all.begin());
    const float hem = own->Bounds.Size().z / 2, waist = hem / 2, height = own->Chain->From;
    // The angle at which the skirt hangs by itself, measured from straight down. With a waist of
    // 0.2, a hem of 0.4 and a drop from 1.0 to 0.4 it is atan2(0.2, 0.6), about 0.32.
    const float hangs = std::atan2(hem - waist, height - own->Chain->To);
    skirt[0] = {float(index), waist, height, 0};
    const glm::mat4 fromWorld = glm::inverse(bones[index]);
    for (std::size_t i = 0; i < 2; i++) {
        const auto bone = std::ranges::find(all, own->Chain->Knees.at(i), &Model::Bone::Name);
        const glm::vec3 knee = fromWorld * bones.at(std::size_t(bone - all.begin()))[3];
        // Keeps the divisions below from dividing by 0 when the knee is right under the middle.
        const float away = std::max(std::hypot(knee.x, knee.z), 1e-3f);
        const glm::vec2 arm(away - waist, height - knee.y);
        // The angle from the waist's edge to the knee, and what its thickness adds. In the example
        // above, a knee 0.5 out and 0.3 below the waist gives 0.79 + 0.34, which lifts the skirt
        // by about 0.8. The limit of 1 keeps asin defined when the knee is nearer to the edge than
        // it is thick.
        const float covers = std::atan2(arm.x, arm.y) + std::asin(std::min(thick / glm::length(arm), 1.f));
        skirt[i + 1] = {knee.x / away, knee.z / away, glm::clamp(covers - hangs, 0.f, 1.6f), 0};
    }
    return skirt;
}

Bounds MeshRenderer::WorldBounds() const {
    if (!Model) return {};
    Bounds bounds;
    for (std::size_t i = 0; i < Bones().size(); i++)
        bounds.Add(Model->Bones()[i].Bounds.Moved(BoneMatrix(i)));
    return bounds;
}

Bounds MeshRenderer::BoundsOfPart() const {
    return Model && !Bones().empty() ? Model->Bones()[0].Bounds.Moved(BoneMatrix(0)) : Bounds();
}

PlacedMesh MeshRenderer::Place(const View& view) {
    if (!Model || SizeLeft == 0) return {};
    std::vector<glm::mat4> bones = BoneMatrices();
    if (bones.empty()) return {};
    // Scales about the middle of the underside, so that the foot stays where it is. WorldBounds()
    // asks for the bones anew and thus knows nothing of the sinking.
    if (SizeLeft < 1) {
        const Bounds whole = WorldBounds();
        const glm::vec3 foot(whole.Center().x, whole.Min.y, whole.Center().z);
        const glm::mat4 smaller = glm::translate(glm::mat4(1), foot) *
                                  glm::scale(glm::mat4(1), SunkenSize(SizeLeft)) *
                                  glm::translate(glm::mat4(1), -foot);
        for (glm::mat4& bone : bones)
            bone = smaller * bone;
    }
    const glm::mat4 first = bones.front();
    // The height of the picture at that distance. At 10 m with 60 degrees it is 11.5 m, so 1080
    // pixels give MeshFor about 94 pixels for each unit of an unscaled model.
    const float metres = 2 * view.HalfSizeAt(glm::distance(view.Position, glm::vec3(first[3]))).y;
    const Mesh& mesh = Model->MeshFor(view.Closeness * glm::length(first[1]) * float(view.Pixels.y) / metres);
    const std::array<glm::vec4, 3> skirt = SkirtOver(bones);
    // ToWorld is enough for a single bone. The skirt had to be worked out before, as it reads the
    // list.
    if (bones.size() == 1) bones.clear();
    // A zero matrix draws all corners of a shape into one point, so nothing of it is left to draw.
    for (std::size_t i = 0; view.Closeness == 0 && i < bones.size(); i++)
        if (Bones()[i] && !Bones()[i]->IsActive()) bones[i] = glm::mat4(0);
    return {&mesh, first, std::move(bones), skirt};
}

} // namespace Engine
