/*
 * Puts projectors on the stage, and describes what one covers as an orthographic view.
 */
#include "engine/rendering/projector.h"

#include "engine/rendering/stage.h"

namespace Engine {

REGISTER_CONTENT(Projector);

void Projector::OnEnable() {
    MainStage().Projectors.Enter(*this);
}

// A size of 0 would mean perspective to View, hence the lower limit.
View Projector::View() const {
    return {.Position = Object().Position(),
            .Rotation = Object().Rotation(),
            .OrthographicSize = std::max(OrthographicSize, 1e-3f),
            .Near = 0,
            .Far = Far};
}

} // namespace Engine
