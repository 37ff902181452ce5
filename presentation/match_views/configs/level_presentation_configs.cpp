// The views of a level: its HUD and camera, the objects that stand in it, and those that a match adds.
#include "engine/core/log.h"
#include "engine/ui/canvas.h"
#include "foundation/configs/level_configs.h"
#include "foundation/contracts/breakable.h"
#include "presentation/match/canvas_system.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match_views/configs/presentation_config.h"

namespace Quarvel {

using namespace Engine;

// Copies the HUD, camera and aim sector that the environment pivot refers to, all under the
// level's network id. The helper gets its mode, modifier and environment id before any of these
// views exists.
class SceneRootPresentationConfig final : public BasePresentationConfig<SceneRootConfig::InitData> {
    bool Make(IPresentationComponentStorage&, const SceneRootConfig::InitData& data) override {
        NetworkIdHelper& helper = Facade().Helper;
        helper.GameModeType = data.StartData.GameModeType;
        helper.MatchModifier = data.StartData.ModifierType();
        helper.EnvironmentNetworkId = data.NetworkId;

        const EnvironmentPivot& level = Facade().Environment;
        // A level without a HUD pivot leaves the canvas system as it was. With one, the HUD needs
        // a canvas of its own, or NeededView throws; it is disabled before the canvas system is
        // given the HUD.
        if (SceneObject* hud = Add(level.HudPivot, data.NetworkId)) {
            NeededView<Ui::Canvas>(*hud).SetEnabled(false);
            // A HUD that names its roots hands them over one by one; for any other, its whole
            // rectangle serves as the canvas.
            auto* roots = hud->Find<ICanvasRoots>();
            roots ? Facade().Canvas.SetupHud(roots->MainRoot(), roots->SafeRoot(), roots->Covers(),
                                             roots->Ceilings(), roots->Keys())
                  : Facade().Canvas.SetCanvas(Ui::Rect::Of(*hud));
        }
        Add(level.CameraPivot, data.NetworkId);
        Add(level.AimSector, data.NetworkId);
        return true;
    }

    // Init asks for these only after Make has returned true. SetOwner isn't overridden here, so
    // they are given no player or hero.
    Prefabs AdditionalPrefabsOfLevel() const override { return Facade().Environment.LevelViews; }

    // Null for an unset pivot, which the caller must allow for. The copy goes to the top of the
    // scene with its local placement unchanged.
    SceneObject* Add(const Ref<SceneObject>& original, int networkId) {
        if (!original) return nullptr;
        SceneObject& view = Facade().Entities.Instantiate(networkId, *original);
        view.MoveToTop(Keep::Local);
        return &view;
    }
};
REGISTER_CONTENT(SceneRootPresentationConfig);

class SceneObjectPresentationConfig final : public BasePresentationConfig<SceneObjectConfig::InitData> {
    using Type = SceneObjectConfig::Type;

    bool Make(IPresentationComponentStorage&, const SceneObjectConfig::InitData& data) override {
        // Its parts go dark with it, and false keeps Init from adding further views. Nothing is
        // registered, so no record or target exists under its id.
        if (!data.Available) {
            if (data.VisualRoot) data.VisualRoot->SetActive(false);
            for (const auto& dependency : data.Dependencies)
                dependency->Object().SetActive(false);
            return false;
        }
        if (data.Type == Type::GemGrabSpawner) Facade().Helper.GemGrabSpawnerNetworkId = data.NetworkId;
        if (data.Type == Type::CapturePoint) Facade().Helper.CapturePointNetworkId = data.NetworkId;

        Register(data.Type, data.NetworkId, Object(), data.VisualRoot.Get(), "_visual");
        if (data.Type != Type::Breakable) return true;
        // Parts have network ids of their own but are named after the whole: "Crate" gives
        // "Crate_visual", then "Crate_visual_path_0" and "Crate_visual_path_1". The number is the
        // place in the list, so a part without a visual still uses one up.
        for (int i = 0; const auto& part : data.Dependencies)
            Register(data.Type, part->Id(), part->Object(), part->VisualRoot.Get(),
                     fmt::format("_visual_path_{0}", i++));
        return true;
    }

    void Register(Type type, int networkId, SceneObject& logic, SceneObject* visual,
                  const std::string& postfix) {
        if (visual == nullptr) return;
        visual->Name = Object().Name + postfix;
        Facade().Entities.CreateEntityRecord(networkId, *visual);
        // Other types end with their entity record, and so need no entity view on their visual.
        if (type != Type::Dynamic && type != Type::Breakable && type != Type::CapturePoint &&
            type != Type::GemGrabSpawner)
            return;

        auto* view = visual->Find<BaseEntityView>();
        // A missing view is only logged: the record stays, but there is no target and no bar, and
        // Make still succeeds.
        if (view == nullptr) return Log::Error("{0} has empty IEntityViewComponent?", Object().Name);
        Facade().CurrentTarget.SetEntity(networkId, *view);

        const EnvironmentPivot& level = Facade().Environment;
        // Whether there is a bar is asked of the logic object, but the bar is given to the visual,
        // which must then have an IBreakableView. Each part of a breakable passes here by itself
        // and can have its own bar.
        if (auto* breakable = logic.Find<IBreakableComponent>();
            breakable && !breakable->HideBar() && level.BreakableHudPrefab)
            NeededView<IBreakableView>(*visual).SetBreakable(
                Facade().Entities.LoadInPool(*level.BreakableHudPrefab, level.BreakableHudMaxItems));
    }
};
REGISTER_CONTENT(SceneObjectPresentationConfig);

class MechanicObjectPresentationConfig final : public BasePresentationConfig<MechanicObjectConfig::InitData> {
    bool Make(IPresentationComponentStorage&, const MechanicObjectConfig::InitData& data) override {
        MatchEntityStorage& entities = Facade().Entities;
        // The id is looked up only without a prefab; then a MechanicObjectConfig must stand on the
        // same object, as the result of Find is used unchecked.
        _viewPrefab
            ? entities.Instantiate(data.NetworkId, *_viewPrefab)
            : entities.LoadEntity(data.NetworkId,
                                  ContentIdUtility::ToBattle(Object().Find<MechanicObjectConfig>()->Id()));
        return true;
    }

    Ref<SceneObject> _viewPrefab; ///< without one, its battle content
    FIELDS_OF(MechanicObjectPresentationConfig, BasePresentationConfig, _viewPrefab);
};
REGISTER_CONTENT(MechanicObjectPresentationConfig);

} // namespace Quarvel
