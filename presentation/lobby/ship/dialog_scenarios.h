// How a dialog between the ship's characters is staged, for TransitionService::ExecuteAsync. Outside the
// lobby these do nothing.
#pragma once

#include "presentation/lobby/navigation/lobby_scene_model.h"

namespace Quarvel {

/// The quest that a dialog's last slide gives a hero.
struct CareerStep {
    int HeroId = 0;
    int QuestId = 0;
};

struct DialogOptions {
    std::optional<CareerStep> Career;
    bool RemoveSpeakers = false; ///< afterwards they go about their business
    bool AnimateCamera = false;  ///< from the whole ship it flies in, and out again
};

/// Puts the speakers into the dialog's room, or another, and makes it the lobby's current dialog. With
/// `play` it is played at once.
Engine::Task<> PrepareDialogEnvironmentScenario(DependencyManager& services, int dialogId,
                                                std::optional<int> roomId = {},
                                                std::optional<DialogOptions> play = {});

/// Plays one that has been prepared. In a room, the screen makes way for it and comes back.
Engine::Task<> ShowDialogScenario(DependencyManager& services, ShowDialogInfo dialog, DialogOptions options);

/// Passes over what else would be said, if one plays.
void LeaveDialog(const DependencyManager& services);

} // namespace Quarvel
