// The current values of one character's animation parameters. The game writes them; the layers of the running
// controller read them and consume the triggers.
#pragma once

#include <deque>

#include "foundation/characters/animation_controller.h"
#include "simulation/animation/parameter_set.h"

namespace Quarvel::Gameplay::Core::Logic {

class QuarvelAnimationRuntimeParameters {
public:
    using Key = AnimationParameterKey;

    /// Without a set there are no parameters.
    explicit QuarvelAnimationRuntimeParameters(const QuarvelAnimationParameterSet* set);
    QuarvelAnimationRuntimeParameters(const QuarvelAnimationRuntimeParameters&) = delete;

    bool HasParameter(Key key) const { return Find(key) != nullptr; }
    /// -1 when there is none.
    int GetParameterId(Key key) const;
    /// None when there is none.
    EAnimationParameterType GetParameterType(Key key) const { return Get(key).Type; }
    /// The member that the parameter is named after, or None.
    EAnimationParameter GetParameterName(int id) const;
    /// As authored.
    std::string GetName(int id) const;

    // Setters report a parameter that is missing or of another type and change nothing.
    void SetTrigger(Key key);
    void ResetTrigger(Key key);
    void SetBool(Key key, bool value);
    void SetInt(Key key, int value);
    void SetFloat(Key key, float value);

    // Readers give false or 0 for a missing parameter and don't look at its type.
    bool IsTriggerSet(Key key) const { return Get(key).ValueBool; }
    bool GetBool(Key key) const { return Get(key).ValueBool; }
    int GetInt(Key key) const { return Get(key).ValueInt; }
    float GetFloat(Key key) const { return Get(key).ValueFloat; }

    /// Grows with every real change of a value, so that layers look at their transitions only when something
    /// is new.
    unsigned ChangesCount() const { return _changesCount; }

private:
    struct ParameterData {
        int Id = 0;
        EAnimationParameterType Type = EAnimationParameterType::None;
        std::string Name;
        bool ValueBool = false;
        int ValueInt = 0;
        float ValueFloat = 0;
    };

    const ParameterData* Find(Key key) const;
    const ParameterData& Get(Key key) const;
    template<class T>
    void Set(Key key, EAnimationParameterType type, T ParameterData::*value, T newValue);

    const QuarvelAnimationParameterSet* _immutableData;
    std::deque<ParameterData> _parameters; // a deque, since the map points into it
    std::unordered_map<Key, ParameterData*> _parametersByKey;
    bool _hasTwins = false; ///< two with one id, of which the later one holds
    unsigned _changesCount = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
