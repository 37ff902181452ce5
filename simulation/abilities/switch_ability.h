// An ability that exchanges other abilities of its hero, one or more pairs at once.
#pragma once

#include "simulation/basics/animation_requests.h"

namespace Quarvel::Gameplay::Core::Logic {

/// As authored, until the first step has found the abilities.
struct SwitchAbilityInitializationData {
    struct AbilityIdPair {
        int FirstAbilityId = 0;
        int SecondAbilityId = 0;
        FIELDS(AbilityIdPair, FirstAbilityId, SecondAbilityId);
    };

    float SwitchDuration = 0; ///< seconds
    FixedList<AbilityIdPair, 7> AbilityIds;
    Logic::AnimationData AnimationData;
};

/// Of each pair one ability is in play.
struct SwitchAbilityImmutableData {
    struct AbilityEntityPair {
        Entity FirstAbility;
        Entity SecondAbility;
    };

    float SwitchDuration = 0;
    FixedList<AbilityEntityPair, 3> AbilityEntities;
    Logic::AnimationData AnimationData; ///< for the hero, at the exchange
};
struct SwitchAbilityDynamicData {
    int PlayerNetworkId = NetworkData::NO_NETWORK_ID;
    bool IsActualSwitchHappened = false;
    float SwitchTimeLeft = 0; ///< seconds
};

} // namespace Quarvel::Gameplay::Core::Logic
