/*
 * Registers the ParticleStorage asset as content, and does nothing else.
 */
#include "client/services/particles/particle_storage.h"

namespace Quarvel {

REGISTER_CONTENT(ParticleStorage);

} // namespace Quarvel
