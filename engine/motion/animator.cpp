/*
 * Plays the states of an AnimatorController one at a time, each with a fade from the one before.
 * Every frame Advance loads the controller if its path changed, takes the waiting triggers, moves
 * the clip on and goes to Next when it ends. An empty _name means no state, and a name that is set
 * implies a loaded _controller, so _name is tested again after listeners were called.
 */
#include "engine/motion/animator.h"

#include "engine/core/log.h"
#include "engine/time/frame_loop.h"

namespace Engine {

REGISTER_CONTENT(AnimatorController);
REGISTER_CONTENT(Animator);

void Animator::OnEnable() {
    _eachFrame = MainLoop().On(Phase::Motion, [this] { Advance(); });
}

void Animator::OnDisable() {
    _eachFrame = {};
    // An empty optional equals no path, so the first Advance after OnEnable loads afresh, even
    // with the same Controller.
    _loadedPath.reset();
    _name.clear();
    Triggers.clear();
}

void Animator::Load() {
    // Set before loading, so a missing controller is logged once and not every frame.
    _loadedPath = Controller;
    _controller = Controller.empty() ? nullptr : Assets::Load<AnimatorController>(Controller);
    if (!_controller && !Controller.empty())
        Log::Error("{}: there is no controller {}", Object().Path(), Controller);
    _bound.clear();
    _head = {};
    _name.clear();
    if (_controller && !_controller->States.empty()) Enter(_controller->States.begin()->first);
}

// Whoever is told something may switch the animator off; it then has no state.
void Animator::Advance() {
    if (_loadedPath != Controller) Load();
    TakeTriggers();
    if (_name.empty()) return;

    const AnimatorState& state = _controller->States.at(_name);
    double seconds = MainLoop().Clock.DeltaTime;
    // Kept from before the step, so the end is told only in the frame that reaches it.
    bool hadEnded = _head.HasMoved && _head.HasEnded();
    _age += seconds;
    // An age below Fade also rules out a division by 0. With a Fade of 0.4, an age of 0.1 is a
    // quarter of the way.
    float weight =
        _age < state.Fade && _fading.Clip ? Evaluate(Ease::InOutSine, float(_age) / state.Fade) : 1;
    if (weight < 1) {
        _fading.Time += seconds;
        _fading.Show();
    }
    _head.Advance(seconds * state.Speed, weight);
    Tell(&IAnimatorBehaviour::OnStateUpdate);

    if (hadEnded || !_head.HasEnded() || _name.empty()) return;
    ClipEnded(std::string(_name));
    if (!state.Next.empty() && !_name.empty()) Enter(state.Next);
}

void Animator::TakeTriggers() {
    // The list is emptied first: triggers that listeners add meanwhile, and known ones that don't
    // fit yet, wait in it for the next frame.
    for (const std::string& trigger : std::exchange(Triggers, {})) {
        if (_name.empty()) return;
        bool isKnown = false;
        auto fitting = std::ranges::find_if(_controller->States, [&](const auto& entry) {
            const auto& [name, state] = entry;
            if (trigger != (state.Trigger.empty() ? name : state.Trigger)) return false;
            isKnown = true;
            return (state.From.empty() || std::ranges::count(state.From, _name)) &&
                   std::ranges::all_of(state.When,
                                       [&](auto& wanted) { return Integers[wanted.first] == wanted.second; });
        });
        if (fitting != _controller->States.end())
            Enter(fitting->first);
        else if (!isKnown)
            Log::Warning("{} has no trigger {}", Controller, trigger);
        else if (!std::ranges::count(Triggers, trigger))
            Triggers.push_back(trigger);
    }
}

void Animator::Enter(const std::string& name) {
    const AnimatorState& state = _controller->States.at(name);
    // Told while _name is still the old state; on the first entry after Load it is empty and
    // nobody is told.
    Tell(&IAnimatorBehaviour::OnStateExit);
    if (!IsRunning()) return;
    std::shared_ptr<Playback>& clip = _bound[name];
    if (!clip) Log::Guard([&] { clip = Bind(state); });
    // The outgoing clip becomes the one that fades; one still fading from before is dropped.
    _fading = std::exchange(_head, {clip, clip ? clip->Start : 0});
    _name = name;
    _age = 0;
    Tell(&IAnimatorBehaviour::OnStateEnter);
}

std::unique_ptr<Playback> Animator::Bind(const AnimatorState& state) {
    return state.Clip ? state.Clip->Bind(*this) : state.Bind(*this);
}

void Animator::Tell(void (IAnimatorBehaviour::*what)(const std::string&)) {
    for (IAnimatorBehaviour* behaviour : Object().FindAll<IAnimatorBehaviour>()) {
        // Each listener gets a copy, which stays whole if _name is cleared during the call.
        if (!_name.empty()) Log::Guard([&] { (behaviour->*what)(std::string(_name)); });
    }
}

void Animator::Check(Reporter report) {
    if (Controller.empty()) return;
    auto* controller = Assets::Load<AnimatorController>(Controller);
    if (!controller) return report("there is no controller " + Controller);
    for (const auto& [name, state] : controller->States) {
        Bind(state);
        std::vector<std::string> named = state.From;
        if (!state.Next.empty()) named.push_back(state.Next);
        // Enter looks Next up with at(), which throws for an unknown name; in From such a name
        // would never match.
        for (const std::string& other : named) {
            if (!controller->States.contains(other))
                report(fmt::format("{} has no state {}", Controller, other));
        }
    }
}

} // namespace Engine
