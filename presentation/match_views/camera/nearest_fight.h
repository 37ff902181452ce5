// Whom a player watches while his own hero is out, or far from where the match ends.
#pragma once

#include "presentation/match/entity_view.h"

namespace Quarvel {

class MatchFacade;

/// A mate in the nearest fight, or an enemy, such as who has just won one; only if nobody stands, what is
/// fought for. It stays with the last one unless another is much nearer. Null where there is none of them.
Engine::SceneObject* FindNearestFight(const MatchFacade& match, const glm::vec3& from,
                                      const Engine::SceneObject* last);

/// Once a match is decided: a winner, close to what it was about, and to others. Null for who sees enough of
/// that already.
Engine::SceneObject* FindLastFight(const MatchFacade& match, const glm::vec3& seen, float yaw);

/// Whether nobody is left to be seen there.
bool IsDeserted(const MatchFacade& match, const Engine::SceneObject& place);

/// The way to look at it from so far away, close to that one, on which least stands before the heroes there.
float FindClearLook(const MatchFacade& match, const glm::vec3& fight, float yaw, const ZoomParams& zoom);

} // namespace Quarvel
