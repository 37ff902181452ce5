/*
 * Writes an aim offset, gameplay tags and a link id into the entity being baked. Tags that mark a
 * target also require an AimTargetAuthoring on the same object.
 */
#include "simulation/setup/authoring/tag_authoring.h"

#include "engine/scenes/baker.h"
#include "simulation/combat/aim_target.h"
#include "simulation/shared/level_data.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(AimTargetAuthoring);
REGISTER_CONTENT(TagAuthoring);
REGISTER_CONTENT(SceneIdLinkAuthoring);

void AimTargetAuthoring::Bake(Baker& baker) {
    baker.Use(Placement::Dynamic);
    baker.Add(AimTargetData{_offset});
}

void TagAuthoring::Bake(Baker& baker) {
    for (EGameplayTag tag : _tags) {
        bool isTarget = tag == EGameplayTag::WeaponTarget || tag == EGameplayTag::AbilityTarget;
        // Throws before the tags are added; an object with other tags, or with none, passes.
        if (isTarget && !Object().Find<AimTargetAuthoring>())
            throw std::logic_error("nobody can aim at a target without an AimTargetAuthoring");
    }
    baker.Add(GameplayTagUtils::CreateTagsInitializationData(_tags));
}

void SceneIdLinkAuthoring::Bake(Baker& baker) {
    // An unlinked entity gets no component at all.
    if (_linkId != 0) baker.Add(SceneObjectLinkedData{_linkId});
}

} // namespace Quarvel::Gameplay::Core::Logic
