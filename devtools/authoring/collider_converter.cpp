/*
 * Replaces imported colliders by physics shapes of the static category. Convert walks the tree
 * from its own object, adds a matching shape beside each collider that qualifies, and retires that
 * collider, then itself.
 */
#include "devtools/authoring/collider_converter.h"

#include "engine/core/log.h"
#include "engine/scenes/scene.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(ImportedCollider);
REGISTER_CONTENT(ImportedSphereCollider);
REGISTER_CONTENT(ImportedBoxCollider);
REGISTER_CONTENT(ImportedCapsuleCollider);
REGISTER_CONTENT(ImportedMeshCollider);
REGISTER_CONTENT(ColliderToPhysicsShapeConverter);

namespace {

constexpr int StaticCategory = 1;

/// A template keeps its components, and a scene does until the frame ends.
void Retire(SceneComponent& component) {
    // Switching off comes first because the component may outlive this call. ConvertTree skips
    // colliders that are off, so another pass makes no second shape.
    component.SetEnabled(false);
    if (component.Object().Scene()) Destroy(component);
}

void AddShapeFor(const ImportedCollider& collider) {
    auto add = [&](PhysicsShapeType type) -> PhysicsShapeAuthoring& {
        auto& shape = collider.Object().Add<PhysicsShapeAuthoring>();
        shape.Shape = type;
        shape.Center = collider.Center;
        shape.BelongsTo = decltype(shape.BelongsTo)(StaticCategory);
        return shape;
    };
    if (auto* sphere = dynamic_cast<const ImportedSphereCollider*>(&collider)) {
        add(PhysicsShapeType::Sphere).Radius = sphere->Radius;
    } else if (auto* box = dynamic_cast<const ImportedBoxCollider*>(&collider)) {
        add(PhysicsShapeType::Box).Size = box->Size;
    } else if (auto* capsule = dynamic_cast<const ImportedCapsuleCollider*>(&collider)) {
        PhysicsShapeAuthoring& shape = add(PhysicsShapeType::Capsule);
        shape.Radius = capsule->Radius;
        shape.Height = capsule->Height;
        // An unturned shape lies along y, so direction 1 needs no rotation. Direction 2 is turned
        // by 90 about x to lie along z, and direction 0 by 90 about z to lie along x.
        shape.Rotation = {capsule->Direction == 2 ? 90 : 0, 0, capsule->Direction == 0 ? 90 : 0};
    } else if (auto* mesh = dynamic_cast<const ImportedMeshCollider*>(&collider)) {
        PhysicsShapeAuthoring& shape = add(PhysicsShapeType::Mesh);
        shape.Vertices = mesh->Vertices;
        shape.Indices = mesh->Indices;
    } else {
        Log::Error("Unknown collider type: {0}", collider.TypeInfo().Name);
    }
}

} // namespace

void ColliderToPhysicsShapeConverter::Convert() {
    ConvertTree(Object());
    Retire(*this);
}

void ColliderToPhysicsShapeConverter::ConvertTree(SceneObject& object) const {
    // Children come before the layer check, so an object on another layer is itself left out but
    // does not keep its children from being converted.
    if (_includeChildren)
        for (const auto& child : object.Children())
            ConvertTree(*child);
    if (object.Layer != StaticLayer) return;
    for (ImportedCollider* collider : object.FindAll<ImportedCollider>()) {
        if (!collider->IsEnabled() || collider->IsTrigger) continue;
        AddShapeFor(*collider);
        Retire(*collider);
    }
}

} // namespace Quarvel
