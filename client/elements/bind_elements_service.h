// Tutorial slides point at parts of the interface by number. This is where the parts that are alive say which
// number they have; several may share one.
#pragma once

#include <map>

#include "engine/reactive/property.h"
#include "engine/scenes/scene_object.h"

namespace Quarvel {

/// A control that a slide can highlight.
class IControlId {
public:
    virtual ~IControlId() = default;
    virtual int Id() const = 0;
    /// The object whose rectangle is the control's.
    virtual Engine::SceneObject& RTransform() const = 0;
    virtual bool IsCircle() const = 0;
    virtual bool UseSafeArea() const = 0;
    /// Whether it is the one meant in this context, an entity's id or an index. Without one, any is.
    virtual bool GetEnabled(std::optional<int> context) const = 0;
    /// Called when the control is clicked.
    virtual void AddCallback(std::function<void()> callback) = 0;
    virtual void ClearCallbacks() = 0;
};

enum class TutorialTriggerState { Wait, Locked, Unlocked };
ENUM_NAMES(TutorialTriggerState, Wait, Locked, Unlocked);

/// A part that a slide can put into a visual state, or hold back.
class ITutorialStateElement {
public:
    virtual ~ITutorialStateElement() = default;
    virtual int Id() const = 0;
    virtual void SetState(const std::string& state) = 0;
    virtual Engine::Property<TutorialTriggerState>& LockTrigger(const std::string& state) = 0;
    virtual void UnlockTrigger() = 0;
};

class BindElementsService {
public:
    /// A slide's word to the elements of one number.
    struct ElementState {
        int StateElementId = 0;
        std::string StateId;
    };

    BindElementsService();
    ~BindElementsService();

    /// Until the subscription is dropped, which may be after the service has gone.
    [[nodiscard]] Engine::Subscription Register(IControlId& control);
    /// At its end the element is put into the state "Default".
    [[nodiscard]] Engine::Subscription Register(ITutorialStateElement& element);

    /// The first that is enabled in the context. Without one it logs an error and gives a placeholder.
    IControlId& Get(int controlId, std::optional<int> context);
    IControlId* TryGet(int controlId, std::optional<int> context) const;

    void Enabled(const std::vector<ElementState>& states) const;
    /// Unlocks the trigger's elements, then puts those of the states into "Idle".
    void Disabled(const std::vector<ElementState>& states, const ElementState& trigger) const;
    /// Locks all elements of that number and gives the trigger of the last. Null when there is none.
    Engine::Property<TutorialTriggerState>* TryLockTrigger(const ElementState& trigger) const;

    void Dispose();

private:
    class Error;
    struct Registry;

    std::vector<ITutorialStateElement*> Elements(int id) const;

    std::shared_ptr<Registry> _registry;
    std::map<int, std::unique_ptr<Error>> _placeholders;
};

} // namespace Quarvel
