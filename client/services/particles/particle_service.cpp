/*
 * Plays particle effects that start at a source rectangle and are drawn to a counter. Counters
 * register as pivots by type, through ParticlePivot. Play takes the first active pivot among the
 * entity's types and starts a task that tends the effect until it ends.
 */
#include "client/services/particles/particle_service.h"

#include "engine/scenes/scene.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(ParticlePivot);

namespace {

void Cover(SceneObject& pivot, Ui::Rect& source) {
    pivot.SetPosition({source.ScreenBox().Center(), 0});
}

// Keeps the effect over its source until the image stops playing or its goal is gone or inactive,
// then destroys the pivot. The Refs are tested again after each wait, as the objects may be
// destroyed between frames.
Task<> Follow(Ref<SceneObject> pivot, Ref<Ui::ParticleImage> image, Ref<Ui::Rect> source) {
    // Noted at the start, so that an effect which never had a goal isn't cut short for lacking
    // one.
    const bool hasGoal = image && image->Attractor;
    while (pivot && image && image->IsPlaying()) {
        if (hasGoal && (!image->Attractor || !image->Attractor->IsActive()))
            break; // another window covers it
        if (source) Cover(*pivot, *source);
        co_await MainLoop().EndOfFrame();
    }
    if (pivot) Destroy(*pivot);
}

} // namespace

ParticleService::ParticleService(const ParticleStorage& storage, SceneObject& container)
    : _container(&container) {
    for (const ParticlePrefab& effect : storage.Prefabs)
        _effectTemplates[effect.Type] = effect.Prefab;
    // The order of the settings is kept: GetBindType gives the first type, and TargetOf tries them
    // in turn.
    for (const CurrencyParticleSettings& settings : storage.Settings)
        _pivotTypes[settings.EntityId].push_back(settings.Pivot);
}

void ParticleService::BindPivot(ParticlePivotType pivotType, SceneObject& pivot) {
    // Keeps a pivot from standing in the list twice; binding it again moves it to the front.
    UnbindPivot(pivotType, pivot);
    _pivots[pivotType].insert(_pivots[pivotType].begin(), &pivot);
}

void ParticleService::UnbindPivot(ParticlePivotType pivotType, const SceneObject& pivot) {
    std::erase_if(_pivots[pivotType],
                  [&](const Ref<SceneObject>& bound) { return !bound || bound.Get() == &pivot; });
}

ParticlePivotType ParticleService::GetBindType(int id) const {
    return _pivotTypes.contains(id) ? _pivotTypes.at(id).front() : ParticlePivotType::None;
}

// The order of types outranks that of binding: a pivot of the second type is taken only when none
// of the first is active. Null when there is none at all.
SceneObject* ParticleService::TargetOf(const std::vector<ParticlePivotType>& types) const {
    for (ParticlePivotType type : types) {
        if (!_pivots.contains(type)) continue;
        for (const Ref<SceneObject>& pivot : _pivots.at(type))
            if (pivot && pivot->IsActive()) return pivot.Get();
    }
    return nullptr;
}

void ParticleService::Play(int id, ParticlePrefabType particleType, Picture picture, Ui::Rect& source) {
    const SceneObject& effect = *_effectTemplates[particleType];
    SceneObject& pivot = _container->AddChild("pivot");
    Ui::Rect& rect = Ui::Rect::Of(pivot);
    rect.SetAnchors(glm::vec2(0.5f), glm::vec2(0.5f));
    rect.SetSizeDelta(source.Size());
    Cover(pivot, source);

    auto images = Instantiate(effect, &pivot).FindAllInTree<Ui::ParticleImage>(Inactive::SkipBelow);
    for (Ui::ParticleImage* image : images) {
        if (_pivotTypes.contains(id)) image->Attractor = TargetOf(_pivotTypes.at(id));
        // Set as a pair, so a picture with only a sprite also clears the template's texture.
        if (picture.Texture || picture.Sprite)
            image->Texture = picture.Texture, image->Sprite = picture.Sprite;
        image->SetEnabled(true);
        image->Play();
    }
    // The first image alone decides how long the effect lasts. Without images Follow skips its
    // loop and destroys the pivot.
    _effects.Start(Follow(&pivot, images.empty() ? nullptr : images.front(), &source));
}

void ParticlePivot::InitWidget() {
    Use<ParticleService>().BindPivot(_pivotType, _pivot ? *_pivot : Object());
    _isBound = true;
}

void ParticlePivot::Dispose() {
    BaseElement::Dispose();
    auto* service = TryUse<ParticleService>();
    // The exchange lets a repeated Dispose unbind only once.
    if (std::exchange(_isBound, false) && service)
        service->UnbindPivot(_pivotType, _pivot ? *_pivot : Object());
}

} // namespace Quarvel
