/*
 * Queues each SubScene when it is enabled, bakes it in the system's next update if it still runs,
 * and on disabling destroys the entities whose tag names its scene entity.
 */
#include "engine/scenes/sub_scene.h"

#include "engine/ecs/system_order.h"
#include "engine/ecs/world.h"
#include "engine/scenes/baker.h"

namespace Engine {

REGISTER_CONTENT(SubScene);
REGISTER_SYSTEM(SubSceneSystem);

namespace {

std::vector<Ref<SubScene>>& Waiting() {
    static std::vector<Ref<SubScene>> waiting;
    return waiting;
}

} // namespace

void SubScene::OnEnable() {
    Waiting().push_back(this);
}

void SubScene::Load(EntityManager& entities) {
    _scene = entities.Create();
    entities.SetName(_scene, Object().Name);
    Baker(entities, _scene).Bake(Object());
}

void SubScene::OnDisable() {
    Entity scene = std::exchange(_scene, {});
    if (!scene || !World::Default) return;
    EntityManager& entities = World::Default->Entities;
    for (auto [entity, tag] : entities.Each<const SceneTag, IncludeDisabled, IncludeTemplates>()) {
        if (tag.Scene == scene) entities.Destroy(entity);
    }
    entities.Destroy(scene);
}

void SubSceneSystem::OnUpdate() {
    // The queue is taken out first, so a sub-scene enabled during a bake waits for the next
    // update. One that was queued twice is loaded once.
    for (const Ref<SubScene>& subScene : std::exchange(Waiting(), {})) {
        if (subScene && subScene->IsRunning() && !subScene->IsLoaded()) subScene->Load(Entities());
    }
}

} // namespace Engine
