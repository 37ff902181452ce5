/*
 * Runs the tutorial's slides as coroutines, one executor for each kind, which BindTo registers
 * with the service. Those that point at something call Enter, wait for a tap, a condition, a time
 * or the match, and then Leave. The match reports through the setters, which only store flags and
 * raise an event; Match polls these once a frame, and the rules registered in BindTo read them.
 * The bound functions hold a plain pointer to this object, so it must outlive their use.
 */
#include "presentation/tutorial/tutorial_executors.h"

#include "client/elements/bind_elements_service.h"
#include "client/gui/gui_service.h"
#include "client/view_components/tutorial/tutorial_view.h"
#include "engine/time/frame_loop.h"
#include "foundation/contracts/input_components.h"
#include "foundation/contracts/presentation_handler.h"
#include "presentation/lobby/account/change_name_dialog.h"
#include "presentation/lobby/ship/dialog_scenarios.h"

namespace Quarvel {

using namespace Engine;
using SlideResult = TutorialService::SlideResult;

namespace {

BindElementsService::ElementState TriggerOf(const Design::TutorialSlide& slide) {
    if (!slide.TriggerState) return {};
    return {slide.TriggerState->StateElementId, slide.TriggerState->StateId};
}

std::vector<BindElementsService::ElementState> StatesOf(const Design::TutorialSlide& slide) {
    std::vector<BindElementsService::ElementState> states;
    for (const Design::TutorialStateData& state : slide.States)
        states.push_back({state.StateElementId, state.StateId});
    return states;
}

/// Ends in the first frame after the value has been that.
template<class T>
Task<> Until(const Observable<T>& value, T wanted) {
    // Remembers a hit instead of comparing the latest value, so one that comes and goes between
    // two frames still counts. The value is held by reference and must live until the wait ends.
    bool hasBeen = false;
    Subscription watch = value.Subscribe([&](const T& now) { hasBeen |= now == wanted; });
    while (!hasBeen)
        co_await MainLoop().NextFrame();
}

} // namespace

TutorialExecutors::TutorialExecutors(DependencyManager& services, Ref<TutorialView> view)
    : _services(services), _view(view) {
    if (!_view) throw std::runtime_error("the tutorial's overlay has no view");
}

void TutorialExecutors::BindTo(TutorialService& service) {
    using enum TutorialSlideType;
    service.Bind(TutorialActionSlide, std::bind_front(&TutorialExecutors::Action, this));
    service.Bind(TutorialDelaySlide, std::bind_front(&TutorialExecutors::Delay, this));
    service.Bind(TutorialImpactSlide, std::bind_front(&TutorialExecutors::Impact, this));
    service.Bind(TutorialInitialDialogSlide, std::bind_front(&TutorialExecutors::InitialDialog, this));
    service.Bind(TutorialWindowSlide, std::bind_front(&TutorialExecutors::Window, this));
    service.Bind(TutorialConditionSlide, std::bind_front(&TutorialExecutors::Condition, this));
    service.Bind(TutorialMatchSlide, std::bind_front(&TutorialExecutors::Match, this));
    service.Match = this;

    Meta::MetaQueries& mechanics = _services.Resolve<Meta::ClientMetaFacade>().Mechanics();
    std::array providers{
        mechanics.RegisterProvider(ConditionTemplate::ConditionMatchError,
                                   [this](const Design::ConditionNode& node, const ControllersContext&) {
                                       // Asking clears the count, whether it matched or not. After
                                       // two failures a node with a Count of 2 holds once, and the
                                       // next to ask compares with 0.
                                       return std::exchange(_errorValue, 0) == node.Count;
                                   }),
        mechanics.RegisterProvider(
            ConditionTemplate::ConditionMatchChangeHeroHp,
            [this](const Design::ConditionNode&, const ControllersContext&) { return !_changeHp; })};
    // The empty action is there for its capture, which keeps the registrations for as long as the
    // list has it.
    _rules += OnRelease([providers] {});
    _services.Resolve<Meta::LogicObserverCreator>().AddObserver(
        RefreshType::MatchChangeHp, [this](const Design::RefreshedValue&, std::function<void()> recheck) {
            // Whoever watches such a rule is told to check it again each time SetChangeHp raises
            // the event.
            return _changeHpCallback.Subscribe(std::move(recheck));
        });
}

void TutorialExecutors::SetCompleteTutorial(bool isSuccess) {
    // A failure ends the step just as a success does; the count alone tells them apart.
    if (!isSuccess) _errorValue++;
    _value = true;
}

void TutorialExecutors::SetChangeHp() {
    // Set before the event is raised, because the recheck reads it and would otherwise still find
    // no change.
    _changeHp = true;
    _changeHpCallback();
}

void TutorialExecutors::SetCovered(bool isCovered) {
    // The constructor has refused an empty view and nothing replaces it, so this is for a view
    // that has gone since.
    if (_view) _view->SetCovered(isCovered);
}

Task<bool> TutorialExecutors::Enter(const Slide& slide) {
    auto& elements = _services.Resolve<BindElementsService>();
    Property<TutorialTriggerState>* trigger = elements.TryLockTrigger(TriggerOf(slide));
    // The states are set only once the trigger reports that it is locked; a slide without one goes
    // straight on.
    if (trigger) co_await Until(*trigger, TutorialTriggerState::Locked);
    elements.Enabled(StatesOf(slide));
    co_return trigger != nullptr;
}

void TutorialExecutors::Leave(const Slide& slide) const {
    _services.Resolve<BindElementsService>().Disabled(StatesOf(slide), TriggerOf(slide));
}

TutorialExecutors::Result TutorialExecutors::Action(const Slide& slide) {
    bool hasTrigger = co_await Enter(slide);
    _view->Enabled(slide, false);
    if (slide.TapToContinue)
        co_await _view->WaitTap();
    else
        co_await _view->WaitClick(*slide.WaitControl);
    _view->Disabled();
    if (hasTrigger) {
        // Releases the trigger alone, with no states given, so that the slide's states last until
        // the end of this frame. Leave then names the same trigger a second time.
        _services.Resolve<BindElementsService>().Disabled({}, TriggerOf(slide));
        co_await MainLoop().EndOfFrame();
    }
    Leave(slide);
    co_return SlideResult{};
}

TutorialExecutors::Result TutorialExecutors::Condition(const Slide& slide) {
    co_await Enter(slide);
    _view->Enabled(slide, true);
    Meta::Watched<bool> holds =
        _services.Resolve<Meta::LogicObserverCreator>().GetReactiveCondition(slide.WaitCondition);
    // The reference points into what `holds` owns, which therefore has to stay a local of this
    // coroutine until the wait is over.
    co_await Until(*holds, true);
    Leave(slide);
    _view->Disabled();
    co_return SlideResult{};
}

TutorialExecutors::Result TutorialExecutors::Delay(const Slide& slide) {
    // Locked before Enter, so the lock also covers the wait for the trigger. The seconds count
    // only from then on, and the slide may take longer than they say.
    if (slide.Locked) _view->Locked();
    co_await Enter(slide);
    co_await MainLoop().After(slide.Seconds);
    if (slide.Locked) _view->Unlocked();
    Leave(slide);
    co_return SlideResult{};
}

TutorialExecutors::Result TutorialExecutors::Impact(const Slide& slide) {
    // Neither waits nor calls Enter, so states and a trigger given for such a slide have no
    // effect.
    _services.Resolve<Meta::ClientMetaFacade>().Commands().ExecuteImpactTutorial(slide.Id);
    co_return SlideResult{};
}

TutorialExecutors::Result TutorialExecutors::InitialDialog(const Slide& slide) {
    const Design::StaticData& design = _services.Resolve<Meta::ClientMetaFacade>().Static();
    // Goes from the hero to his list of career quests, and from its first entry to the node that
    // has the dialog. Each `at` throws when the design lacks a link, also when the list is empty.
    int careerId = design.HeroesStatic.HeroCollection.at(slide.HeroId).CareerQuests;
    int firstNodeId = design.CountersStatic.ConstantEntityListCollection.at(careerId).Value->Entities.at(0);
    const Design::CareerNode& node = design.QuestStatic.CareerCollection.at(firstNodeId);
    DialogOptions options{.Career = CareerStep{slide.HeroId, node.QuestId}};
    Task<> playing = PrepareDialogEnvironmentScenario(_services, node.DialogId, {}, options);
    co_await playing;
    co_return SlideResult{};
}

TutorialExecutors::Result TutorialExecutors::Window(const Slide& slide) {
    auto& gui = _services.Resolve<GuiService>();
    if (slide.SlideType == TutorialWindowSlideType::ShowChangeNameDialog) {
        Signal<> shown = gui.Get<ChangeNameDialogModel>().ShowAsync();
        co_await shown;
    } else if (slide.SlideType == TutorialWindowSlideType::Back) {
        // Doesn't wait, unlike the dialog above, whose slide ends only when ShowAsync is through.
        gui.Back();
    } else {
        throw std::out_of_range(fmt::format("the client has no window for {0}", EnumText(slide.SlideType)));
    }
    co_return SlideResult{};
}

TutorialExecutors::Result TutorialExecutors::Match(const Slide& slide) {
    // Looks the input up at each use instead of keeping it, as SetInput may clear it while the
    // coroutine is suspended.
    auto input = [this]() -> IPresentationInput& {
        if (_input == nullptr) throw std::logic_error("the tutorial's match isn't running");
        return *_input;
    };
    // Cleared before the step is sent, or the outcome of the last one would end this one at once.
    // The count of failures stays, for the rules and the result below.
    _value = _changeHp = false;
    // The last message to the match: there is no outcome to wait for, and the view isn't touched.
    if (slide.Finished) {
        input().SetValue<ITutorialInputComponent>(true);
        co_return SlideResult{};
    }
    co_await Enter(slide);
    _view->Enabled(slide, true);
    input().SetValue<ITutorialSlideInputComponent>(slide.LogicStep);
    // Ends with an outcome or with the loss of the input. If both came before this frame, the
    // outcome counts.
    while (!_value && _input)
        co_await MainLoop().NextFrame();
    _view->Disabled();
    // Nothing is sent while a tutorial runs, so one whose match is gone must not wait on.
    if (!_value) throw std::logic_error("the tutorial's match was left");
    Leave(slide);
    // A ChangeStep of 0 is passed on as no step at all, while 3 is passed on as 3.
    co_return SlideResult{_errorValue > 0,
                          slide.ChangeStep != 0 ? std::optional(slide.ChangeStep) : std::nullopt};
}

} // namespace Quarvel
