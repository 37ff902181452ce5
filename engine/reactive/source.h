// What all reactive values have in common, whatever they hold: they know who has derived something from them,
// and tell their subscribers of changes in order. Main thread only.
#pragma once

#include "engine/core/event.h"
#include "engine/core/function_ref.h"

namespace Engine::Reactive {

/// Runs the body without making the Computed that is being evaluated depend on what it reads.
void Untracked(FunctionRef<void()> body);

/// Something that a Computed can depend on. A copy has no subscribers, and assigning leaves them alone.
class Source {
public:
    Source() = default;
    Source(const Source&) {}
    Source& operator=(const Source&) { return *this; }

    /// Whoever is being evaluated depends on this from now on.
    void Track() const;
    /// After a change: all that was derived from it is stale; then `tell` runs, and then the subscribers of
    /// the derived values hear of theirs. So no handler ever reads a mixture of old and new.
    void Changed(FunctionRef<void()> tell) const;
    void Changed() const {
        Changed([] {});
    }

protected:
    using Handler = std::function<void(const void* value)>;
    struct State;

    /// With a value, the handler gets it at once.
    Subscription Listen(Handler handler, const void* current) const;
    bool HasListeners() const;
    /// A value that a handler sets meanwhile waits until all have had this one. A handler that throws is
    /// logged.
    void Tell(std::shared_ptr<const void> value) const;

    const std::shared_ptr<State>& Shared() const;

private:
    friend class Derived;
    /// Made when it is first needed; outlives a source that a handler destroys.
    mutable std::shared_ptr<State> _state;
};

/// The part of a Computed that follows its sources.
class Derived {
public:
    /// `settle` is called after a source has changed.
    Derived(const Source& self, std::function<void()> settle);
    Derived(const Derived&) = delete;

    /// Runs the evaluation if a source has changed since the last one, noting what it reads.
    void Refresh(FunctionRef<void()> evaluate);

private:
    friend class Source;
    using Stale = std::vector<std::weak_ptr<std::function<void()>>>;

    void Invalidate(Stale& stale);

    const Source& _self;
    std::shared_ptr<std::function<void()>> _settle;
    std::vector<std::pair<std::shared_ptr<Source::State>, Subscription>> _sources, _formerSources;
    bool _isStale = true;
    bool _hasFailed = false;
};

} // namespace Engine::Reactive
