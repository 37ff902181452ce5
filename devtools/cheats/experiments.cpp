/*
 * Logs how two ways of doing the same thing compare. CompareLookRotations prints the rotations
 * they give; TimeListExperiment prints the seconds they take, as variant 1 for a list of entries
 * and variant 2 for a list of times with a map of values. The Fill methods supply random data,
 * LogDuration measures, and Interpolate is one template for both layouts.
 */
#include "devtools/cheats/experiments.h"

#include <chrono>

#include "engine/core/log.h"
#include "engine/math/rotation.h"
#include "engine/random/random.h"

namespace Quarvel {

using namespace Engine;

namespace {

// Seen from (5, 7, 2), where each trial starts, some lie below y = 7 and others above, and the
// distances run from a few units to over twenty thousand.
constexpr glm::vec3 LookTargets[] = {{10, 20, 30},
                                     {6.3f, 0.4f, 11},
                                     {2.5f, 1.8f, 0.2f},
                                     {124.545f, 501.8f, 728.2f},
                                     {232.345f, 0.8f, 9.2f},
                                     {243.175f, 112.248f, 246.242f},
                                     {23246.5f, 12346.8f, 324.2f}};

std::string VectorText(glm::vec3 vector) {
    return fmt::format("({0:.2f}, {1:.2f}, {2:.2f})", vector.x, vector.y, vector.z);
}

double AnyValue() {
    // A multiple of 1 / 2^30, which a double holds exactly.
    return Random::Range(0, 1 << 30) / double(1 << 30);
}

/// By the machine's clock: the frame's stands still.
void LogDuration(int variant, FunctionRef<void()> work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    Log::Plain("Time variant {0} = {1}", variant,
               std::chrono::duration<float>(std::chrono::steady_clock::now() - start).count());
}

} // namespace

void CompareLookRotations(SceneObject& object) {
    const glm::vec3 position = object.LocalPosition;
    const glm::quat rotation = object.LocalRotation;
    auto turn = [&](const char* name, const glm::vec3& target, bool byAngles) {
        // Each trial starts from the same pose, so that none depends on where the one before has
        // left the object.
        object.SetPosition({5, 7, 2});
        object.SetRotation(Math::FromEuler({5, 1, 7}));
        // For the first target the direction is (10, 20, 30) - (5, 7, 2) = (5, 13, 28).
        const glm::quat look = Math::LookRotation(target - object.Position());
        object.SetRotation(byAngles ? Math::FromEuler(Math::ToEuler(look)) : look);
        Log::Plain("{0} {1};{2}", name, VectorText(object.Position()),
                   VectorText(Math::ToEuler(object.Rotation())));
    };
    for (const glm::vec3& target : LookTargets) {
        turn("My", target, true);
        turn("LookAt", target, false);
    }
    object.LocalPosition = position;
    object.LocalRotation = rotation;
}

void TimeListExperiment::FillEntries(int count, int timeLimit) {
    for (int i = 0; i < count; i++)
        _entries.push_back({Random::Range(1, timeLimit), AnyValue()});
    // Interpolate needs the oldest entry in front. Equal times keep the order in which they were
    // drawn.
    std::ranges::stable_sort(_entries, {}, &Entry::Time);
}

// Equal times stay in _times as often as they are drawn, while _values keeps one value for each,
// the last: drawing 7, 3, 7 gives three times and two values.
void TimeListExperiment::FillTimes(int count, int timeLimit) {
    for (int i = 0; i < count; i++)
        _values[_times.emplace_back(Random::Range(1, timeLimit))] = AnyValue();
    std::ranges::sort(_times);
}

void TimeListExperiment::TimeInsertions() {
    FillEntries(20, 100);
    LogDuration(1, [this] {
        for (int i = 0; i < 1000; i++) {
            const Entry entry{Random::Range(1, 100), AnyValue()};
            auto place = std::ranges::find_if(_entries, [&](Entry other) { return other.Time < entry.Time; });
            if (place != _entries.end()) _entries.insert(place, entry);
        }
    });
    FillTimes(20, 100);
    LogDuration(2, [this] {
        for (int i = 0; i < 1000; i++) {
            const Entry entry{Random::Range(1, 100), AnyValue()};
            auto place = std::ranges::find_if(_times, [&](int other) { return other < entry.Time; });
            if (place == _times.end()) continue;
            _times.insert(place, entry.Time);
            _values[entry.Time] = entry.Value;
        }
    });
}

// Finds the first place at or after `time`, and the one before it to blend from. With times 100
// and 140, time 120 gives Next 1 and Previous 0. With 100 and 180 it gives nothing, as 180 isn't
// below 120 + 50.
template<class List, class TimeOf>
std::optional<TimeListExperiment::Step> TimeListExperiment::Interpolate(List& list, TimeOf timeOf,
                                                                        float time) {
    // std::invoke takes a pointer to a member, such as &Entry::Time, as well as a function object
    // like std::identity.
    auto at = [&](std::size_t index) { return std::invoke(timeOf, list[index]); };
    while (!list.empty() && at(0) < time - 500) {
        // The value has to go first, since its key is read from the front of the list.
        if constexpr (std::is_same_v<List, decltype(_times)>) _values.erase(at(0));
        list.erase(list.begin());
    }
    // For an empty list `last` wraps round, so emptiness is tested before at(last). At or past the
    // newest time there is nothing to blend towards, and the step has no Previous.
    if (std::size_t last = list.size() - 1;
        !list.empty() && time >= at(last) && at(last) >= _lastInterpolatedTime) {
        _lastInterpolatedTime = at(last);
        return Step{last, {}};
    }
    for (std::size_t i = 0; i < list.size() && at(i) < time + 50; i++) {
        // Places before the last step's time are passed over, so _lastInterpolatedTime doesn't go
        // back.
        if (at(i) < time || at(i) < _lastInterpolatedTime) continue;
        if (i == 0) break;
        _lastInterpolatedTime = at(i);
        return Step{i, i - 1};
    }
    return {};
}

void TimeListExperiment::TimeLookUps() {
    _entries.clear();
    _times.clear();
    _values.clear();
    [[maybe_unused]] volatile double read = 0; // or nothing would be timed
    FillEntries(50, 500);
    LogDuration(1, [&] {
        // About 5000 look-ups. `time - 500` stays below zero and the times start at 1, so
        // Interpolate trims nothing from the list here.
        for (float time = 0; time < 500; time += 0.1f)
            if (auto step = Interpolate(_entries, &Entry::Time, time); step && step->Previous)
                read = _entries[*step->Previous].Value;
    });
    FillTimes(50, 500);
    LogDuration(2, [&] {
        for (float time = 0; time < 500; time += 0.1f) {
            auto step = Interpolate(_times, std::identity(), time);
            if (step) read = _values.at(_times[step->Next]);
            if (step && step->Previous) read = _values.at(_times[*step->Previous]);
        }
    });
}

} // namespace Quarvel
