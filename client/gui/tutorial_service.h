// Starts each tutorial of the design when its condition holds, and leads through its slides. What a slide of
// each kind shows and waits for is its executor's business.
#pragma once

#include "engine/tasks/task.h"
#include "meta/logic/logic_observer_creator.h"

namespace Quarvel {

class IPresentationInput;

/// What a tutorial's match tells the slides.
class ITutorialMatchProvider {
public:
    virtual ~ITutorialMatchProvider() = default;
    /// Null when the match is gone.
    virtual void SetInput(IPresentationInput* input) = 0;
    virtual void SetCompleteTutorial(bool isSuccess) = 0;
    virtual void SetChangeHp() = 0;
    /// The guide steps back while a panel lies over the match.
    virtual void SetCovered(bool isCovered) = 0;
};

class TutorialService {
public:
    struct SlideResult {
        bool Failed = false;
        std::optional<int> StepChange; ///< 0 repeats the slide, -1 goes back one
    };
    /// The slide lives as long as the design data.
    using Executor = std::function<Engine::Task<SlideResult>(const Design::TutorialSlide&)>;

    TutorialService(Meta::ClientMetaFacade& meta, Meta::LogicObserverCreator& reactive)
        : _meta(meta), _reactive(reactive) {}

    void Bind(TutorialSlideType kind, Executor executor) { _executors[kind] = std::move(executor); }
    ITutorialMatchProvider* Match = nullptr;

    /// Once, at the end of the start-up: from now on the conditions are watched.
    /// Where there is no lobby, only those that run in a level count.
    void BindTutorials(bool hasLobby = true);
    /// One that is due, but must be started inside its match.
    std::optional<int> TryGetRunInLevel() const;
    void StartTutorial(int tutorialId) { _runs.Start(Run(tutorialId)); }

    const Engine::Observable<bool>& IsRunningTutorial() const { return _isRunningTutorial; }
    /// Whether the lobby may offer careers; true until the tutorials are bound.
    const Engine::Observable<bool>& FreePlay() const { return _freePlay; }
    const Engine::Observable<bool>& IsFtueCompleted() const { return _isFtueCompleted; }

    void Dispose();

private:
    void Follow(const Design::Box<Design::ConditionRoot>& condition, const ControllersContext& context,
                std::function<void(bool)> handler);
    Engine::Task<> Run(int tutorialId);
    Engine::Task<> RunSlides(int tutorialId);
    void SendSlideEvent(int tutorialId, int index, int slideId, const char* status);

    Meta::ClientMetaFacade& _meta;
    Meta::LogicObserverCreator& _reactive;
    std::map<TutorialSlideType, Executor> _executors;
    std::vector<int> _running; ///< also those that wait for their match, and those that have failed
    Engine::Property<bool> _isRunningTutorial, _freePlay{true}, _isFtueCompleted;
    int _stepsInCompletedTutorials = 0;
    double _lastEventTime = 0;
    Engine::DisposableList _disposables;
    Engine::TaskScope _runs;
};

} // namespace Quarvel
