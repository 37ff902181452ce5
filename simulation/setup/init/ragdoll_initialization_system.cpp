/*
 * Ties ragdolls to their heroes and makes the main body part take the place of the spawned root.
 * It works in three passes over all ragdolls: the first links root, parts and owner, the second
 * moves the root's data to the main part and destroys the root, and the third marks which part can
 * be targeted. Each pass finds its ragdolls by components that the one before has added or moved,
 * so their order matters. Network ids reach the remaining parts through a command buffer, after
 * the passes are done.
 */
#include "simulation/basics/entity_creation.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/health_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/physics/velocity_change.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Links each ragdoll with its hero. The spawned root goes: from then on the main part is the root.
class RagdollInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        for (auto [root, data] : Entities().Each<const RagdollInitializationData, IncludeDisabled>()) {
            ProcessRagdollInitializationData(root, data);
            Entities().Remove<RagdollInitializationData>(root);
        }
        // A ragdoll whose owner wasn't found has no RagdollImmutableData, so neither this pass nor
        // the next one sees it.
        for (auto [root, master, ragdoll] :
             Entities().Each<const MasterEntityData, const RagdollImmutableData, IncludeDisabled>())
            TransformMainPartToRoot(root, master.Entity, ragdoll.MainPart);
        // After a successful move the entity called root here is the main part, which now holds
        // the network data, the ragdoll data and the list of parts.
        for (auto [root, ragdoll, network] :
             Entities().Each<const RagdollImmutableData, const NetworkData, IncludeDisabled>())
            CreateRetargetData(Entities().Get<RagdollChildEntityData>(root), ragdoll.MainPart, network);
    }

    void ProcessRagdollInitializationData(Entity root, const RagdollInitializationData& data) {
        Entity owner = FindOwner(data.ParentNetworkId);
        if (!owner) {
            Log::Error("Failed to initialize ragdoll: no owner entity with {0} network id found",
                       data.ParentNetworkId);
            return;
        }
        Entities().Add(root, MasterEntityData{owner});
        EntityCreationUtils::AddSwitchedOff<EnabledStateTag>(Entities(), root);
        Entity mainPart;
        for (const BodyPartData& part : Entities().GetOrAdd<RagdollChildEntityData>(root)) {
            EntityCreationUtils::AddSwitchedOff<EnabledStateTag>(Entities(), part.Entity);
            // Both the master and the hp dependency of a part name the hero, not the ragdoll's
            // root, so they stay right when the root is destroyed.
            Entities().Add(part.Entity, MasterHpData{true, owner});
            Entities().Add(part.Entity,
                           HpData{.Hp = 100,
                                  .MaxHp = 100,
                                  .DependentEntity = {HpDependencyType::RetargetCompletely, owner}});
            // The root entered here and in the owner's RagdollEntityData is provisional:
            // TransformMainPartToRoot replaces both with the main part.
            Entities().Add(part.Entity, RagdollPartData{root, part.AttachedTo});
            if (part.IsMainPart) mainPart = part.Entity;
        }
        Entities().Add(root, RagdollImmutableData{mainPart, data.ExplosionIncrementalMultiplier});
        Entities().Add(owner, RagdollEntityData{root});
    }

    Entity FindOwner(int networkId) {
        for (auto [entity, network] : Entities().Each<const NetworkData, IncludeDisabled>()) {
            if (network.Id == networkId) return entity;
        }
        // An empty entity tells the caller that no one has this id.
        return {};
    }

    void TransformMainPartToRoot(Entity root, Entity owner, Entity mainPart) {
        // Both checks come before anything is moved, so a ragdoll that fails them keeps its old
        // root and its links to it.
        if (!mainPart) {
            Log::Error("Ragdoll main part transform failed: ragdoll {0} has no main part assigned!",
                       EntityUtils::GetDebugName(Entities(), root));
            return;
        }
        if (!Entities().Has<NetworkData>(root)) {
            Log::Error("Ragdoll main part transform failed: missing components!\n NetworkData is False\n "
                       "MasterEntityData is True\n RagdollChildEntityData is True");
            return;
        }
        Move<NetworkData, MasterEntityData, RagdollImmutableData, LinkToTargetData>(root, mainPart);
        EntityCreationUtils::AddSwitchedOff<EnabledStateTag>(Entities(), mainPart);
        if (Entities().Has<SyncEnabledStateTag>(root)) Entities().Add<SyncEnabledStateTag>(mainPart);
        Entities().Add<SyncPositionTag>(mainPart);
        Entities().Add<SyncRotationTag>(mainPart);

        // A copy, because the list is still needed while the root that holds the original is being
        // destroyed.
        RagdollChildEntityData parts = Entities().Get<RagdollChildEntityData>(root);
        Entities().Add(mainPart, parts);
        Entities().Add(owner, RagdollEntityData{mainPart});
        Entities().GetOrAdd<Buffer<VelocityChangeData>>(owner);
        auto& followers = Entities().GetOrAdd<Buffer<VelocityDependentEntity>>(owner);
        for (const BodyPartData& part : parts) {
            // Without this the parts would go on naming an entity that is about to be destroyed.
            Entities().Get<RagdollPartData>(part.Entity).Root = mainPart;
            followers.push_back({part.Entity});
        }
        DestroyAlone(root, parts);
    }

    template<class... Ts>
    void Move(Entity from, Entity to) {
        (Entities().Add(to, Entities().Get<Ts>(from)), ...);
    }

    /// Whatever else the template had goes with the root, but not the parts.
    void DestroyAlone(Entity root, const RagdollChildEntityData& parts) {
        if (auto* group = Entities().Find<Buffer<LinkedEntity>>(root)) {
            // Destroying the root takes its linked group along, so the parts have to leave the
            // group first. The main part is among them.
            std::erase_if(*group, [&](const LinkedEntity& linked) {
                return std::any_of(parts.begin(), parts.end(),
                                   [&](const BodyPartData& part) { return part.Entity == linked.Part; });
            });
        }
        Entities().Destroy(root);
    }

    /// One part can be aimed at; all go by the ragdoll's network id. They get it at the end of the step, so
    /// that whoever looks for the id meanwhile finds the root.
    void CreateRetargetData(const RagdollChildEntityData& parts, Entity mainPart,
                            const NetworkData& network) {
        // The first part with AimTargetData becomes the target, and the main part stands in if
        // there is none. With head, chest and leg, of which only the chest has that data, the
        // chest gets the two target tags, and head and leg get AimIgnoreTag.
        Entity target = mainPart;
        for (const BodyPartData& part : parts) {
            if (!Entities().Has<AimTargetData>(part.Entity)) continue;
            target = part.Entity;
            break;
        }
        CommandBuffer& commands = CreateCommandBuffer();
        for (const BodyPartData& part : parts) {
            commands.Add(part.Entity, network);
            // If there is neither an aimable part nor a main part, target is empty and every part
            // gets the target tags.
            if (target && part.Entity != target) {
                commands.Add<AimIgnoreTag>(part.Entity);
            } else {
                commands.Add<WeaponTargetTag>(part.Entity);
                commands.Add<AbilityTargetTag>(part.Entity);
            }
        }
    }
};
REGISTER_SYSTEM(RagdollInitializationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
