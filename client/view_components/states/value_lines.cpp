// The lines of a state that change what is seen: values, tweens, switches, texts and rectangles.
#include <fmt/format.h>

#include "client/view_components/states/state_lines.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/core/log.h"
#include "engine/motion/channel_tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text_field.h"

namespace Quarvel {

using namespace Engine;

namespace {

/// An object, or with "/*" behind its path those of its children that are switched on at the time.
struct Targets {
    Ref<SceneObject> Object;
    bool AreChildren = false;

    Targets(std::string path, SceneObject& here) : AreChildren(path.ends_with("/*")) {
        Object = Words::Find(path.substr(0, path.size() - (AreChildren ? 2 : 0)), here);
    }

    // Worked out anew at each call, so children added or switched on later take part. A single
    // object counts even when it is switched off; one that is gone gives an empty list.
    std::vector<SceneObject*> Now() const {
        if (!Object) return {};
        if (!AreChildren) return {Object.Get()};
        std::vector<SceneObject*> children;
        for (const auto& child : Object->Children()) {
            if (child->IsActiveSelf()) children.push_back(child.get());
        }
        return children;
    }
};

class Animation final : public Transition {
public:
    Animation(Targets targets, ChannelTween tween) : _targets(targets), _tween(std::move(tween)) {}

    void Execute(bool force, Hold hold) override {
        int place = 0;
        for (SceneObject* object : _targets.Now()) {
            Tween tween = _tween.Start(*object, place++);
            // The callback's copy of the hold keeps a waiting run back until the tween lets go of
            // it. An endless tween would keep it back forever, and a forced run doesn't wait here,
            // so neither takes a copy.
            if (!force && !tween.IsEndless()) tween.OnKill([hold] {});
            _currentTweens.push_back(std::move(tween));
        }
    }

    bool Interrupt(bool atRest) override {
        bool isCutOff = false;
        // The list is emptied before any tween is ended, so a callback that comes back to this
        // transition finds no tween twice. Whether a tween was still active has to be asked before
        // it is completed or killed.
        for (Tween& tween : std::exchange(_currentTweens, {})) {
            isCutOff |= tween.IsActive();
            if (tween.IsEndless()) tween.Rewind();
            atRest ? tween.Complete() : tween.Kill();
        }
        return isCutOff;
    }

private:
    Targets _targets;
    ChannelTween _tween;
    std::vector<Tween> _currentTweens;
};

struct Switch {
    Ref<Referable> Target;
    void (*Set)(Referable& target, bool isOn);
    std::string Name;
    bool IsOn;

    // Target and setter together identify a switch: one object can be both switched on and locked
    // in the same state. The setter also vouches for the target's type, on which the static casts
    // below rely.
    bool IsOf(const Switch& other) const { return Target == other.Target && Set == other.Set; }
};

void SetActive(Referable& object, bool isOn) {
    static_cast<SceneObject&>(object).SetActive(isOn);
}

void SetEnabled(Referable& component, bool isOn) {
    static_cast<SceneComponent&>(component).SetEnabled(isOn);
}

void SetInteractable(Referable& control, bool isOn) {
    if (auto* selectable = dynamic_cast<Ui::Selectable*>(&control)) selectable->Interactable = isOn;
    if (auto* group = dynamic_cast<Ui::CanvasGroup*>(&control))
        group->Interactable = group->BlocksRaycasts = isOn;
}

// An object with neither control gets a canvas group here, when the line is read and not when the
// state is set.
Referable* InputOf(SceneObject& object) {
    if (auto* selectable = object.Find<Ui::Selectable>()) return selectable;
    auto* group = object.Find<Ui::CanvasGroup>();
    return group ? group : &object.Add<Ui::CanvasGroup>();
}

} // namespace

/// All switches of one state.
class StateLines::Switches final : public Transition {
public:
    static Switches* Of(const VisualState& state) {
        return FindTransition<Switches>(state, [](Switches&) { return true; });
    }
    // A state has one Switches, placed where its first switch line stands. Later switch lines join
    // it, so they take effect at that place, even before value lines written between them.
    static Switches& Ensure(VisualState& state) {
        if (!Of(state)) state.Transitions.push_back(std::make_unique<Switches>());
        return *Of(state);
    }

    void Execute(bool, Hold) override {
        for (const Switch& item : Items) {
            if (item.Target)
                item.Set(*item.Target, item.IsOn);
            else
                Log::Warning("Exception switch state data active object = {0}, message = it is gone",
                             item.Name);
        }
    }

    std::vector<Switch> Items;
};

void StateLines::ReadValue(Words& words) {
    Targets targets(words.Next(), _here);
    std::string channel = words.Next();
    if (ChannelTween::Begins(words)) {
        ChannelTween tween(channel, words, _here);
        // Checked on the targets of the moment, so that a mistake is reported with its line and
        // not met when the state runs.
        for (SceneObject* object : targets.Now())
            tween.Check(*object);
        _state->Transitions.push_back(std::make_unique<Animation>(targets, std::move(tween)));
    } else if (targets.AreChildren) {
        // Children can change between reading and running, so their assignments are made again at
        // each run. Each child parses its own copy of the words, since parsing uses them up. The
        // call with false is a rehearsal: it builds the assignments, which brings out mistakes,
        // but applies none.
        auto forEach = [=](bool sets) {
            for (SceneObject* object : targets.Now()) {
                Words value = words;
                if (auto assign = Assignment(*object, channel, value); sets) assign();
            }
        };
        forEach(false);
        Add([forEach] { forEach(true); });
    } else if (targets.Object) {
        Add(Assignment(*targets.Object, channel, words));
    }
}

void StateLines::ReadSwitch(Words& words, bool isInput, bool isOn) {
    do {
        std::string path = words.Next();
        // "Panel:Image" means the component Image of the object Panel. Without a colon the
        // position is npos and substr returns the whole path.
        size_t colon = path.find(':');
        SceneObject* object = Words::Find(path.substr(0, colon), _here);
        // In a do-while loop this goes on to the AtEnd test, so the remaining paths are still
        // read.
        if (!object) continue;
        Switch item{object, SetActive, object->Name, isOn};
        if (isInput)
            item = {InputOf(*object), SetInteractable, object->Name, isOn};
        else if (colon != path.npos)
            item = {&ComponentNamed(*object, path.substr(colon + 1)), SetEnabled, object->Name, isOn};
        Switches::Ensure(*_state).Items.push_back(std::move(item));
    } while (!words.AtEnd());
}

// If one state of a group has "on Window" and another doesn't mention Window, the other gets
// Window off. The first pass must see all states before the second adds anything, because added
// opposites would look like contradictions. For the same reason a second call on the same states
// would report them.
void StateLines::CompleteSwitches(std::vector<VisualState>& states, Reporter report) {
    auto find = [](std::vector<Switch>& items, const Switch& wanted) {
        auto found = std::ranges::find_if(items, [&](const Switch& item) { return item.IsOf(wanted); });
        return found == items.end() ? nullptr : &*found;
    };
    std::map<std::string, std::vector<Switch>> firstOfGroups;
    for (const VisualState& state : states) {
        Switches* own = Switches::Of(state);
        if (!own) continue;
        for (const Switch& item : own->Items) {
            std::vector<Switch>& firsts = firstOfGroups[state.GroupId];
            if (const Switch* first = find(firsts, item); !first)
                firsts.push_back(item);
            else if (first->IsOn != item.IsOn)
                report(fmt::format("Error state id = {0} value = {1}", state.Id, item.Name));
        }
    }
    for (VisualState& state : states) {
        // A copy, because it is turned round here while the collected one must stay as it is for
        // the group's other states.
        for (Switch item : firstOfGroups[state.GroupId]) {
            std::vector<Switch>& own = Switches::Ensure(state).Items;
            item.IsOn = !item.IsOn;
            if (!find(own, item)) own.push_back(item);
        }
    }
}

void StateLines::ReadText(Words& words) {
    Ref<LocaleComponent> element = ComponentAt<LocaleComponent>(words);
    std::string key = Joined(words.Rest());
    // Both checks are made while reading, because SetLocaleKey would silently ignore the key on an
    // element without one of its own.
    LocaleComponent::CheckKey(key);
    if (element && !element->HasOwnKey())
        throw std::runtime_error("only a text with a key of its own takes another");
    Add([=] {
        if (element) element->SetLocaleKey(key);
    });
}

void StateLines::ReadRect(Words& words) {
    Ref<Ui::Rect> rect = ComponentAt<Ui::Rect>(words);
    std::string line = Joined(words.Rest());
    if (!rect) return;
    // A trial on a temporary placement: a wrong line fails now, and the result is thrown away.
    Ui::Placement(rect->Values()).Apply(line);
    Add([=] {
        if (rect)
            rect->Place(line);
        else
            Log::Warning("No Transform in SetRectTransformTransition");
    });
}

} // namespace Quarvel
