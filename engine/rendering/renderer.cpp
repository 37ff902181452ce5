#include "engine/rendering/renderer.h"

namespace Engine {

REGISTER_CONTENT(Renderer);
REGISTER_CONTENT(MeshRenderer);
REGISTER_CONTENT(Animator);

} // namespace Engine
