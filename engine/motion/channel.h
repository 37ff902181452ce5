// The values of a scene object by name, as content sets and moves them: "Scale", "Alpha", "Image.Top",
// "_Power". README.md lists them.
#pragma once

#include <functional>

#include "engine/motion/words.h"

namespace Engine {

/// Up to four numbers, or a colour, as they were written.
struct Amount {
    glm::vec4 Numbers{0};
    int Count = 0;

    static Amount Read(Words& words);
    /// One number stands for all; of several, those that aren't given stay as they are in `base`.
    glm::vec4 Over(glm::vec4 base) const;
};

/// A value that is made of numbers. Get and Set may be called only while the target is there.
struct Channel {
    Ref<Referable> Target;
    int Width = 1;
    std::function<glm::vec4()> Get;
    std::function<void(const glm::vec4&)> Set;
    bool IsAngle = false; ///< degrees

    /// Throws when the object has nothing of that name, or it isn't made of numbers.
    static Channel Of(SceneObject& object, std::string_view name);
    /// Throws for more numbers than it has.
    void Check(const Amount& amount) const;
};

/// Gives what sets a channel, or any other field, to the rest of the words. Throws when they don't fit. The
/// call does nothing once its target is gone.
std::function<void()> Assignment(SceneObject& object, std::string_view name, Words& words);

/// By its class's name. Throws when the object has none.
SceneComponent& ComponentNamed(SceneObject& object, std::string_view type);

} // namespace Engine
