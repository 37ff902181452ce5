// What marks heroes and those who act for them.
#pragma once

namespace Quarvel::Gameplay::Core::Logic {

/// On every hero.
struct CharacterTag {};
/// On an entity that acts for a hero, whom its owner or its masters lead to.
struct HeroControllableEntityTag {};

/// Not to be aimed at.
struct AimIgnoreTag {};

// Put on a hero by its abilities

/// Nobody aims at it, and it can't win anything for its team.
struct InvisibleTag {};
/// Its body is out of play: it neither moves nor takes damage.
struct NoPhysicalHeroTag {};
struct ImmortalHeroTag {};

} // namespace Quarvel::Gameplay::Core::Logic
