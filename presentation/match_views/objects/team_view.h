// Gives an object the look of an ally or of an enemy, as the local player sees it.
#pragma once

#include "engine/rendering/renderer.h"
#include "presentation/match/match_view.h"

namespace Quarvel {

class TeamViewComponent final : public MatchView {
public:
    struct TeamRendererSettings {
        Engine::Ref<Engine::Renderer> Renderer;
        Engine::Renderer::MaterialList AllyMaterials, EnemyMaterials;
        FIELDS(TeamRendererSettings, Renderer, AllyMaterials, EnemyMaterials);
    };
    struct TeamObjectSettings {
        Engine::Ref<Engine::SceneObject> AllyObject, EnemyObject;
        FIELDS(TeamObjectSettings, AllyObject, EnemyObject);
    };

    TeamViewComponent();

    Team Side = Team::Unknown; ///< in whose home it is, if it belongs to nobody

    bool IsAlliedToLocalPlayer() const { return _localPlayerTeam == _currentTeam; }
    void SetCurrentTeam(Team team);

private:
    void Init() override;
    Team Known(Team said) const { return Side == Team::Unknown ? TeamOrOwners(said) : Side; }
    bool Check(const Engine::Renderer::MaterialList& materials, std::string_view side) const;

    std::vector<TeamRendererSettings> Renderers;
    std::vector<TeamObjectSettings> Objects;

    Watch<ITeamOutputComponent> _team{*this};
    Team _localPlayerTeam = Team::Unknown, _currentTeam = Team::Unknown;
    bool _isSettingsValid = false;

    FIELDS(TeamViewComponent, Side, Renderers, Objects);
};

} // namespace Quarvel
