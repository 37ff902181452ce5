// An ability that costs its hero health.
#pragma once

namespace Quarvel::Gameplay::Core::Logic {

struct DamageSelfAbilityData {};

} // namespace Quarvel::Gameplay::Core::Logic
