// The parameters that an animation controller declares. Ids are never given twice, so whatever refers to a
// deleted parameter can be told by its id.
#pragma once

#include "engine/scenes/assets.h"
#include "foundation/characters/animation_parameters.h"

namespace Quarvel::Gameplay::Core::Logic {

struct QuarvelAnimationParameterSet : Engine::Asset {
    static constexpr int VALUE_NONE = -1;

    struct AnimationParameterDescription {
        int Id = 0;
        EAnimationParameterType Type = EAnimationParameterType::None;
        std::string Name;
        FIELDS(AnimationParameterDescription, Id, Type, Name);
    };

    int _nextId = 0;
    std::vector<AnimationParameterDescription> Parameters;
    FIELDS(QuarvelAnimationParameterSet, _nextId, Parameters);

    AnimationParameterDescription CreateNewParameter() { return {.Id = _nextId++}; }
    /// The first description with the id, or null.
    const AnimationParameterDescription* Find(int id) const;
    bool Contains(int id) const { return Find(id) != nullptr; }
    /// "None" when there is none.
    std::string GetName(int id) const;
    int GetId(std::string_view name) const;

    /// The id if the set has it, else VALUE_NONE. For references to parameters when another set is assigned.
    static int Keep(const QuarvelAnimationParameterSet* set, int id);
};

} // namespace Quarvel::Gameplay::Core::Logic
