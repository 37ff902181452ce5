#include "engine/motion/animator.h"

namespace Engine {

REGISTER_CONTENT(Animator);

} // namespace Engine
