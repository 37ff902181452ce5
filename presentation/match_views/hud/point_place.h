// Places that a point may move to, and that everybody knows by their look.
#pragma once

#include "engine/scenes/scene_component.h"
#include "engine/ui/figure.h"

namespace Quarvel {

class MatchFacade;

/// Stands at the place, in the look of a level.
class PointPlace : public Engine::SceneComponent {
public:
    Engine::Ref<Engine::Ui::Sprite> Emblem;
    std::string Call;           ///< the text that sends players there
    Engine::Color Light, Floor; ///< while nobody holds it
    FIELDS(PointPlace, Emblem, Call, Light, Floor);

    /// Where the point is now; null in levels whose places are all alike.
    static const PointPlace* Current(const MatchFacade& facade);
};

} // namespace Quarvel
