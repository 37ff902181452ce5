// Small trials of arithmetic and of layouts, whose results go to the log.
#pragma once

#include <map>

#include "engine/scenes/scene_object.h"

namespace Quarvel {

/// Turns the object towards some points, by way of Euler angles and directly. Then it is put back.
void CompareLookRotations(Engine::SceneObject& object);

/// Values over time as one list of entries, against a list of times beside a map.
class TimeListExperiment {
public:
    /// It goes on with what earlier calls have left.
    void TimeInsertions();
    void TimeLookUps();

private:
    struct Entry {
        int Time;
        double Value;
    };
    /// Places in the list.
    struct Step {
        std::size_t Next;
        std::optional<std::size_t> Previous;
    };

    void FillEntries(int count, int timeLimit);
    void FillTimes(int count, int timeLimit);
    template<class List, class TimeOf>
    std::optional<Step> Interpolate(List& list, TimeOf timeOf, float time);

    std::vector<Entry> _entries;
    std::vector<int> _times;
    std::map<int, double> _values;
    int _lastInterpolatedTime = 0;
};

} // namespace Quarvel
