// Draws the aim cones and the bots' grid of the running match, as the debug panel's switches say.
#include "devtools/overlay/debug_controller.h"
#include "devtools/views/gizmo_lines.h"
#include "engine/scenes/scene.h"
#include "foundation/extensions/scene_extensions.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

class LevelGizmos final : public SceneComponent, public Injectable {
    void OnInject() override { _controller = TryUse<DebugController>(); }

    void OnLateUpdate() override {
        _lines->Lines.clear();
        if (_controller && _controller->ShowsGrid) DrawGrid();
        if (_controller && _controller->ShowsCones) DrawCones();
    }

    void DrawGrid() {
        if (!_grid->Config)
            _grid->Config = Level().Top.FindInTree<Gameplay::Core::Logic::GridAuthoring>(Inactive::Include);
        _lines->AddGrid(_grid->Nodes());
    }

    void DrawCones() {
        auto* level = SceneExtensions::GetComponentInRoot<EnvironmentPivot>(Level());
        MatchFacade* match = level ? level->Facade() : nullptr;
        if (match && match->Match().NeedUpdate()) FollowHeroes(*match);
        for (const auto* view : Level().Top.FindAllInTree<IEllipticConeDebugView>())
            _lines->AddCone(*view);
    }

    /// Each cone hangs on the body that stands for its hero, and so is shown while he is.
    void FollowHeroes(MatchFacade& match) {
        for (int player : match.Helper.PlayerIds()) {
            for (int hero : match.Helper.GetPlayerHeroes(player)) {
                const BaseEntityView* body = match.CurrentTarget.GetTarget(hero);
                Ref<SceneObject>& cone = _cones[hero];
                if (body && !cone) cone = &match.Entities.Instantiate(hero, *_heroCone);
                if (body && cone->Parent() != &body->Object()) cone->MoveTo(body->Object(), Keep::Local);
            }
        }
    }

    Scene& Level() const { return *Object().Scene(); }

    Ref<DebugController> _controller;       ///< at a reload it goes before the level does
    std::map<int, Ref<SceneObject>> _cones; ///< by the hero's network id

    Ref<GizmoLines> _lines;
    Ref<GridPresentation> _grid;
    Ref<SceneObject> _heroCone;
    FIELDS(LevelGizmos, _lines, _grid, _heroCone);
};
REGISTER_CONTENT(LevelGizmos);

} // namespace Quarvel
