// The lines of a state that reach beyond the looks: other states, signals, sounds and calls.
#include "client/services/audio/audio_service.h"
#include "client/services/content/content_service.h"
#include "client/view_components/states/signals.h"
#include "client/view_components/states/state_lines.h"
#include "engine/core/log.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

namespace {

/// The end of a line: "after 0.2 if-active".
struct Conditions {
    float Delay = 0;
    bool SetOnlyEnable = false;

    // Takes the two conditions in either order until the line ends. ExpectEnd has to throw on
    // another word, or the loop would not end.
    explicit Conditions(Words& words) {
        while (!words.AtEnd()) {
            if (words.Accept("after"))
                Delay = words.Number();
            else if (words.Accept("if-active"))
                SetOnlyEnable = true;
            else
                words.ExpectEnd();
        }
    }
    bool Allow(const SceneObject& object) const { return !SetOnlyEnable || object.IsActive(); }
    // Cuts the delay down to whole milliseconds, so 0.0019 becomes 0.001.
    Signal<> RealDelay() const { return MainLoop().AfterRealTime(std::trunc(Delay * 1000) / 1000); }
};

// The hold goes when the action has returned or thrown, or with the parameters if the task is
// destroyed while it still waits for the moment. Either way those who wait for the state go on.
Task<> Later(Signal<> moment, std::function<void()> action, Hold hold = {}) {
    co_await moment;
    Hold kept = std::move(hold); // parameters outlive the body
    action();
}

// Makes the state wait for the delay, but not for what the played state starts. Since Interrupt
// answers true, StateController::Dispose forgets the active state, and the next SetValue plays it
// again.
class Link final : public Transition {
public:
    Link(TaskScope& tasks, float delay, std::function<void()> play)
        : _tasks(tasks), _delay(delay), _play(std::move(play)) {}

    void Execute(bool force, Hold hold) override {
        // The hold isn't passed on here, so it ends with this call and nobody waits.
        if (force || _delay <= 0) return _play();
        _tasks.Start(Later(MainLoop().After(_delay), _play, std::move(hold)));
    }
    /// Who disposes an element mostly disposes the other, too, and may cut off there what this has started.
    bool Interrupt(bool) override { return true; }

private:
    TaskScope& _tasks;
    float _delay;
    std::function<void()> _play;
};

// The component is looked up after the delay, so it is the one that exists then. If there is none,
// or the condition forbids it, the step simply ends. Otherwise it lasts until the far state is
// reached or left, and with it the hold of the state that has this line.
Task<> SetFarState(std::function<StateComponent*()> find, std::string name, Conditions conditions,
                   bool force) {
    co_await conditions.RealDelay();
    StateComponent* state = find();
    if (!state || !conditions.Allow(state->Object())) co_return;
    Task<> entering = state->SetValueAsync(name, force);
    co_await entering;
}

Task<> AwaitHandler(Ref<IAsyncSignalHandler> handler, std::optional<SignalType> type, Conditions conditions) {
    // The cast to a reference would throw for a handler without a type; ReadAwait has ruled that
    // out.
    if (type && handler) dynamic_cast<IParamAsyncSignalHandler&>(*handler).SignalType = *type;
    co_await conditions.RealDelay();
    // Asked after the delay, because the handler's object may have been destroyed in the meantime.
    if (!handler) {
        Log::Error("No target object for signal transition.");
        co_return;
    }
    // The handler's task works on the handler, so it must not outlive it.
    Task<> handling = handler->CustomSignal();
    // If the handler goes while it works, its task might never end, and neither would the wait
    // below. This looks at the end of each frame and completes the result in its place. The
    // subscription is a local, so it ends before the variables that it refers to.
    Subscription watch = MainLoop().On(Phase::EndOfFrame, [&, ended = handling.Result()] {
        if (!handler) ended.Complete();
    });
    co_await handling;
}

} // namespace

// A queue: its steps run one after the other in one task, each waiting for the one before. Queues
// of different kinds are separate transitions and run side by side.
class StateLines::Steps final : public Transition {
public:
    using Step = std::function<Task<>(bool force)>;

    Steps(TaskScope& tasks, std::string_view kind) : Kind(kind), _tasks(tasks) {}
    // The steps are copied into the task, and Run is static, so a running queue doesn't depend on
    // this object.
    void Execute(bool force, Hold hold) override { _tasks.Start(Run(All, force, std::move(hold))); }

    // Only a view, so the text must outlive the transition; the callers pass literals.
    std::string_view Kind;
    std::vector<Step> All;

private:
    static Task<> Run(std::vector<Step> steps, bool force, Hold hold) {
        Hold kept = std::move(hold); // parameters outlive the body
        for (const Step& step : steps) {
            // A step that fails is logged and the next still runs. The hold is kept until the last
            // one has ended.
            try {
                Task<> running = step(force);
                co_await running;
            } catch (const std::exception& reason) {
                Log::Exception(reason);
            }
        }
    }

    TaskScope& _tasks;
};

// Joins the queue of this kind in the state that is being read, or starts one. Camera and
// visualizer lines share "link", so with "after 0.2" on the first and "after 0.3" on the second,
// the second acts 0.5 seconds after the start at the earliest.
void StateLines::AddStep(std::string_view kind, std::function<Task<>(bool)> step) {
    auto* steps = FindTransition<Steps>(*_state, [&](Steps& other) { return other.Kind == kind; });
    if (!steps)
        steps = static_cast<Steps*>(
            _state->Transitions.emplace_back(std::make_unique<Steps>(_owner.Tasks, kind)).get());
    steps->All.push_back(std::move(step));
}

// ---- other states

void StateLines::ReadPlay(Words& words) {
    Ref<StateComponent> element = words.AtPath() ? ComponentAt<StateComponent>(words) : &_owner;
    std::string name = words.Next();
    Conditions conditions(words);
    if (!element) return;
    // Has goes by the keys of the content and needs no controller. That matters when the element
    // is the owner, whose controller is just being built from these lines.
    if (!element->Has(name)) throw std::runtime_error(element->Object().Name + " has no such state");
    _state->Transitions.push_back(std::make_unique<Link>(_owner.Tasks, conditions.Delay, [=] {
        // Both are asked when the delay is over, since the element may be gone or switched off by
        // then.
        if (element && conditions.Allow(element->Object())) element->PlayState(name);
    }));
}

void StateLines::ReadFarLink(Words& words, std::function<StateComponent*()> find) {
    std::string name = words.Next();
    Conditions conditions(words);
    AddStep("link", [=](bool force) { return SetFarState(find, name, conditions, force); });
}

// The first controller found in the order of the loaded scenes is taken, at the time the step
// runs. Without one, SetFarState does nothing.
void StateLines::ReadCamera(Words& words) {
    ReadFarLink(words, []() -> StateComponent* {
        for (Scene* scene : Scenes::Loaded()) {
            if (auto* camera = scene->Top.FindInTree<BaseCameraController>()) return camera->State();
        }
        return nullptr;
    });
}

void StateLines::ReadVisualizer(Words& words) {
    auto type = words.TryName<RawVisualizeType>();
    if (!type) throw std::runtime_error(words.Next() + " is no kind of visualizer");
    // The lines can be read before the owner is injected, so the service is asked for only when
    // the step runs.
    ReadFarLink(words, [&owner = _owner, type] {
        return owner.Use<ContentService>().GetRawImageStateObject(*type).Find<StateComponent>();
    });
}

// ---- signals and calls

void StateLines::ReadSignal(Words& words) {
    Ref<ICustomSignalReceiver> receiver = ComponentAt<ICustomSignalReceiver>(words);
    std::string name = words.Next();
    Conditions conditions(words);
    Add([=, &tasks = _owner.Tasks] {
        // Here the condition is asked when the state is entered, before the delay, unlike in
        // ReadPlay. The receiver is looked at again after the delay, as it may be gone.
        if (!receiver || !conditions.Allow(dynamic_cast<SceneComponent&>(*receiver).Object())) return;
        tasks.Start(Later(MainLoop().After(conditions.Delay), [=] {
            if (receiver) receiver->CustomSignal(name);
        }));
    });
}

void StateLines::ReadAwait(Words& words) {
    SceneObject* target = words.Object(_here);
    auto type = words.TryName<SignalType>();
    Conditions conditions(words);
    // AwaitHandler doesn't ask whether the object is active, so the condition is refused rather
    // than dropped silently.
    if (conditions.SetOnlyEnable) throw std::runtime_error("await takes no if-active");
    if (!target) return;
    Ref<IAsyncSignalHandler> handler = target->Find<IAsyncSignalHandler>();
    if (!handler) throw std::runtime_error("No signal handler on " + target->Name + " gameObject.");
    if (type && !dynamic_cast<IParamAsyncSignalHandler*>(handler.Get()))
        throw std::runtime_error(target->Name + " doesn't implement IParamAsyncSignalHandler.");
    AddStep("signal", [=](bool) { return AwaitHandler(handler, type, conditions); });
}

// The whole rest of the line belongs to the call, so it takes no "after" or "if-active".
void StateLines::ReadCall(Words& words) {
    Call call = Call::Parse(Joined(words.Rest()), _owner);
    call.Check();
    Add(call);
}

// ---- sound

void StateLines::ReadSound(Words& words) {
    std::function<void()> play;
    if (words.AtPath()) {
        play = [audio = ComponentAt<AudioComponent>(words)] { TryPlay(audio); };
    } else {
        std::string path = words.Next();
        auto* event = Assets::Load<SoundEvent>(path);
        // Nothing here keeps what Play starts, so this line could not stop a sound that goes on.
        if (!event || !event->IsOneShot())
            throw std::runtime_error(path + " is no sound that ends by itself");
        play = [event, &here = _here] { MainMixer().Play(*event, PlaceOfSound(here)); };
    }
    Conditions conditions(words);
    Add([=, &owner = _owner] {
        if (conditions.Allow(owner.Object()))
            owner.Tasks.Start(Later(MainLoop().After(conditions.Delay), play));
    });
}

void StateLines::ReadMusic(Words& words) {
    if (words.AtPath()) {
        Ref<AudioComponent> music = ComponentAt<AudioComponent>(words);
        words.ExpectEnd();
        return Add([=, &owner = _owner] { owner.Use<AudioService>().SetMusicInstance(music.Get()); });
    }
    std::vector<AudioParamData> parameters;
    // Reads pairs of a name and a number, at least one. The braces matter: they evaluate from left
    // to right, so the name is read before its number, which the arguments of a function wouldn't
    // guarantee.
    do
        parameters.push_back({words.Next(), words.Number()});
    while (!words.AtEnd());
    Add([=, &owner = _owner] { owner.Use<AudioService>().SetMusicParams(parameters); });
}

} // namespace Quarvel
