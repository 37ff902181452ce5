/*
 * Makes driver objects when they are first needed and deletes them while their context lives. A
 * weak pointer to the context tells whether the name still means anything; once it has expired,
 * Ensure makes a new one.
 */
#include "engine/graphics/gpu_object.h"

#include <GLES3/gl3.h>

namespace Engine {

namespace {

struct Calls {
    void (*Make)(GLsizei, GLuint*);
    void (*Delete)(GLsizei, const GLuint*);
};

/// In the order of the kinds.
const Calls CallsOfKinds[] = {{glGenTextures, glDeleteTextures},
                              {glGenBuffers, glDeleteBuffers},
                              {glGenVertexArrays, glDeleteVertexArrays},
                              {glGenFramebuffers, glDeleteFramebuffers},
                              {glGenRenderbuffers, glDeleteRenderbuffers}};

int made = 0;

} // namespace

int GpuObject::Count() {
    return made;
}

bool GpuObject::Ensure(const Context& context) {
    if (!_context.expired()) return false;
    _context = context;
    // A name left from a lost context is still counted.
    if (_name == 0) made++;
    CallsOfKinds[int(_kind)].Make(1, &_name);
    return true;
}

void GpuObject::Release() {
    // A lost context took its objects with it.
    if (!_context.expired()) CallsOfKinds[int(_kind)].Delete(1, &_name);
    if (_name != 0) made--;
    _context.reset();
    _name = 0;
}

} // namespace Engine
