// Lets the design's rules ask about the interface (which window is shown, which scene is loaded, whether a
// control is to be seen), and has them evaluated again when window, scene or story dialog change.
#pragma once

#include "client/elements/bind_elements_service.h"
#include "client/gui/scene_service.h"
#include "client/gui/transition_service.h"
#include "client/gui/window_logic.h"
#include "meta/logic/logic_observer_creator.h"

namespace Quarvel {

/// The conditions are answered for as long as the result is kept; the observers go with `reactive`.
[[nodiscard]] Engine::Subscription
RegisterInterfaceRules(Meta::MetaQueries& mechanics, Meta::LogicObserverCreator& reactive,
                       const WindowLogic& windows, const BindElementsService& elements,
                       const SceneService& scenes, const TransitionService& transitions);

/// Holds while no story dialog plays. The game doesn't register it.
Meta::MetaQueries::ConditionProvider DialogChecker(const TransitionService& transitions);

} // namespace Quarvel
