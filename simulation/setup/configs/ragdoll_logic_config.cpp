/*
 * Records the bodies of a ragdoll template in a buffer while baking, and turns that buffer into
 * RagdollChildEntityData when a ragdoll is created. Bake writes the bones, sync ids and
 * attachments of the parts that GetBodyParts yields; Init reads them, gives each part its name and
 * filter, switches it off, prunes its joints and removes the buffer. A template without
 * CharacterNetworkInfo gets no buffer, so Init then stops after the network data.
 */
#include "simulation/setup/configs/ragdoll_logic_config.h"

#include "simulation/basics/entity_names.h"
#include "simulation/physics/default_collision_filter.h"
#include "simulation/setup/authoring/tag_authoring.h"
#include "simulation/setup/body_initialization.h"
#include "simulation/shared/ragdoll_data.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(RagdollLogicConfig);

namespace {

/// A part isn't held to the world.
void KeepJointsBetween(const RagdollChildEntityData& parts, const EntityManager& entities, Entity part) {
    auto* joints = entities.Find<Buffer<QuarvelJointInitializationData>>(part);
    if (!joints) return;
    std::erase_if(*joints, [&](const QuarvelJointInitializationData& joint) {
        if (!joint.BodyPair.EntityA || !joint.BodyPair.EntityB) return true;
        // Only EntityB is looked up, so the list must already hold all the parts when this runs.
        bool isInside = std::any_of(parts.begin(), parts.end(), [&](const BodyPartData& other) {
            return other.Entity == joint.BodyPair.EntityB;
        });
        if (!isInside) throw std::logic_error("a ragdoll is joined to something else");
        return false;
    });
}

} // namespace

void RagdollLogicConfig::Bake(Baker& baker) {
    BaseLogicConfig::Bake(baker);
    baker.Use(Placement::Dynamic);
    baker.Add(SyncEnabledStateTag{});
    baker.Add(EntityUtils::InitialName(Object().Name));
    if (!CharacterNetworkInfo) return;

    auto& parts = baker.AddBuffer<RagdollPartInitializationData>();
    std::map<int, int> syncToBone = CharacterNetworkInfo->RagdollSyncToBoneIdMap();
    for (SceneObject* part : GetBodyParts()) {
        int boneId = CharacterNetworkInfo->GetBoneId(*part);
        // The map leads from sync id to bone, so it is searched by value: with {1: 7, 2: 9}, bone
        // 9 yields sync id 2, and bone 4, which isn't there, yields 0 below.
        auto sync = std::find_if(syncToBone.begin(), syncToBone.end(),
                                 [&](const auto& slot) { return slot.second == boneId; });
        SceneObject* parent = part->Parent();
        // Just the direct parent counts. A part under a plain object without a shape is recorded
        // as unattached, even if there is a body further up.
        bool isAttached = parent && parent->Find<PhysicsShapeAuthoring>();
        parts.push_back({EntityUtils::ConvertToString64Bytes(part->Name), boneId, part == MainPart.Get(),
                         baker.GetEntity(part), baker.GetEntity(isAttached ? parent : nullptr),
                         sync != syncToBone.end() ? sync->first : 0});
    }
    if (Object().FindAllInTree<AimTargetAuthoring>().empty())
        throw std::logic_error("nobody can aim at a ragdoll without an AimTargetAuthoring on a part");
}

std::vector<SceneObject*> RagdollLogicConfig::GetBodyParts() const {
    std::vector<SceneObject*> parts;
    for (SceneObject* part : Object().Tree(Inactive::Skip)) {
        // An object without a shape is passed over silently; a shape without a body is an error in
        // the content, logged and left out of the list.
        if (!part->Find<PhysicsShapeAuthoring>()) continue;
        if (part->Find<PhysicsBodyAuthoring>()) {
            parts.push_back(part);
        } else {
            Log::Error("Ragdoll {0} body parts collection error: body part {1} contains no {2}!",
                       Object().Name, part->Name, "PhysicsBodyAuthoring");
        }
    }
    return parts;
}

bool RagdollLogicConfig::Init(const RagdollConfig::InitData& data, const NewEntity& ragdoll,
                              ILogicComponentStorage&) {
    ragdoll.Add(NetworkData{data.NetworkId});
    ragdoll.Add(LinkToTargetData{data.HeroNetworkId});
    // The parts were copied together with the root, and refer to each other.
    using Parts = Buffer<RagdollPartInitializationData>;
    auto* parts = ragdoll.Manager->Find<Parts>(ragdoll.Entity);
    if (!parts) return true;

    RagdollChildEntityData children;
    for (const RagdollPartInitializationData& part : *parts) {
        ragdoll.Buffer->Add(part.Entity,
                            EntityUtils::InitialName(Object().Name + "_" + part.Name.ToString()));
        ragdoll.Buffer->Add(part.Entity, DefaultCollisionFilterData{PartMaterial->Filter()});
        ragdoll.Buffer->SetDisabled(part.Entity, true);
        children.push_back({part.BoneId, part.IsMainPart, part.Entity, part.AttachedTo, {}, part.SyncId});
    }
    // This needs a second loop: with parts A and B joined A to B, a check of A before B is listed
    // would throw.
    for (const BodyPartData& part : children)
        KeepJointsBetween(children, *ragdoll.Manager, part.Entity);
    ragdoll.Add(std::move(children));
    ragdoll.Buffer->Remove<Parts>(ragdoll.Entity);
    ragdoll.Add(RagdollInitializationData{data.HeroNetworkId, ExplosionIncrementalMultiplier});
    return true;
}

} // namespace Quarvel::Gameplay::Core::Logic
