#include "presentation/match_end/end_match_system.h"

#include "client/services/content/content_service.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/rendering/camera.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/rect.h"
#include "presentation/match/canvas_system.h"

namespace Quarvel {

using namespace Engine;
using PlayerResult = ResultData::PlayerResultData;

/// The name above a stand.
class EndMatchViewComponent final : public BaseElement {
public:
    void SetData(const PlayerResult& player, bool isMvp) {
        _state->SetValue(isMvp ? "Mvp" : "NotMvp");
        _name->SetValue(player.Name);
    }

private:
    Ref<StateComponent> _state;
    Ref<LocaleComponent> _name;
    FIELDS(EndMatchViewComponent, _state, _name);
};
REGISTER_CONTENT(EndMatchViewComponent);
REGISTER_CONTENT(EndMatchSystem);

void EndMatchSystem::Init(std::weak_ptr<MatchPresentationProcessor> processor) {
    _camera->Parent()->SetActive(false);
    _canvas->SetActive(false);
    _processor = std::move(processor);
}

Task<> EndMatchSystem::ShowLoading(std::shared_ptr<ResultContainer> container, bool skipTeams) {
    _container = container;
    _canvas->SetActive(true);
    const ResultData& result = container->Result;
    const PlayerResult* me = result.GetData(container->PlayerId);
    if (me == nullptr) throw std::runtime_error("the local player isn't in the match's result");
    bool isWin = me->Team == result.WinnerTeam;
    co_await _state->SetValueAsync(isWin ? "ShowWin" : "ShowLose");
    if (auto processor = _processor.lock()) processor->ShowFinishScreen();
    _state->SetValue(isWin ? "SceneWin" : "SceneLose");
    _camera->Parent()->SetActive(true);

    _isFirstLineOwn = isWin || skipTeams || result.WinnerTeam == Team::Unknown;
    std::vector<PlayerResult> players = result.PlayerResults;
    std::ranges::stable_partition(
        players, [&](const PlayerResult& player) { return player.PlayerId == me->PlayerId; });
    co_await MainLoop().EndOfFrame();
    for (const PlayerResult& player : players) {
        bool isOwn = player.Team == me->Team;
        std::vector<Stand>& line = isOwn == _isFirstLineOwn ? _firstLinePivots : _secondLinePivots;
        auto stand = std::ranges::find_if(line, [](const Stand& free) { return !free.Label; });
        if ((skipTeams && !isOwn) || stand == line.end()) continue;
        Place(player, *stand);
        co_await MainLoop().EndOfFrame();
    }
    UpdatePositions();
}

void EndMatchSystem::Place(const PlayerResult& player, Stand& stand) {
    int heroId = player.LastUsedHeroId;
    for (const StartPlayerData& start : _container->Meta->StartData().Players)
        if (heroId == 0 && start.PlayerId == player.PlayerId && !start.Heroes.empty())
            heroId = start.Heroes.front().Id;
    if (heroId == 0) return;
    stand.Content->SetValue(heroId);
    stand.Label = &Use<ContentService>().Instantiate(*_endMatchPrefab, _nameLabelsRoot.Get());
    stand.Label->SetAsFirstSibling();
    stand.Label->Find<EndMatchViewComponent>()->SetData(player, _container->Result.MVPId == player.PlayerId);
}

Task<> EndMatchSystem::HideLoading() {
    return _state->SetValueAsync("Hide");
}

Task<> EndMatchSystem::SetNextPosition(bool skipTeams) {
    if (!skipTeams)
        for (Stand& stand : _isFirstLineOwn ? _secondLinePivots : _firstLinePivots)
            if (stand.Label) stand.Label->SetActive(false);
    return _state->SetValueAsync(skipTeams || _isFirstLineOwn ? "ContinueWin" : "ContinueLose");
}

std::vector<glm::vec3> EndMatchSystem::HeroesPivots() const {
    std::vector<glm::vec3> pivots;
    for (const auto* line : {&_firstLinePivots, &_secondLinePivots})
        for (const Stand& stand : *line)
            pivots.push_back(stand.Content->Object().Position());
    return pivots;
}

void EndMatchSystem::OnLateUpdate() {
    if (_container) UpdatePositions();
}

void EndMatchSystem::UpdatePositions() {
    auto& canvas = *_canvas->Find<CanvasSystem>();
    for (const auto* line : {&_firstLinePivots, &_secondLinePivots}) {
        for (const Stand& stand : *line) {
            if (!stand.Label) continue;
            glm::vec3 point = stand.HudPivot->Position();
            stand.Label->Find<Ui::Rect>()->SetAnchoredPosition(canvas.WorldToCanvas(point));
            stand.Label->LocalScale =
                glm::vec3(_scale.Evaluate(glm::distance(_camera->Position(), point) * _scaleFactor));
        }
    }
}

} // namespace Quarvel
