// An authored call of a component's action (actions.h), written as one text:
//
//     "Close"                      of the nearest component, on this object or above, that has this action
//     "../Book:ShowPage(2)"        of a component of that object
//     "./Look:PlayState(Pressed)"  a text or an enum's name needs no quotes
//
// An unknown action and an argument that doesn't fit are reported when the content is read.
#pragma once

#include "engine/scenes/scene_component.h"

namespace Engine {

class Call {
public:
    /// Nothing happens when the target is gone. An action whose argument isn't authored gets `given`, which
    /// is JSON: the value of a toggle, say.
    void operator()(std::string_view given = {}) const;
    explicit operator bool() const { return static_cast<bool>(_target); }

    /// The same as reading the text in a field of the holder. Throws when it is wrong.
    static Call Parse(std::string_view text, const SceneComponent& holder);
    /// Lets a target that is IChecked judge the argument, once all is read. Throws when it is wrong.
    void Check() const;

private:
    friend struct Describe<Call>;
    static const ReferenceType AsReference;

    Ref<SceneComponent> _target;
    const Action* _action = nullptr;
    std::string _argument;
};

/// One after the other. A call that fails is logged, and the others are still made.
void Invoke(const std::vector<Call>& calls, std::string_view given = {});

template<>
struct Describe<Call> {
    static constexpr Type Make() {
        return {.Shape = Shape::Reference, .Size = sizeof(Call), .Reference = &Call::AsReference};
    }
};

} // namespace Engine
