/*
 * Creates an entity for each bone of a hero and a keeper entity that holds the list of them. Init
 * lets CreateBones fill the collection and only then adds it to the keeper, to which the hero gets
 * a link. Everything is recorded in the hero's command buffer. A hero with a temporary model or
 * none still gets its keeper, with an empty list.
 */
#include "foundation/characters/character.h"
#include "foundation/configs/player_configs.h"
#include "foundation/settings/authored.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/basics/entity_names.h"
#include "simulation/framework/logic_config.h"
#include "simulation/heroes/character_animation.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A hero with bones that the simulation moves: each becomes an entity below the hero.
class BonesAuthoring : public BaseLogicAuthoring, public Authored {
public:
    Ref<BaseCharacterInfo> CharacterNetworkInfo;
    FIELDS(BonesAuthoring, CharacterNetworkInfo);

    void Init(const NewEntity& hero) override {
        auto* config = Object().Find<HeroConfig>();
        BonesCollectionData bones{.MainEntity = hero.Entity};
        if (CharacterNetworkInfo) {
            bones.PositionOffset.y = config ? config->SkeletonVerticalOffset() : 0;
            if (!CharacterNetworkInfo->IsTemporaryModel()) CreateBones(hero, bones);
        } else {
            Log::Error("Character {0} has no network info assigned!", Object().Name);
        }
        Entity keeper = EntityCreationUtils::CreateEntity(hero.Scene(), *hero.Buffer);
        hero.Buffer->Add(keeper, bones);
        // Without a HeroConfig the name is just "_bones".
        hero.Buffer->Add(keeper, EntityNameInitializationData{(config ? Object().Name : "") + "_bones"});
        hero.Add(BoneKeeperEntityData{keeper});
    }

private:
    void CreateBones(const NewEntity& hero, BonesCollectionData& bones) {
        BaseCharacterInfo& model = *CharacterNetworkInfo;
        BoneTransforms transforms = model.CollectBoneTransforms();
        // Only logged: the loop below then has nothing to do, and the hero ends up with an empty
        // collection.
        if (transforms.empty()) Log::Error("Character {0} has no suitable bone transforms!", Object().Name);

        glm::quat mainAdjustment = Math::Identity;
        std::map<int, glm::quat> adjustments;
        // Both adjustments start out neutral, so bones get the identity if the model fills in
        // nothing.
        bones.UseRotationAdjustment = model.TryGetBoneAdjustments(mainAdjustment, adjustments);

        std::unordered_map<const SceneObject*, Entity> created;
        for (const auto& [id, transform] : transforms) {
            Entity bone = EntityCreationUtils::CreateEntity(hero.Scene(), *hero.Buffer,
                                                            EntityCreationUtils::ComponentFlags::Dynamic);
            // Only bones created so far can be found, so parents have to come before their
            // children in the list. A bone whose parent isn't among them hangs directly below the
            // hero.
            auto parent = created.find(transform->Parent());
            hero.Buffer->Add(bone, Parent{parent != created.end() ? parent->second : hero.Entity});
            hero.Buffer->Add(bone,
                             EntityNameInitializationData{fmt::format("bone_{0}_{1}", id, transform->Name)});
            created[transform.Get()] = bone;
            if (transform.Get() == model.BonesRoot()) bones.RootBone = bone;
            if (transform.Get() == model.MainBone()) bones.MainBone = bone;

            auto own = adjustments.find(id);
            // The bone's own adjustment acts first and the main one after it; the order matters,
            // as rotations don't commute. Bones without their own get the main one alone.
            glm::quat adjustment = own != adjustments.end() ? mainAdjustment * own->second : mainAdjustment;
            bones.Bones.Add({model.HasSyncBone(id), id, bone, adjustment});
        }
    }
};
REGISTER_CONTENT(BonesAuthoring);

} // namespace Quarvel::Gameplay::Core::Logic
