/*
 * Stages the end of a match: cards and a headline over the slowed fight, then the heroes on their
 * stands. Init hides the camera and the canvas until ShowLoading, which assigns players to stands,
 * makes the cards while the curtain closes and places the heroes once it is shut. HideLoading or
 * SetNextPosition opens it again and relies on the closing time noted there. While the camera is
 * active, the cards follow their stands each late update.
 */
#include "presentation/match_end/end_match_system.h"

#include "client/services/content/content_service.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/content/loaded_objects.h"
#include "client/view_components/states/state_component.h"
#include "engine/rendering/renderer.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/rect.h"
#include "presentation/lobby/hero_display/hero_component.h"
#include "presentation/match/canvas_system.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match_end/end_match_view.h"
#include "presentation/models/cosmetics_model.h"

namespace Quarvel {

using namespace Engine;
using PlayerResult = ResultData::PlayerResultData;

namespace {

/// The last fight goes on slowly below the headline, until the curtain has closed.
struct SlowMotion {
    SlowMotion() { MainLoop().Clock.TimeScale = 0.25; }
    // Runs however the scope is left, so an exception while the cards are made can't leave the
    // game slow.
    ~SlowMotion() { MainLoop().Clock.TimeScale = 1; }
    SlowMotion(const SlowMotion&) = delete;
};

/// In the order in which it is put on. What a start record leaves open is what everybody has.
std::vector<int> Outfit(const CosmeticsModel& cosmetics, const StartHeroData& hero) {
    std::vector<int> outfit;
    for (auto [kind, id] : {std::pair(CosmeticsType::HeroSkin, hero.SkinId),
                            std::pair(CosmeticsType::HeroWeaponSkin, hero.WeaponSkinId),
                            std::pair(CosmeticsType::HeroVictoryPose, hero.VictoryPoseId)}) {
        // An id of 0 takes the hero's first default item of that kind; after that it is no longer
        // 0, and further defaults are ignored. With no default it stays 0, so the outfit has three
        // entries in any case.
        for (const CosmeticsItemModel* item : cosmetics.GetItems(hero.Id))
            if (id == 0 && item->Type == kind && item->IsDefault) id = item->Id;
        outfit.push_back(id);
    }
    return outfit;
}

} // namespace

REGISTER_CONTENT(EndMatchSystem);

void EndMatchSystem::Init(std::weak_ptr<MatchPresentationProcessor> processor) {
    _camera->Parent()->SetActive(false);
    _canvas->SetActive(false);
    _processor = std::move(processor);
}

Task<> EndMatchSystem::ShowLoading(std::shared_ptr<ResultContainer> container, bool skipTeams) {
    // Kept for more than later reading: the stands point at players inside its result, so it must
    // live as long as they do.
    _container = container;
    _canvas->SetActive(true);
    const ResultData& result = container->Result;
    const PlayerResult* me = result.GetData(container->PlayerId);
    if (me == nullptr) throw std::runtime_error("the local player isn't in the match's result");
    bool isWin = me->Team == result.WinnerTeam;
    const bool isDraw = result.WinnerTeam == Team::Unknown;
    // The winners stand in front. After a defeat these are the opponents, unless they are left
    // out; in a draw the own team takes the first line.
    _isFirstLineOwn = isWin || skipTeams || isDraw;
    const std::vector<Stand*> stands = LineUp(*me, skipTeams);
    {
        SlowMotion lastFight;
        // Awaited only below, after the cards, so that they are made during the closing and not
        // after it.
        const Task<> closing = _state->SetValueAsync(isDraw ? "ShowDraw" : isWin ? "ShowWin" : "ShowLose");
        // One by one: a portrait takes long to draw when it is first shown, and the curtain would wait.
        for (Stand* stand : stands) {
            // Real time, because the clock runs at a quarter: 0.2 seconds of game time would last
            // 0.8. Five cards thus take at least one second.
            co_await MainLoop().AfterRealTime(0.2);
            MakeCard(*stand, stand->Player->Team == me->Team);
        }
        co_await closing;
    }
    _closedAt = MainLoop().Clock.RealTime;
    // Where the level has a place for it
    if (auto* level = Object().Scene()->Top.FindInTree<EnvironmentPivot>(); level && level->Stands) {
        Object().SetPosition(level->Stands->Position());
        Object().SetRotation(level->Stands->Rotation());
        level->Stands->SetActive(true);
    }
    // The processor is held weakly and may be gone by now, in which case there is nothing to tell.
    if (auto processor = _processor.lock()) processor->ShowFinishScreen();
    _state->SetValue(isWin ? "SceneWin" : "SceneLose");
    _camera->Parent()->SetActive(true);

    // The opponents hold the first line here, so the stage takes their colour.
    if (!_isFirstLineOwn)
        for (auto* part : _stage->FindAllInTree<Renderer>())
            part->Overrides.SetColor("_TeamColor", _enemyColor);
    co_await MainLoop().EndOfFrame();
    // All at once, since the curtain is down: each frame more would be one of darkness.
    for (Stand* stand : stands)
        Place(*stand, stand->Player->Team == me->Team);
    UpdatePositions();
}

// Gives each player the first free stand of his team's line and returns the stands in that order.
// The result points into the two lines, so they must not be resized while it is in use.
std::vector<EndMatchSystem::Stand*> EndMatchSystem::LineUp(const PlayerResult& me, bool skipTeams) {
    const ResultData& result = _container->Result;
    std::vector<const PlayerResult*> players;
    for (const PlayerResult& player : result.PlayerResults)
        players.push_back(&player);
    // The first of a line stands in its middle.
    std::ranges::stable_sort(players, std::greater(), [&](const PlayerResult* player) {
        // Best player first, then the local one; the stable sort leaves the rest as the result
        // lists them. From A, me, C and best player D comes D, me, A, C.
        return std::pair(player->PlayerId == result.MVPId, player == &me);
    });
    std::vector<Stand*> taken;
    for (const PlayerResult* player : players) {
        const bool isOwn = player->Team == me.Team;
        // Equality covers both cases: own players go in front if that line is theirs, and
        // opponents go in front if it isn't.
        std::vector<Stand>& line = isOwn == _isFirstLineOwn ? _firstLinePivots : _secondLinePivots;
        auto stand = std::ranges::find(line, nullptr, &Stand::Player);
        const bool hasPlayed = LastHero(_container->Meta->StartData(), *player) != nullptr;
        // Players beyond the number of stands are dropped. One without a last hero must not get a
        // stand, because Place uses that hero without checking for null.
        if ((skipTeams && !isOwn) || stand == line.end() || !hasPlayed) continue;
        stand->Player = player;
        taken.push_back(&*stand);
    }
    return taken;
}

void EndMatchSystem::MakeCard(Stand& stand, bool isOwn) {
    stand.Label = &Use<ContentService>().Instantiate(*_endMatchPrefab, _nameLabelsRoot.Get());
    // Each new card goes before the earlier ones, so the best player's, if made first, ends up
    // last among them.
    stand.Label->SetAsFirstSibling();
    stand.Label->Find<EndMatchViewComponent>()->SetData(*stand.Player, isOwn, IsBest(*stand.Player));
}

void EndMatchSystem::Place(Stand& stand, bool isOwn) {
    const PlayerResult& player = *stand.Player;
    const StartHeroData* hero = LastHero(_container->Meta->StartData(), player);
    stand.Content->SetValue(hero->Id);
    const Team winners = _container->Result.WinnerTeam;
    const bool isMe = player.PlayerId == _container->PlayerId;
    const Color teamColor = isOwn ? _allyColor : _enemyColor;
    std::optional<Color> light;
    // In a draw nobody counts as beaten, so no one gets the losers' light.
    const bool isBeaten = winners != Team::Unknown && player.Team != winners;
    if (isBeaten) light = _loserLight;
    ShaderValues& podium = stand.Content->Object().FindInTree<Renderer>()->Overrides;
    // The local player's own colour goes before that of his team, and his podium isn't tinted as a
    // loser's even in defeat.
    podium.SetColor("_TeamColor", isMe ? _myColor : teamColor);
    if (isBeaten && !isMe) podium.SetColor("_Color", _loserStand);
    auto loaded = stand.ShipCharacterComponent->Get<BaseHeroComponent>();
    // The hero may appear only after this method has returned, so the handler holds copies of the
    // values, not references to locals.
    _disposables +=
        loaded->Subscribe([teamColor, light, isBeaten, outfit = Outfit(Use<CosmeticsModel>(), *hero)](
                              const Ref<BaseHeroComponent>& shown) {
            // Nothing is shown yet, or no longer.
            if (!shown) return;
            shown->TeamColor = teamColor;
            shown->Lamplight = light;
            shown->IsBeaten = isBeaten;
            for (int itemId : outfit)
                shown->SetCharacterCosmetics(itemId);
        });
    if (IsBest(player)) Ref(stand.Content->Object().Find<StateComponent>())->SetValue("Best");
}

bool EndMatchSystem::IsBest(const PlayerResult& player) const {
    return player.PlayerId == _container->Result.MVPId;
}

Task<> EndMatchSystem::HideLoading() {
    return _state->SetValueAsync(Opening());
}

// Picks the opening by how long the curtain has been shut, in real time. Closed at 10.00, it gives
// "Hide" at 10.03 and "HideAtOnce" at 10.30.
const char* EndMatchSystem::Opening() const {
    constexpr double shortTime = 0.05;
    return MainLoop().Clock.RealTime - _closedAt > shortTime ? "HideAtOnce" : "Hide";
}

Task<> EndMatchSystem::SetNextPosition(bool skipTeams) {
    // Whichever line the opponents hold, their cards go before the view moves on.
    if (!skipTeams)
        for (Stand& stand : _isFirstLineOwn ? _secondLinePivots : _firstLinePivots)
            if (stand.Label) stand.Label->SetActive(false);
    if (skipTeams) _state->SetValue(Opening()); // there is no line-up to show first
    // "ContinueWin" stands for the own team being in the first line, so it is also used after a
    // draw.
    return _state->SetValueAsync(skipTeams || _isFirstLineOwn ? "ContinueWin" : "ContinueLose");
}

// Empty stands are included, so the number of points doesn't tell how many heroes are shown.
std::vector<glm::vec3> EndMatchSystem::HeroesPivots() const {
    std::vector<glm::vec3> pivots;
    for (const auto* line : {&_firstLinePivots, &_secondLinePivots})
        for (const Stand& stand : *line)
            pivots.push_back(stand.Content->Object().Position());
    return pivots;
}

void EndMatchSystem::OnLateUpdate() {
    if (_camera && _camera->IsActive()) UpdatePositions();
}

// Projects each stand's pivot onto the canvas and puts its card there. Stands without a card are
// skipped, which covers those that no player has taken.
void EndMatchSystem::UpdatePositions() {
    auto& canvas = *_canvas->Find<CanvasSystem>();
    for (const auto* line : {&_firstLinePivots, &_secondLinePivots}) {
        for (const Stand& stand : *line) {
            if (!stand.Label) continue;
            glm::vec3 point = stand.HudPivot->Position();
            stand.Label->Find<Ui::Rect>()->SetAnchoredPosition(canvas.WorldToCanvas(point));
            // The size comes from the curve, read at the camera's distance times the factor: at
            // distance 10 and factor 0.1 it is read at 1.
            stand.Label->LocalScale =
                glm::vec3(_scale.Evaluate(glm::distance(_camera->Position(), point) * _scaleFactor));
        }
    }
}

} // namespace Quarvel
