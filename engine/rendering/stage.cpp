/*
 * Makes the one stage at first use, and never destroys it.
 */
#include "engine/rendering/stage.h"

namespace Engine {

Stage& MainStage() {
    static Stage& stage = *new Stage;
    return stage;
}

} // namespace Engine
