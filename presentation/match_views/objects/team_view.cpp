/*
 * Switches an object's materials and paired objects by whether its team is the local player's.
 * Init stores the local team and checks the material lists; team changes from the match then pass
 * through Known into SetCurrentTeam, which makes the switch. A team told before Init is only
 * remembered, since the settings still count as invalid.
 */
#include "presentation/match_views/objects/team_view.h"

#include "engine/core/log.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(TeamViewComponent);

TeamViewComponent::TeamViewComponent() {
    _team.On<"CurrentTeam">([this](Team team) { SetCurrentTeam(Known(team)); });
}

void TeamViewComponent::Init() {
    _localPlayerTeam = Facade().GetLocalPlayerTeam();
    _isSettingsValid = true;
    for (const TeamRendererSettings& settings : Renderers) {
        // &= doesn't short-circuit, so the enemy list is checked and reported even when the ally
        // list has failed.
        _isSettingsValid &= Check(settings.AllyMaterials, "ally");
        _isSettingsValid &= Check(settings.EnemyMaterials, "enemy");
    }
    // Of what hangs on a hero the match says no team.
    if (const Team known = Known(Team::Unknown); known != Team::Unknown) SetCurrentTeam(known);
}

bool TeamViewComponent::Check(const Renderer::MaterialList& materials, std::string_view side) const {
    if (materials.empty()) Log::Plain("{0} has no {1} materials assigned!", Object().Name, side);
    for (std::size_t i = 0; i < materials.size(); i++)
        if (!materials[i]) Log::Plain("{0} has NULL {1} material at [{2}]!", Object().Name, side, i);
    return !materials.empty() && std::ranges::count(materials, Ref<Material>()) == 0;
}

void TeamViewComponent::SetCurrentTeam(Team team) {
    _currentTeam = team;
    // The team is stored before this return, so IsAlliedToLocalPlayer follows it even where bad
    // materials keep the look unchanged.
    if (!_isSettingsValid) return;
    bool isAllied = IsAlliedToLocalPlayer();
    for (const TeamRendererSettings& settings : Renderers)
        settings.Renderer->Materials = isAllied ? settings.AllyMaterials : settings.EnemyMaterials;
    for (const auto& [ally, enemy] : Objects) {
        if (ally) ally->SetActive(isAllied);
        if (enemy) enemy->SetActive(!isAllied);
    }
}

} // namespace Quarvel
