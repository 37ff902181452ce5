/*
 * Starts tutorials when their conditions come to hold, plays their slides in order and reports the
 * progress to analytics. BindTutorials sorts out the completed ones and follows the conditions of
 * the rest. A tutorial outside a level is started at once, while one for a level is only noted in
 * _running, where TryGetRunInLevel finds it. Run brackets the slides with the start and complete
 * commands, and RunSlides hands each slide to the executor for its type. The step total of
 * completed tutorials is shared by all of them and numbers the analytics events.
 */
#include "client/gui/tutorial_service.h"

#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "meta/state/state_data.h"

namespace Quarvel {

using namespace Engine;

namespace {

template<class... Args>
void TraceTutorial(fmt::format_string<Args...> text, Args&&... args) {
    ClientHandlerUtility::Trace(fmt::format(text, std::forward<Args>(args)...),
                                ClientLogType::TutorialService);
}

} // namespace

void TutorialService::Follow(const Design::Box<Design::ConditionRoot>& condition,
                             const ControllersContext& context, std::function<void(bool)> handler) {
    Meta::Watched<bool> holds = _reactive.GetReactiveCondition(condition, context);
    // Both the watched condition and the subscription are kept, so the handler stays connected
    // until Dispose.
    _disposables += holds;
    _disposables += holds->Subscribe(std::move(handler));
}

void TutorialService::BindTutorials(bool hasLobby) {
    const Design::TutorialStatic& design = _meta.Static().TutorialStatic;
    Follow(design.Settings->CanNewCareerBeShown, {}, [this](bool holds) { _freePlay.Set(holds); });
    Follow(design.Settings->IsFtueCompleted, {}, [this](bool holds) { _isFtueCompleted.Set(holds); });

    int poolId = _meta.Mechanics().GetCounterId(CounterLabelType::Tutorial);
    const Meta::CounterPoolData* completed = _meta.State().CountersState->CounterPoolCollection.Find(poolId);
    // Ids are collected first and followed in a second loop, so that the step total is complete
    // before a tutorial can start and send events numbered from it.
    std::vector<int> open;
    for (const auto& [id, tutorial] : design.Tutorials) {
        if (completed && completed->Values.Contains(id))
            _stepsInCompletedTutorials += static_cast<int>(tutorial.Slides.size());
        else if (hasLobby || tutorial.RunInLevel)
            open.push_back(id);
    }
    for (int id : open) {
        const Design::Tutorial& tutorial = design.Tutorials.at(id);
        Follow(tutorial.Condition, ControllersContext::Of(EntityType::Tutorial, id),
               [this, id, inLevel = tutorial.RunInLevel](bool holds) {
                   // A condition that stops holding doesn't stop the tutorial, and one that holds
                   // again while the id is still listed doesn't start it twice.
                   if (!holds || std::ranges::count(_running, id)) return;
                   if (!inLevel) StartTutorial(id);
                   _running.push_back(id);
               });
    }
}

std::optional<int> TutorialService::TryGetRunInLevel() const {
    // If several are listed, the one that was noted first is returned.
    for (int id : _running) {
        if (_meta.Static().TutorialStatic.Tutorials.at(id).RunInLevel) return id;
    }
    return std::nullopt;
}

Task<> TutorialService::Run(int tutorialId) {
    TraceTutorial("Start tutorial id = {0}", tutorialId);
    try {
        const Design::Tutorial& tutorial = _meta.Static().TutorialStatic.Tutorials.at(tutorialId);
        _isRunningTutorial.Set(true);
        _meta.Commands().StartTutorial(tutorialId);
        co_await RunSlides(tutorialId);
        // Added only after the last slide, because the events of this tutorial add their own index
        // to the total of those before it.
        _stepsInCompletedTutorials += static_cast<int>(tutorial.Slides.size());
        _meta.Commands().CompleteTutorial(tutorialId);
        _meta.CommandStorage().LockedSave = false; // even if that has failed
        std::erase(_running, tutorialId);
        _isRunningTutorial.Set(false);
        TraceTutorial("Finish tutorial id = {0}", tutorialId);
    } catch (const std::exception& exception) {
        // Nothing is sent while a tutorial runs, and this one will never complete.
        _meta.CommandStorage().LockedSave = false;
        // The id stays in _running after a failure, so the condition can't start this tutorial
        // again before the reload.
        _isRunningTutorial.Set(false);
        ErrorHandler::HandleError(
            ErrorHandler::Create(exception.what(), static_cast<int>(ErrorReason::ReloadRequired)),
            "Tutorial");
    }
}

Task<> TutorialService::RunSlides(int tutorialId) {
    const Design::TutorialStatic& design = _meta.Static().TutorialStatic;
    const std::vector<int>& slides = design.Tutorials.at(tutorialId).Slides;
    // The step goes back to 1 after each move, so a jump counts once. If the slide at index 2
    // returns a StepChange of -1, index 1 comes next, and after it index 2 again unless that slide
    // jumps too. A change of 0 repeats the slide, and a jump past the end finishes the tutorial.
    for (int index = 0, step = 1; index < std::ssize(slides); index += std::exchange(step, 1)) {
        TraceTutorial("Start frame index = {0} tutorial id = {1}", index, tutorialId);
        const Design::TutorialSlide& slide = design.Slides.at(slides.at(index));
        // Despite the word in the trace, only this slide is skipped; the loop goes on with the
        // next one. The same is true of a slide whose type has no executor.
        if (!_meta.Mechanics().Check(slide.Condition)) {
            TraceTutorial("Break frame index = {0} because of condition tutorial id = {1}", index,
                          tutorialId);
        } else if (!_executors.contains(slide.Type)) {
            ClientHandlerUtility::Error(fmt::format("Missing type frame id = {0}", slide.Id),
                                        ClientLogType::TutorialService);
        } else {
            SendSlideEvent(tutorialId, index, slide.Id, "Started");
            SlideResult result = co_await _executors[slide.Type](slide);
            // A failed slide sends no \"Finished\", but its step change still applies.
            if (!result.Failed) SendSlideEvent(tutorialId, index, slide.Id, "Finished");
            step = result.StepChange.value_or(1);
        }
    }
}

void TutorialService::SendSlideEvent(int tutorialId, int index, int slideId, const char* status) {
    double now = MainLoop().Clock.RealTime;
    AnalyticEvent event(AnalyticEventType::Tutorial);
    // With 7 steps in completed tutorials, the slide at index 2 gets the global number 10 and the
    // step number 3. Slides that were skipped still count, as both numbers come from the index.
    event.AddParam(AnalyticDynamicParamInt::GlobalNumber, _stepsInCompletedTutorials + index + 1)
        .AddParam(AnalyticDynamicParamInt::StepNumber, index + 1)
        .AddParam(AnalyticDynamicParamEntity::TutorialId, tutorialId)
        .AddParam(AnalyticDynamicParamEntity::TutorialSlideId, slideId)
        .AddParam(AnalyticDynamicParamObject::Status, status)
        .AddParam(AnalyticDynamicParamFloat::Duration,
                  static_cast<float>(now - std::exchange(_lastEventTime, now)));
    AnalyticHandler::Send(event);
}

void TutorialService::Dispose() {
    // Running tutorials end before the conditions are released, so no slide goes on while the
    // subscriptions are being taken down.
    _runs.Clear();
    _disposables.Dispose();
}

} // namespace Quarvel
