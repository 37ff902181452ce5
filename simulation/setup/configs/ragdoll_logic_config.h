// A hero's ragdoll: every body below the template's root is a part of it. The parts stay switched off until
// the hero falls.
#pragma once

#include "engine/physics/physics_authoring.h"
#include "foundation/characters/character.h"
#include "foundation/configs/player_configs.h"
#include "foundation/settings/authored.h"
#include "simulation/framework/logic_config.h"

namespace Quarvel::Gameplay::Core::Logic {

class RagdollLogicConfig : public BaseLogicConfig<RagdollConfig::InitData>, public Authored {
public:
    Ref<BaseCharacterInfo> CharacterNetworkInfo; ///< knows which bone a part stands for
    Ref<SceneObject> MainPart;
    Ref<PhysicsMaterialTemplate> PartMaterial; ///< says whom the parts collide with
    /// What each further part takes of an explosion that hits the ragdoll.
    float ExplosionIncrementalMultiplier = 0;
    FIELDS(RagdollLogicConfig, CharacterNetworkInfo, MainPart,
           FIELD_AS(PartMaterial, "_physicsMaterialTemplate"), ExplosionIncrementalMultiplier);

    void Bake(Baker& baker) override;
    /// In the order of the tree.
    std::vector<SceneObject*> GetBodyParts() const;

protected:
    bool Init(const RagdollConfig::InitData& data, const NewEntity& ragdoll,
              ILogicComponentStorage&) override;
};

} // namespace Quarvel::Gameplay::Core::Logic
