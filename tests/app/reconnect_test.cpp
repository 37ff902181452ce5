// Whoever comes back sees what everybody sees. A second client of the same match, which is never away, says
// what that is.
#include <gmock/gmock.h>

#include "client/services/audio/audio_component.h"
#include "engine/audio/mixer.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/rendering/effects/ribbons.h"
#include "engine/scenes/scene.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "presentation/match/environment_pivot.h"
#include "simulation/basics/controls.h"
#include "simulation/combat/health_data.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/hazards/breakable_object_data.h"
#include "simulation/hazards/explosive_data.h"
#include "simulation/hazards/laser_data.h"
#include "simulation/modes/capsule_data.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/match_entities.h"
#include "tests/app/staged_match.h"

using namespace Engine;
using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using namespace Tests;

namespace {

/// What can be seen and heard of one thing: a text, or a number that may differ a little.
struct Look {
    std::string Text;
    float Number = 0;
    // Orders by Text and then by Number, which LooksOf needs for sorting. The equality that comes
    // with it is exact; Differences allows a tolerance instead.
    auto operator<=>(const Look&) const = default;
};
/// Of all things of a scene, by their paths and kinds. Several may share one.
using Looks = std::map<std::string, std::vector<Look>>;

// The checks aren't exclusive, so a component of several kinds gives several entries. One of no
// kind listed here leaves no trace.
void Describe(const SceneComponent& component, const std::string& path, Looks& looks) {
    // Adds to the list of its key instead of replacing it, because siblings may have the same
    // path.
    auto say = [&](const char* what, Look look) { looks[path + " " + what].push_back(std::move(look)); };
    // A disabled renderer gives no entry at all. If one client shows the mesh and the other hides
    // it, the key is missing on one side, and that counts as a difference.
    if (auto* renderer = dynamic_cast<const MeshRenderer*>(&component); renderer && renderer->IsEnabled()) {
        std::string materials;
        for (const Ref<Material>& material : renderer->Materials)
            materials += material ? std::string(material->Name()) + " " : "none ";
        say("materials", {materials});
    }
    // Each system speaks for itself only, as its children get their own turn in DescribeTree.
    if (auto* particles = dynamic_cast<const ParticleSystem*>(&component);
        particles && particles->IsPlaying(WithChildren::No))
        say("plays", {});
    if (auto* trail = dynamic_cast<const TrailRenderer*>(&component))
        say("draws", {trail->IsEmitting ? "yes" : "no"});
    // One-shots are left out, since they are over too soon to be compared as a state. AfterALoss
    // counts them as they start.
    if (auto* audio = dynamic_cast<const AudioComponent*>(&component); audio && !audio->IsOneShot())
        say("sounds", {audio->IsPlaying() ? "yes" : "no"});
    if (auto* label = dynamic_cast<const Ui::Label*>(&component)) say("says", {label->PlainText()});
    if (auto* image = dynamic_cast<const Ui::Image*>(&component)) say("fills", {"", image->FillAmount});
    if (auto* group = dynamic_cast<const Ui::CanvasGroup*>(&component)) say("alpha", {"", group->Alpha});
    if (dynamic_cast<const BaseEntityView*>(&component)) {
        // A tenth of the place makes the tolerance of 0.1 one whole unit: 4.0 and 4.8 become 0.40
        // and 0.48 and are alike, 4.0 and 5.2 are not. The height isn't compared.
        const glm::vec3 place = component.Object().Position();
        say("x", {"", place.x / 10});
        say("z", {"", place.z / 10});
    }
}

/// What has just happened is told to whoever was there, and who comes back hears at once what is new to him.
bool IsNews(const std::string& path) {
    return path.starts_with("Hud/BattleLog") || path.starts_with("Hud/Hint") || path.ends_with("/Ring/Task");
}

/// Walls open only in the picture on the screen, and the two clients share one screen.
bool Opens(const std::string& path) {
    return path.ends_with("/Look/Walls") || path.ends_with("/Look/Decks");
}

/// A group is also gone once all that is in it has faded, as the bar of a dead hero, whatever its own alpha.
bool IsGone(const SceneObject& object) {
    const auto* group = object.Find<Ui::CanvasGroup>();
    // Below 0.05 a group counts as gone, so the last steps of a fade make no difference.
    if (!object.IsActiveSelf() || (group && group->Alpha < 0.05f)) return true;
    // Holds only for a group that draws nothing itself. The check for children is needed because
    // all_of is true for none, and an empty group would pass for gone.
    return group && !object.Find<Ui::Image>() && !object.Find<Ui::Label>() && !object.Children().empty() &&
           std::ranges::all_of(object.Children(), [](const auto& child) { return IsGone(*child); });
}

void DescribeTree(const SceneObject& object, Looks& looks) {
    const std::string path = object.Path();
    // Leaves out all that is below as well. That is also why IsGone may look at an object's own
    // active flag only: its parents have been asked before.
    if (IsGone(object) || IsNews(path) || Opens(path)) return;
    for (const auto& component : object.Components())
        Describe(*component, path, looks);
    for (const auto& child : object.Children())
        DescribeTree(*child, looks);
}

Looks LooksOf(const MatchFacade& facade) {
    Looks looks;
    // Starts from the scene that this client's environment is in, so that each facade gives the
    // looks of its own client.
    for (const auto& root : facade.Environment.Object().Scene()->Top.Children())
        DescribeTree(*root, looks);
    // Things that share a path may come in another order on the other client, and Differences
    // compares the lists one by one.
    for (auto& [path, all] : looks)
        std::ranges::sort(all);
    return looks;
}

// Writes both parts of each look, so {"yes"} becomes [yes0.00] and {"", 0.5} becomes [0.50]. An
// empty list gives an empty text.
std::string ToText(const std::vector<Look>& looks) {
    std::string text;
    for (const Look& look : looks)
        text += fmt::format("[{0}{1:.2f}]", look.Text, look.Number);
    return text;
}

std::vector<std::string> Differences(const MatchFacade& own, const MatchFacade& witness) {
    constexpr float tolerance = 0.1f;
    auto isAlike = [](const Look& a, const Look& b) {
        return a.Text == b.Text && std::abs(a.Number - b.Number) <= tolerance;
    };
    Looks seen = LooksOf(own), wanted = LooksOf(witness);
    std::vector<std::string> differences;
    // Gives an empty list to each key that only the witness has, so the loop over seen meets the
    // keys of both.
    for (const auto& [path, looks] : wanted)
        seen.try_emplace(path);
    // A key that only the own client has gets its empty list from wanted[path]. If an effect plays
    // for the witness alone, the line ends in " in place of [0.00]" with nothing before it.
    for (const auto& [path, looks] : seen)
        if (!std::ranges::equal(looks, wanted[path], isAlike))
            differences.push_back(path + ": " + ToText(looks) + " in place of " + ToText(wanted[path]));
    return differences;
}

/// Something that lasts for a while. What needs no end is over by itself.
struct Situation {
    // Becomes part of the test's name, so it must be unique and made of letters and digits.
    const char* Name;
    const char* Record;
    int Hero, EnemyHero;
    // Begin runs three times in one match, so it must work again after End. It has to change
    // something that the witness shows half a second later. An empty End means that the thing is
    // over by itself within 4 seconds.
    std::function<void(StagedMatch&)> Begin, End;
    const char* Untold = ""; ///< what the match doesn't say of one that has begun meanwhile
};

struct AfterALoss : testing::TestWithParam<Situation> {};

// Takes one situation through three losses: the line goes down in its midst, before it begins, and
// before it ends. After each return the looks of the own client have to become those of the
// witness. Between the losses the end is compared with the line up, so that a leftover of one
// round isn't blamed on the next.
TEST_P(AfterALoss, HeSeesWhatEverybodySees) {
    const Situation& situation = GetParam();
    StagedMatch match(situation.Record, situation.Hero, ConnectType::Server, MatchModifierType::None,
                      situation.EnemyHero);
    const MatchFacade& witness = match.AddWitness();
    Tests::Player& player = match.Player;
    // Declared before the subscription, so it outlives the callback that writes to it. Both
    // clients play through the one mixer, so what both of them sound is in here twice.
    std::multiset<std::string> sounds;
    const Subscription hearing = MainMixer().Started.Subscribe([&](const SoundEvent& sound) {
        if (sound.IsOneShot()) sounds.insert(std::string(sound.Name()));
    });
    match.WaitForSpawn();
    match.CalmBots();
    player.Wait(4);
    // What fades may do so some frames earlier or later, and names come back only after a while.
    auto compare = [&](const char* when, std::string_view untold = {}) {
        // One frame without differences within 60 is enough. If there is none, the differences of
        // the last frame are reported.
        std::vector<std::string> differences;
        for (int frame = 0; frame < 60; frame++, player.Frames()) {
            differences = Differences(match.Facade(), witness);
            // An empty text is found in every line, so without the first check nothing would ever
            // be reported.
            std::erase_if(differences, [&](const std::string& line) {
                return !untold.empty() && line.find(untold) != line.npos;
            });
            if (differences.empty()) return;
        }
        ADD_FAILURE() << when << ":\n" << fmt::format("{}", fmt::join(differences, "\n"));
    };
    // Expects the line to be down already, and brings it up again.
    auto comeBack = [&](const char* when, std::string_view untold = {}) {
        player.Wait(0.5);
        // Listens for a second while the line is still down. What sounds then goes on anyway and
        // isn't held against the return.
        sounds.clear();
        player.Wait(1);
        const std::multiset<std::string> before = std::exchange(sounds, {}); // what sounds again and again
        match.SetLineDown(false);
        player.WaitUntil([&] { return match.Facade().Match().NeedUpdate(); }, "the new line", 5);
        player.Wait(0.5);
        // He may hear what he can do now. What happens in this moment sounds for both.
        const std::set<std::string> own{"AbilityReady", "Ready", "Countdown"};
        // An even count means that both clients have played it. A sound heard once, that is
        // neither his own nor one of those before, came from the return alone.
        for (const std::string& sound : sounds)
            EXPECT_TRUE(own.contains(sound) || before.contains(sound) || sounds.count(sound) % 2 == 0)
                << sound << " sounds " << when;
        compare(when, untold);
        // Compared again later, because what fits right after the return may still change, as when
        // an effect stops for one client only.
        player.Wait(1.5);
        compare(when, untold);
    };
    auto begin = [&] {
        // Guards against a situation that shows nothing, for which all the comparisons would pass
        // without having tested anything.
        const Looks before = LooksOf(witness);
        situation.Begin(match);
        player.Wait(0.5);
        EXPECT_NE(LooksOf(witness), before) << "there is nothing to see";
    };
    auto end = [&] {
        if (situation.End) situation.End(match);
        player.Wait(situation.End ? 0.5 : 4);
    };

    // If the two already differ here, later differences don't come from the loss.
    compare("before any loss");
    begin();
    match.SetLineDown(true);
    comeBack("after a loss in its midst");
    end();
    compare("after its end");

    // Now the line goes first, so the own client learns of the situation only by coming back. Just
    // this round passes Untold, since in the others he saw it begin.
    match.SetLineDown(true);
    begin();
    comeBack("after a loss in which it began", situation.Untold);
    end();
    compare("after its second end");

    begin();
    match.SetLineDown(true);
    // It ends while he is away, so he returns with the old looks and has to drop them.
    end();
    comeBack("after a loss in which it ended");
}

// Captures by value, since the function is kept in the table long after this call.
std::function<void(StagedMatch&)> Use(int player, int ability) {
    return [=](StagedMatch& match) { match.UseAbility(player, ability); };
}

/// Something of the level that isn't broken yet.
template<class Kind>
void HurtA(StagedMatch& match, int damage) {
    for (auto [thing, hp, network] : match.Entities().Each<const HpData, const NetworkData, With<Kind>>()) {
        // Takes the first that has health left and stops there. Once one is broken, the next call
        // finds another, which lets the same situation begin three times. With none left it does
        // nothing.
        if (hp.Hp > 0) return match.Hurt(network.Id, Me, damage);
    }
}

// The condition of the wait does the work: each check moves the enemy and brings the next gem
// nearer, until his team has three.
void GiveGems(StagedMatch& match) {
    float angle = 0;
    match.Player.WaitUntil(
        [&] {
            // Leads him around the middle at a distance of 2. A round takes about 157 checks of
            // 0.04 radians.
            match.Hold(Enemy, glm::vec2(std::cos(angle), std::sin(angle)) * 2.f);
            angle += 0.04f;
            auto& mode = match.The<GemGrabModeDynamicData>();
            mode.TimeFromLastSpawn += 0.1f;
            return mode.Team2Score >= 3;
        },
        "his gems");
    match.The<GemGrabModeDynamicData>().TimeFromLastSpawn = 0; // none comes just while the line does
}

// Sets the outcome directly instead of letting someone walk there and wait for it.
void TakeThePoint(StagedMatch& match) {
    auto& point = match.The<CapturePointData>();
    point.IsFirstCapture = false;
    point.OwnerTeam = Team::Team2;
    match.The<CapturePointScoreData>().Team2Score = 90;
}
void FreeThePoint(StagedMatch& match) {
    match.The<CapturePointData>().OwnerTeam = Team::Team1;
}

/// A wave begins, or it ends.
void TurnLaser(StagedMatch& match) {
    // Ends whichever phase is running, so the same function serves as Begin and as End.
    match.The<LaserDynamicData>().RemainingTime = 0;
}

void SetTimeOfCharges(StagedMatch& match, float seconds) {
    for (auto [charge, duration] : match.Entities().Each<DurationData, With<CapsuleContainerData>>())
        duration.RemainingDuration = seconds;
}

// Where Begin and End are the same use of an ability, the second use ends what the first began.
// The damage of 10000 is meant to break a thing, that of 10 to leave it standing but hurt.
const Situation Situations[] = {
    {"Wounds", "Arena", Kestrel, 0, [](StagedMatch& match) { match.Hurt(match.HeroOf(Enemy), Nobody, 30); }},
    {"AnEnemyDown",
     "Arena",
     Kestrel,
     0,
     [](StagedMatch& match) { match.KnockDown(Enemy, 3); },
     {},
     "Timer/Fill"},
    {"Death", "Arena", Kestrel, 0, [](StagedMatch& match) { match.Kill(Me, Enemy); }},
    {"ATaunt", "Arena", Kestrel, 0, [](StagedMatch& match) { match.Taunt(Enemy); }},
    {"AnEnemysDeath", "Arena", Kestrel, 0, [](StagedMatch& match) { match.Kill(Enemy, Me); }},
    {"ThePoint", "Arena", Kestrel, 0, TakeThePoint, FreeThePoint},
    {"ABrokenThing", "Arena", Kestrel, 0,
     [](StagedMatch& match) { HurtA<BreakableObjectTag>(match, 10000); }},
    {"ADamagedThing", "Arena", Kestrel, 0, [](StagedMatch& match) { HurtA<BreakableObjectTag>(match, 10); }},
    {"ALitBarrel", "Barrels", Kestrel, 0,
     [](StagedMatch& match) { HurtA<ExplosionBarrelDynamicData>(match, 10000); }},
    {"Gems", "GemGrab", Kestrel, 0, GiveGems, [](StagedMatch& match) { match.Kill(Enemy, Me); }},
    {"ALaser", "MovingPoint", Kestrel, 0, TurnLaser, TurnLaser},
    {"TakenCharges", "Ultimates", Kestrel, 0, [](StagedMatch& match) { SetTimeOfCharges(match, 10); },
     [](StagedMatch& match) { SetTimeOfCharges(match, 0); }},
    {"ARefill", "Arena", Lynx, 0, Use(Me, 1)},
    {"Veil", "Arena", Wisp, Wisp, Use(Enemy, 1), Use(Enemy, 1)},
    {"OwnVeil", "Arena", Wisp, Wisp, Use(Me, 1), Use(Me, 1)},
    {"Poltergeist", "Arena", Wisp, Wisp, Use(Enemy, 3)},
    {"Updraft", "Arena", Corona, Corona, Use(Enemy, 2)},
    {"Frenzy", "Arena", Lynx, Lynx, Use(Enemy, 3)},
    {"Limpet", "Arena", Lynx, Lynx, Use(Enemy, 2)},
    {"Leap", "Arena", Shrike, Shrike, Use(Enemy, 2)},
    {"Maelstrom", "Arena", Bulwark, Bulwark, Use(Enemy, 3)},
    {"Rampart", "Arena", Bulwark, Bulwark, Use(Enemy, 2)},
    {"Tumble", "Arena", Pangolin, Pangolin, Use(Enemy, 1), Use(Enemy, 1)},
    {"Springboard", "Arena", Pangolin, Pangolin, Use(Enemy, 2)},
    {"Roundup", "Arena", Magpie, Magpie, Use(Enemy, 3)},
};

INSTANTIATE_TEST_SUITE_P(Reconnect, AfterALoss, testing::ValuesIn(Situations),
                         [](const auto& info) { return std::string(info.param.Name); });

TEST(Reconnect, AMatchThatEndsMeanwhileHasItsEnd) {
    StagedMatch match("Arena", Kestrel, ConnectType::Server);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.SetLineDown(true);
    // Decided while he is away, so he can know of the end only from what he is told on his return.
    match.Decide();
    player.Wait(8);
    match.SetLineDown(false);
    player.WaitUntil([&] { return match.Facade().Match().State().Peek() == MatchState::Finished; },
                     "the result", 5);
    EXPECT_EQ(match.Facade().Match().GetResult()->WinnerTeam, Team::Team1);
    EXPECT_FALSE(player.SeesText("Reconnecting"));
}

TEST(Reconnect, WhoFellMeanwhileIsToldByWhom) {
    StagedMatch match("Arena", Kestrel, ConnectType::Server);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.CalmBots();
    // Neighbouring rounds have different killers, so a name left over from the death before would
    // be noticed. The third goes back to the first killer.
    for (int killer : {Enemy, Enemy + 1, Enemy}) {
        match.SetLineDown(true);
        match.Kill(Me, killer);
        player.Wait(0.5);
        match.SetLineDown(false);
        player.WaitUntil([&] { return match.Facade().Match().NeedUpdate(); }, "the new line", 5);
        player.Wait(0.5);
        EXPECT_EQ(player.Text("Waiting/By"), killer == Enemy ? "Sable got you" : "Heron got you");
        // He has to be alive again before the next round can kill him.
        match.WaitForSpawn();
    }
}

TEST(Reconnect, WhoFellVeiledAndIsVeiledAgainIsNotSeen) {
    StagedMatch match("Arena", Kestrel, ConnectType::Server, MatchModifierType::None, Wisp);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.CalmBots();
    match.UseAbility(Enemy, 1);
    player.Wait(0.4);
    match.Kill(Enemy, Me);
    // Long enough for the own client to see him fall before the line goes. It misses his return
    // and his second veil.
    player.Wait(0.1);
    match.SetLineDown(true);
    const Entity enemy = NetworkDataUtils::TryGetNetworkEntity(match.Entities(), match.IdOf(Enemy));
    // Asks the entities of the match, which go on while the line is down, and not the view of the
    // client.
    player.WaitUntil([&] { return match.Entities().Get<PlayerData>(enemy).Active; }, "his return");
    player.Wait(0.1);
    match.UseAbility(Enemy, 1);
    player.Wait(0.4);
    match.SetLineDown(false);
    player.WaitUntil([&] { return match.Facade().Match().NeedUpdate(); }, "the new line", 5);
    player.Wait(0.5);
    const BaseEntityView& body = *match.Facade().CurrentTarget.GetTarget(match.HeroOf(Enemy));
    // The object has to be active while every mesh in it is disabled. An inactive one would be
    // unseen too, but not because of the veil.
    EXPECT_TRUE(body.Object().IsActive());
    for (const MeshRenderer* part : body.Object().FindAllInTree<MeshRenderer>())
        EXPECT_FALSE(part->IsEnabled()) << part->Object().Path();
}

TEST(Reconnect, WhoWasTurnedMeanwhileLooksAheadFromTheFirstPictureOn) {
    StagedMatch match("Arena", Kestrel, ConnectType::Server);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.CalmBots();
    match.Face({0, 10});
    player.Wait(0.5);
    match.SetLineDown(true);
    player.Wait(1);
    const Entity me = NetworkDataUtils::TryGetNetworkEntity(match.Entities(), match.IdOf(Me));
    float& wanted = match.Entities().Get<PlayerInputData>(me).Rotation;
    // A third of a full turn, far more than the 3 degrees allowed below, so a camera that kept its
    // old direction fails.
    wanted += 120;
    // A copy, because wanted refers to the live input, which may change after the return.
    const float turned = wanted;
    player.Wait(0.5);
    match.SetLineDown(false);
    player.WaitUntil([&] { return match.Facade().Match().NeedUpdate(); }, "the new line", 5);
    // Starts with the first frame after the return, without the usual wait, so a camera that turns
    // there slowly is noticed. DeltaAngle compares around the circle: 420 and 60 degrees are the
    // same direction.
    for (int frame = 0; frame < 10; frame++, player.Frames())
        EXPECT_LT(std::abs(Math::DeltaAngle(Math::ToEuler(Camera::Main()->Object().Rotation()).y, turned)), 3)
            << frame;
}

TEST(Reconnect, WhoIsInTheAirStillHasHisJet) {
    StagedMatch match("Arena", Kestrel, ConnectType::Server, MatchModifierType::None, Shrike);
    const MatchFacade& witness = match.AddWitness();
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.CalmBots();
    player.Wait(4);
    match.SetLineDown(true);
    match.UseAbility(Enemy, 2);
    player.Wait(0.45); // by now nothing pushes him any more
    match.SetLineDown(false);
    player.WaitUntil([&] { return match.Facade().Match().NeedUpdate(); }, "the new line", 5);
    player.Wait(0.2);
    auto hasJet = [](const MatchFacade& facade) {
        // Describe writes this key only for a system that is playing, so its presence is enough.
        return std::ranges::any_of(LooksOf(facade),
                                   [](const auto& look) { return look.first.ends_with("/Jet plays"); });
    };
    // Shows that the jet is still on for whoever was never away. Without it the next line would
    // ask for something that may be over.
    EXPECT_TRUE(hasJet(witness));
    EXPECT_TRUE(hasJet(match.Facade()));
}

/// What switches an effect on comes a step before the match says that the ability is active.
TEST(Reconnect, NoEffectStaysOnWhoeverHadJustBegunIt) {
    StagedMatch match("Arena", Shrike, ConnectType::Server, MatchModifierType::None, Wisp);
    Tests::Player& player = match.Player;
    match.WaitForSpawn();
    match.CalmBots();
    player.Wait(4);
    for (int frames = 0; frames < 14; frames++) {
        match.UseAbility(Me, 2);
        match.UseAbility(Enemy, 2);
        player.Frames(frames);
        match.SetLineDown(true);
        player.Wait(3);
        match.SetLineDown(false);
        player.WaitUntil([&] { return match.Facade().Match().NeedUpdate(); }, "the new line", 5);
        player.Wait(1);
        for (const auto& [path, looks] : LooksOf(match.Facade())) {
            const bool isEffect =
                path.find("/Dash/Dash/") != path.npos || path.find("/Leap/Leap/") != path.npos;
            // The one look allowed is a single "no", from a trail that doesn't draw or a lasting
            // sound that is silent. A playing particle system gives an empty text and fails, and
            // one that has stopped has no key here at all.
            EXPECT_FALSE(isEffect && looks != std::vector{Look{"no"}}) << path << " after " << frames;
        }
    }
}

} // namespace
