// For whoever builds a ragdoll: stands on its template, and poses its parts as the hero's model stands.
#pragma once

#include "engine/scenes/actions.h"
#include "simulation/setup/configs/ragdoll_logic_config.h"

namespace Quarvel {

class RagdollSetupHelper final : public Engine::SceneComponent {
public:
    /// What is missing is reported, and left as it is.
    void MatchRagdollToModel();
    ACTIONS(RagdollSetupHelper, MatchRagdollToModel);

    Engine::Ref<Gameplay::Core::Logic::RagdollLogicConfig> LogicConfig;
    FIELDS(RagdollSetupHelper, FIELD_AS(LogicConfig, "_logicConfig"));
};

} // namespace Quarvel
