/*
 * Stages a match by changing the simulation's entities directly and leaving the consequences to
 * the systems that run in later steps. A handler on the update phase puts every held player back
 * in place and heals the local hero, so Hold takes effect with the next update, while Put, Lift
 * and Face act at once. The methods take a player's place in the record and go through HeroOf and
 * EntityOf to reach his hero's entity. Most of them need that hero to be in play.
 */
#include "tests/app/staged_match.h"

#include "app/match_content.h"
#include "engine/audio/mixer.h"
#include "engine/physics/body.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/world/level_dressing.h"
#include "simulation/abilities/ability_utils.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/match_entities.h"
#include "simulation/shared/ragdoll_data.h"
#include "simulation/shared/taunt_data.h"

namespace Tests {

using namespace Engine;
using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

// The order matters: a hero for the local player replaces the whole record, so the enemy's hero
// and the modifier have to be set after it.
StartData StagedRecord(const std::string& name, int heroId, MatchModifierType modifier, int enemyHeroId) {
    StartData data = ReadStartData(Assets::Root() / "Matches" / (name + ".json"));
    if (heroId != 0) data = MatchOnScreen::Record(name, heroId);
    if (enemyHeroId != 0) data.Players.at(Enemy).Heroes = {{.Id = enemyHeroId, .Level = 1}};
    if (modifier != MatchModifierType::None) data.ModifierData.Type = modifier;
    return data;
}

} // namespace

StagedMatch::StagedMatch(const std::string& record, int heroId, ConnectType line, MatchModifierType modifier,
                         int enemyHeroId)
    : MatchOnScreen(StagedRecord(record, heroId, modifier, enemyHeroId), Screen::UsualSize, line),
      _held{{1, {-26, -4}}, {2, {-26, 4}}, {3, {26, -4}}, {4, {26, 0}}, {5, {26, 4}}} {
    // Between two updates a held hero can still be pushed; the next one takes him back.
    _listening += MainLoop().On(Phase::Update, [this] {
        for (auto [player, place] : _held)
            if (HeroOf(player) != 0) Put(player, place);
        if (Entity hero = HeroOf(Me) != 0 ? EntityOf(HeroOf(Me)) : Entity()) {
            auto& health = Entities().Get<HpData>(hero);
            // A twentieth of the full health per update: with 4000 that is 200, so even a hero at
            // 1 is whole after 20 updates. One at 0 stays dead.
            if (health.Hp > 0) health.Hp = std::min(health.Hp + health.MaxHp / 20, health.MaxHp);
        }
    });
    _listening +=
        MainMixer().Started.Subscribe([this](const SoundEvent& sound) { Sounds.insert(sound.Name()); });
}

Entity StagedMatch::EntityOf(int networkId) const {
    return NetworkDataUtils::TryGetNetworkEntity(Entities(), networkId);
}

void StagedMatch::CalmBots() {
    // Only these four are switched off; the bots' other systems go on.
    for (const char* system :
         {"AILookDirectionSystem", "AIAbilityUsageSystem", "AITauntUsageSystem", "AIInputResultSystem"})
        World().FindSystem(system)->Enabled = false;
}

void StagedMatch::Put(int player, glm::vec2 place) {
    Entity hero = EntityOf(HeroOf(player));
    if (!hero) return;
    constexpr float sky = 50;
    QuarTransformAspect transform(Entities(), hero);
    const auto* level = Facade().Environment.Object().Scene()->Top.FindInTree<LevelDressing>();
    const auto floor = level ? level->FloorBelow({place.x, sky, place.y}) : std::nullopt;
    // Only ever raises him: over a floor at 2, a hero at 0.5 goes to 3, and one at 5 stays there.
    // Without a floor the bound is -49, which leaves a hero in the level at his height.
    const float height = std::max(transform.WorldPosition().y, floor.value_or(-sky) + 1);
    transform.SetWorldPosition({place.x, height, place.y});
    // Stops him sideways but lets a fall go on, as this may run in every update.
    Entities().Get<PhysicsVelocity>(hero).Linear *= glm::vec3(0, 1, 0);
}

void StagedMatch::Lift(int player, float metres) {
    QuarTransformAspect transform(Entities(), EntityOf(HeroOf(player)));
    transform.SetWorldPosition(transform.WorldPosition() + metres * Math::Up);
}

void StagedMatch::Face(glm::vec2 place) {
    const glm::vec3 from = QuarTransformAspect(Entities(), EntityOf(HeroOf(Me))).WorldPosition();
    // The angle is 0 along z and grows towards x: from {-3, 0} to {3, 0} it is atan2(6, 0), 90
    // degrees.
    Facade().InputProvider.ResetRotation(glm::degrees(std::atan2(place.x - from.x, place.y - from.z)));
}

void StagedMatch::Hurt(int networkId, int byPlayer, int damage) {
    Entity dealer, weapon;
    // Nobody has no place among the players, so both entities stay empty.
    if (byPlayer != Nobody) {
        dealer = EntityOf(HeroOf(byPlayer));
        weapon = EntityOf(Facade().Helper.GetHeroAbilitiesIds(HeroOf(byPlayer)).at(0));
    }
    HpDataUtils::AddDamage(Entities(), EntityOf(networkId), dealer, weapon, Damage(damage),
                           ImpactSource::None, true);
}

void StagedMatch::LookAtTheMiddle() {
    Hold(Me, {-3, 0});
    // Hold only notes the place. The frames let the handler move him there, and Face then measures
    // from where he stands.
    Player.Frames(5);
    Face({3, 0});
}

void StagedMatch::Strike(glm::vec2 place) {
    constexpr float reach = 1; // metres
    // Heroes are left out, and height doesn't count: whatever is within a metre on the map is
    // struck.
    for (auto [body, velocity] : Entities().Each<PhysicsVelocity, Without<HeroImmutableData>>()) {
        const glm::vec3 at = QuarTransformAspect(Entities(), body).WorldPosition();
        if (glm::distance(glm::vec2(at.x, at.z), place) > reach) continue;
        velocity.Linear += glm::vec3(0, 3, 0);
        if (auto* health = Entities().Find<HpData>(body); health && health->Hp > 0)
            HpDataUtils::AddDamage(Entities(), body, {}, {}, Damage(100000), ImpactSource::None, true);
    }
}

void StagedMatch::KnockDown(int player, float seconds) {
    BodyStateUtils::TryFall(Entities(), EntityOf(HeroOf(player)), seconds, true);
}

void StagedMatch::Blow(int player, const glm::vec3& velocity) {
    // The ragdoll has to exist already, so he must be down first. All its parts get the same
    // velocity, which makes the body fly as one.
    const Entity body = Entities().Get<RagdollEntityData>(EntityOf(HeroOf(player))).Entity;
    for (const BodyPartData& part : Entities().Get<RagdollChildEntityData>(body))
        Entities().Get<PhysicsVelocity>(part.Entity).Linear = velocity;
}

void StagedMatch::UseAbility(int player, int index) {
    const int ability = Facade().Helper.GetHeroAbilitiesIds(HeroOf(player)).at(index);
    AbilityUtils::AddUseRequest(Entities(), EntityOf(ability), true);
}

void StagedMatch::Taunt(int player) {
    // The request goes to the player's own entity, not to his hero's.
    Entities().Add(EntityOf(IdOf(player)), TauntRequestData{1});
}

void StagedMatch::Decide(Team winners) {
    // With gems, winners isn't read: the countdown is over at once for the side that has it.
    if (auto* gems = Entities().FindSingleton<GemGrabModeDynamicData>()) {
        gems->ElapsedTimeToWin = 0;
        return;
    }
    auto& point = The<CapturePointData>();
    point.IsFirstCapture = false;
    point.OwnerTeam = winners;
    const bool isFirst = winners == Team::Team1;
    auto& score = The<CapturePointScoreData>();
    (isFirst ? score.Team1Score : score.Team2Score) = CapturePointScoreData::MaxScore;
    // One short of the goal, so that the last point is still won by the match itself.
    if (auto* places = Entities().FindSingleton<FlashPointScoreData>())
        (isFirst ? places->Team1CapturedPoints : places->Team2CapturedPoints) = places->PointsToWin - 1;
}

} // namespace Tests
