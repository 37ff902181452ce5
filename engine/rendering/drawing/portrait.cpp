#include "engine/rendering/drawing/portrait.h"

#include "engine/core/log.h"
#include "engine/math/rotation.h"
#include "engine/rendering/drawing/painter.h"
#include "engine/rendering/own_color.h"

namespace Engine {

REGISTER_CONTENT(Portrait);

namespace {

/// From here outlines have their plain width.
constexpr float Distance = 6;

} // namespace

void Portrait::Prepare(Gpu& gpu) const {
    if (_drawnIn.expired()) {
        _drawnIn = gpu.Context();
        const RenderTexture* target = gpu.Target();
        Draw(gpu);
        gpu.SetTarget(target);
    }
    RenderTexture::Prepare(gpu);
}

void Portrait::Draw(Gpu& gpu) const {
    SceneObject stand;
    auto& ofModel = stand.Add<MeshRenderer>();
    ofModel.Model = Model;
    ofModel.Materials = Materials;
    const SceneObject* shown = Of.empty() ? &stand : Assets::Load<SceneObject>(Of);
    if (!shown) return Log::Error("{0}: there is no template {1}", Path, Of);
    const std::vector<Renderer*> renderers = shown->FindAllInTree<Renderer>();
    const std::vector<MeshRenderer*> figures =
        IsOffDuty ? shown->FindAllInTree<MeshRenderer>() : std::vector<MeshRenderer*>();
    std::vector<ShaderValues> onDuty; // other portraits show the same template
    for (MeshRenderer* figure : figures) {
        onDuty.push_back(figure->Overrides);
        WearOwnColor(*figure);
    }

    const glm::quat rotation = Math::FromEuler(Rotation);
    glm::vec3 middle = LookAt.value_or(glm::vec3(0));
    float height = Height;
    if (!LookAt) {
        Bounds all;
        for (const Renderer* renderer : renderers)
            all.Add(renderer->WorldBounds());
        if (all.IsEmpty()) return;
        const glm::vec3 size = all.Moved(glm::mat4_cast(glm::inverse(rotation))).Size();
        middle = all.Center();
        height = 1.05f * std::max(size.y, size.x * float(Pixels.y) / float(Pixels.x));
    }
    const float distance = std::max(Distance, 3 * height);
    Atmosphere air;
    air.ToSun = rotation * glm::vec3(-0.5f, 0.6f, -0.62f);

    // Twice as large, for smooth edges.
    const RenderTexture canvas(Pixels * 2), shadowMap({512, 512}, Holds::Shadow);
    gpu.SetTarget(&canvas);
    Paint(gpu, {.View = {.Position = middle - rotation * Math::Forward * distance,
                         .Rotation = rotation,
                         .FieldOfView = glm::degrees(2 * std::atan(height / 2 / distance)),
                         .Near = distance / 4,
                         .Far = distance * 2,
                         .Pixels = canvas.Size()},
                .Renderers = renderers,
                .Atmosphere = &air,
                .ShadowMap = &shadowMap});
    for (std::size_t i = 0; i < figures.size(); i++)
        figures[i]->Overrides = onDuty[i];
    const_cast<Portrait*>(this)->Resize(Pixels);
    gpu.SetTarget(this);
    // Not the plain one, which may be about to show this.
    Program& copy = gpu.ProgramOf("Copy", "OF_PORTRAIT");
    copy.Set("Source", &canvas);
    gpu.Cover(copy);
}

} // namespace Engine
