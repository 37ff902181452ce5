// What the tutorial's slides of each kind show, and what they wait for.
#pragma once

#include "client/elements/dependency_manager.h"
#include "client/gui/tutorial_service.h"

namespace Quarvel {

class TutorialView;

class TutorialExecutors final : public ITutorialMatchProvider {
public:
    TutorialExecutors(DependencyManager& services, Engine::Ref<TutorialView> view);

    /// It also answers the rules that ask how the tutorial's match has gone.
    void BindTo(TutorialService& service);
    void Dispose() { _rules.Dispose(); }

    void SetInput(IPresentationInput* input) override { _input = input; }
    void SetCompleteTutorial(bool isSuccess) override;
    void SetChangeHp() override;
    void SetCovered(bool isCovered) override;

private:
    using Slide = Design::TutorialSlide;
    using Result = Engine::Task<TutorialService::SlideResult>;

    Result Action(const Slide& slide);
    Result Condition(const Slide& slide);
    Result Delay(const Slide& slide);
    Result Impact(const Slide& slide);
    Result InitialDialog(const Slide& slide);
    Result Window(const Slide& slide);
    Result Match(const Slide& slide);

    /// Waits until the slide's trigger is held back, and sets its states. Gives whether it has a trigger.
    Engine::Task<bool> Enter(const Slide& slide);
    /// Lets the trigger go on, and restores the states.
    void Leave(const Slide& slide) const;

    DependencyManager& _services;
    Engine::Ref<TutorialView> _view;
    IPresentationInput* _input = nullptr;
    bool _value = false; ///< the match has ended the step
    int _errorValue = 0; ///< steps that have failed since a rule has last asked
    bool _changeHp = false;
    Engine::Event<> _changeHpCallback;
    Engine::DisposableList _rules;
};

} // namespace Quarvel
