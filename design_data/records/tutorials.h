// Tutorials and the slides that they are made of.
#pragma once

#include "design_data/records/rules.h"

namespace Quarvel {

// Describes tutorials as data: a Tutorial links to its slides by id, and both are kept in
// collections of TutorialStatic. A slide is one flat struct for all kinds, where Type says which
// of the fields count and the KINDS table lists them kind by kind. Conditions and impacts hang on
// slides, on tutorials and on the common settings as boxed rule roots, which may be absent.
// Nothing is executed here; these structs only hold what the code that runs a tutorial reads.
enum class TutorialSlideType {
    None = 0,
    TutorialActionSlide = 20761126,
    TutorialConditionSlide = 15111026,
    TutorialDelaySlide = 13161326,
    TutorialImpactSlide = 18872016,
    TutorialInitialDialogSlide = 13242386,
    TutorialMatchSlide = 23222252,
    TutorialShowWindowSlide = 15518852,
    TutorialWindowSlide = 20277278
};
ENUM_NAMES(TutorialSlideType, None, TutorialActionSlide, TutorialConditionSlide, TutorialDelaySlide,
           TutorialImpactSlide, TutorialInitialDialogSlide, TutorialMatchSlide, TutorialShowWindowSlide,
           TutorialWindowSlide);

// The values are implicit, so ShowChangeNameDialog is 0 and is what a value-initialized SlideType
// holds. Putting another name first would change that default.
enum class TutorialWindowSlideType { ShowChangeNameDialog, Back };
ENUM_NAMES(TutorialWindowSlideType, ShowChangeNameDialog, Back);

namespace Design {

// The slides are linked and not owned, so the same slide can be listed by more than one tutorial,
// and an edit to it then reaches all of them.
struct Tutorial {
    Box<ImpactRoot> Impact;       // when it is completed
    Box<ConditionRoot> Condition; // starts it
    Links<EntityType::TutorialSlide> Slides;
    bool RunInLevel = false;
    int Id = 0;
    FIELDS(Tutorial, Impact, Condition, Slides, RunInLevel, Id);
};

// Serves in two places of a slide: alone as WaitControl, and in the ActiveControls list. The three
// flags are off unless they are authored.
struct ActiveControl {
    Link<DropdownType::ControlId> ControlId;
    bool IsHighLight = false;
    bool DisableHighlightOnAction = false;
    bool BlockRaycast = false;
    Box<TutorialContext> Context;
    FIELDS(ActiveControl, ControlId, IsHighLight, DisableHighlightOnAction, BlockRaycast, Context);
};

// Pairs an element, which is a link to a dropdown entry, with a state that is free text. The
// compiler therefore can't check that the element has such a state.
struct TutorialStateData {
    Link<DropdownType::StateElementId> StateElementId;
    std::string StateId;
    FIELDS(TutorialStateData, StateElementId, StateId);
};

// A screen state tied to a condition of its own, whereas the ScreenState of the slide itself is a
// bare string.
struct ConditionState {
    std::string ScreenState;
    Box<ConditionRoot> Condition;
    FIELDS(ConditionState, ScreenState, Condition);
};

// Holds the union of the fields of all slide kinds. Type, Condition and Id are in no kind's list
// below, as they belong to every slide; any other field has a meaning just for the kinds that list
// it. A new field goes into FIELDS and into the list of each kind that uses it.
struct TutorialSlide {
    TutorialSlideType Type{};
    bool TapToContinue = false;
    Box<ActiveControl> WaitControl;
    Box<ConditionRoot> Condition; // without it the slide is skipped
    int Id = 0;
    std::vector<TutorialStateData> States;
    Box<TutorialStateData> TriggerState; // may be present and empty
    std::vector<ActiveControl> ActiveControls;
    std::string ScreenState;
    std::vector<ConditionState> ConditionStates;
    bool ShowDelta = false;
    bool UseDeltaAppearAnimation = false;
    bool UseDeltaDisappearAnimation = false;
    bool ShowFade = false;
    bool ClearInput = false;
    // Belongs to TutorialConditionSlide alone. It is not the Condition above, which decides
    // whether a slide of any kind is skipped.
    Box<ConditionRoot> WaitCondition;
    float Seconds = 0;
    bool Locked = false;
    Box<ImpactRoot> Impact;
    Link<EntityType::Hero> HeroId;
    int LogicStep = 0;
    bool Finished = false;
    int ChangeStep = 0; // how many slides further on it goes; 0 is the next, too
    std::string WindowId;
    // Read together with a Type of TutorialWindowSlide. For other kinds it keeps its default,
    // which is a real enumerator and so doesn't show that the field is unused.
    TutorialWindowSlideType SlideType{};

    FIELDS(TutorialSlide, Type, TapToContinue, WaitControl, Condition, Id, States, TriggerState,
           ActiveControls, ScreenState, ConditionStates, ShowDelta, UseDeltaAppearAnimation,
           UseDeltaDisappearAnimation, ShowFade, ClearInput, WaitCondition, Seconds, Locked, Impact, HeroId,
           LogicStep, Finished, ChangeStep, WindowId, SlideType);
    // clang-format off
    KINDS(Type,
          TutorialActionSlide(TapToContinue, WaitControl, States, TriggerState, ActiveControls, ScreenState,
                              ConditionStates, ShowDelta, UseDeltaAppearAnimation, UseDeltaDisappearAnimation,
                              ShowFade, ClearInput),
          TutorialConditionSlide(WaitCondition, States, TriggerState, ActiveControls, ScreenState,
                                 ConditionStates, ShowDelta, UseDeltaAppearAnimation,
                                 UseDeltaDisappearAnimation, ShowFade, ClearInput),
          TutorialDelaySlide(Seconds, Locked, States, TriggerState),
          TutorialImpactSlide(Impact),
          TutorialInitialDialogSlide(HeroId),
          TutorialMatchSlide(LogicStep, Finished, ChangeStep, States, TriggerState, ActiveControls,
                             ScreenState, ConditionStates, ShowDelta, UseDeltaAppearAnimation,
                             UseDeltaDisappearAnimation, ShowFade, ClearInput),
          TutorialShowWindowSlide(WindowId),
          TutorialWindowSlide(SlideType));
    // clang-format on
};

// Rules common to all tutorials, in contrast to the Impact and Condition that each Tutorial has
// for itself. Each is boxed and can be missing, so a reader has to test it first.
struct TutorialSettings {
    Box<ImpactRoot> StartTutorial;
    Box<ImpactRoot> CompleteTutorial;
    Box<ConditionRoot> CheckTutorial; // without it neither starting nor completing changes anything
    Box<ConditionRoot> CanNewCareerBeShown;
    Box<ConditionRoot> IsFtueCompleted;
    FIELDS(TutorialSettings, StartTutorial, CompleteTutorial, CheckTutorial, CanNewCareerBeShown,
           IsFtueCompleted);
};

// Slides have a collection of their own beside the tutorials, because a Tutorial holds only links
// that are resolved here.
struct TutorialStatic {
    Entities<EntityType::Tutorial, Tutorial> Tutorials;
    Entities<EntityType::TutorialSlide, TutorialSlide> Slides;
    Box<TutorialSettings> Settings;
    FIELDS(TutorialStatic, Tutorials, Slides, Settings);
};

} // namespace Design
} // namespace Quarvel
