// General things that content can say of an entity.
#include "engine/ecs/transform.h"
#include "simulation/basics/entity_names.h"
#include "simulation/framework/component_authoring.h"

namespace Quarvel::Gameplay::Core::Logic {

class EntityNameAuthoring : public SceneComponent {
    bool HasCustomName = false;
    std::string CustomName; ///< else it is called as its object

    void Bake(Baker& baker) override {
        const std::string& name = HasCustomName ? CustomName : Object().Name;
        baker.Add(EntityUtils::InitialName(name));
    }

    FIELDS(EntityNameAuthoring, HasCustomName, CustomName);
};
REGISTER_CONTENT(EntityNameAuthoring);

class EntityAutomaticNameAuthoring : public SceneComponent {
    void Bake(Baker& baker) override { baker.Add(EntityUtils::InitialName(Object().Name)); }
};
REGISTER_CONTENT(EntityAutomaticNameAuthoring);

/// The entity is hidden from all systems until it is switched on.
class StartDisabledAuthoring : public MarkerAuthoring<Placement::None, Disabled> {};
REGISTER_CONTENT(StartDisabledAuthoring);

/// The entity stands where its object stands, whatever it lies below.
class LocalToWorldAuthoring : public SceneComponent {
    void Bake(Baker& baker) override {
        baker.Use(Placement::Dynamic);
        baker.Add(LocalTransform{Object().Position(), 1, Object().Rotation()});
        baker.Add<LocalToWorld>();
    }
};
REGISTER_CONTENT(LocalToWorldAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
