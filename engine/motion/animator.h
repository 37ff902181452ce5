// A machine of named states, each with a clip, that triggers lead through. It fades from clip to clip.
#pragma once

#include "engine/core/event.h"
#include "engine/motion/clip.h"
#include "engine/scenes/assets.h"
#include "engine/scenes/checked.h"

namespace Engine {

/// Its own curves are its clip, unless it names one. Without either it is over at once.
struct AnimatorState : CurveClip {
    Ref<IClip> Clip;
    float Speed = 1;
    float Fade = 0;   ///< seconds in which it takes over
    std::string Next; ///< when its clip has ended

    /// What leads here: its own name, unless another is given. Of several states, the first that fits is
    /// taken.
    std::string Trigger;
    std::vector<std::string> From;   ///< only from these states, if any are named
    std::map<std::string, int> When; ///< only while these integers have these values
    FIELDS_OF(AnimatorState, CurveClip, Clip, Speed, Fade, Next, Trigger, From, When);
};

/// The first state is the one that it starts in.
class AnimatorController : public Asset {
public:
    OrderedMap<std::string, AnimatorState> States;
    FIELDS(AnimatorController, FIELD_AS(States, "*"));
};

/// For components beside an animator, which hear of all its states.
class IAnimatorBehaviour {
public:
    virtual void OnStateEnter(const std::string& /*state*/) {}
    virtual void OnStateUpdate(const std::string& /*state*/) {}
    virtual void OnStateExit(const std::string& /*state*/) {}

protected:
    ~IAnimatorBehaviour() = default;
};

/// It starts anew whenever it is switched on or gets another controller.
class Animator : public SceneComponent, public IChecked {
public:
    std::string Controller; ///< the path of an AnimatorController
    FIELDS(Animator, Controller);

    std::map<std::string, int> Integers;
    /// Set, and not yet taken. One that can't be taken from the present state waits for a later one.
    std::vector<std::string> Triggers;
    void SetTrigger(const std::string& name) { Triggers.push_back(name); }
    ACTIONS(Animator, SetTrigger);

    /// Empty until its first frame.
    const std::string& CurrentState() const { return _name; }
    /// With the state's name, when its clip has been played once.
    Event<const std::string&> ClipEnded;

    void Check(Reporter report) override;

private:
    void OnEnable() override;
    void OnDisable() override;
    void Advance();
    void Load();
    void TakeTriggers();
    void Enter(const std::string& name);
    std::unique_ptr<Playback> Bind(const AnimatorState& state);
    void Tell(void (IAnimatorBehaviour::*what)(const std::string&));

    std::optional<std::string> _loadedPath;
    const AnimatorController* _controller = nullptr;
    std::map<std::string, std::shared_ptr<Playback>> _bound;
    std::string _name;
    Playhead _head, _fading;
    double _age = 0; ///< of the present state
    Subscription _eachFrame;
};

} // namespace Engine
