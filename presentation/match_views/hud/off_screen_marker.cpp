// The portrait at the edge of the screen that stands for a hero who is out of view.
#include "client/view_components/texts/locale_component.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/hud/taunt_view.h"

namespace Quarvel {

using namespace Engine;

/// An ally's shows while he lives. An enemy's only while he and the local player have to do with each other,
/// or he carries the gems that would win. Its states are "Enabled" or "Disabled", "IsFriendly" or "IsEnemy",
/// and "NormalHp" or "LowHp".
class PlayerHudOffScreenOutputComponent final : public MatchView {
public:
    // Health answers two questions, whether it is low and whether there is any left to show, so
    // its handler settles both. The one for the maximum touches only the first.
    PlayerHudOffScreenOutputComponent() : MatchView(Target::Hero) {
        _health.On<"MaxHp">([this](int) { ActualizeHealthState(); });
        _health.On<"Hp">([this](int) {
            ActualizeHealthState();
            ActualizeEnabledState();
        });
        _gems.On<"Gems">([this](int gems) {
            _gemsPanel->SetActive(gems > 0);
            _gemsLabel->SetValue(gems);
        });
        _gems.On<"IsMaxGemsOwnerInDominatingTeam">([this](bool) { ActualizeEnabledState(); });
    }

private:
    void Init() override {
        // Comes first, since what follows here and each later decision about states and aim
        // depends on the side.
        _isAllyTeam = IsAllied();
        if (!IsLocal()) {
            _stateComponent->SetValue(_isAllyTeam ? "IsFriendly" : "IsEnemy");
            _stateComponent->SetValue("NormalHp");
        }
        _tauntsView->Init(Facade(), PlayerNetworkId);
        // Hidden until news of health, gems or aim finds a reason to show it.
        _stateComponent->SetValue("Disabled");
    }
    void OnDisposing() override { _aiming.Dispose(); }

    void OnChangeEntityId(int, int entity) override {
        // What was subscribed for the former hero has to go before the new one is followed, and
        // with it both flags. Otherwise an aim at the old hero would keep the marker of the new
        // one on.
        _aiming.Dispose();
        _isTargetingLocalPlayer = _isTargetedByLocalPlayer = false;
        if (entity == 0) return;
        _heroPortraitContent->SetValue(Facade().Helper.GetLooksId(entity));
        // An ally matters in any case, so his aim needn't be followed.
        if (_isAllyTeam) return;
        // Makes a handler that writes to the flag it was given, which is a field of this view and
        // not a copy. The flag holds as long as one of the reported ids belongs to the local
        // player.
        auto noteIn = [this](bool& hasLocal) {
            return [this, &hasLocal](const auto& ids) {
                hasLocal = std::ranges::any_of(ids, [this](int id) { return IsOfLocalPlayer(id); });
                ActualizeEnabledState();
            };
        };
        _aiming += Facade().AimTarget.OnTargets(entity, noteIn(_isTargetingLocalPlayer));
        _aiming += Facade().AimTarget.OnAttackers(entity, noteIn(_isTargetedByLocalPlayer));
    }

    bool IsOfLocalPlayer(int entity) const {
        // The ids are those of entities, while the local player is known by his player id, so the
        // owner is looked up first.
        return Facade().Helper.TryGetOwnerPlayerNetworkId(entity, false) == Facade().PlayerNetworkId();
    }

    void ActualizeHealthState() {
        int maxHp = _health.Last<"MaxHp">();
        // With a threshold of 0.5 and a maximum of 3000, 1500 is low and 1501 isn't. Without the
        // check for a maximum, 0 of 0 would count as low.
        bool isLow = maxHp > 0 && _health.Last<"Hp">() <= _lowHpThreshold * maxHp;
        // An enemy keeps the "NormalHp" that Init has set, so his health isn't given away.
        if (_isAllyTeam) _stateComponent->SetValue(isLow ? "LowHp" : "NormalHp");
    }

    void ActualizeEnabledState() {
        // One reason is enough to matter, but none of them shows a hero without health.
        bool matters = _isAllyTeam || _isTargetedByLocalPlayer || _isTargetingLocalPlayer ||
                       _gems.Last<"IsMaxGemsOwnerInDominatingTeam">();
        bool isActive = matters && _health.Last<"Hp">() > 0;
        _stateComponent->SetValue(isActive ? "Enabled" : "Disabled");
        _tauntsView->SetViewActive(isActive);
    }

    Ref<StateComponent> _stateComponent;
    Ref<ContentComponent> _heroPortraitContent;
    Ref<SceneObject> _gemsPanel;
    Ref<LocaleComponent> _gemsLabel;
    float _lowHpThreshold = 0.5f;
    Ref<MatchTauntViewComponent> _tauntsView;
    FIELDS(PlayerHudOffScreenOutputComponent, _stateComponent, _heroPortraitContent, _gemsPanel, _gemsLabel,
           _lowHpThreshold, _tauntsView);

    Watch<IHpOutputComponent> _health{*this};
    Watch<ICharacterGemsOutputComponent> _gems{*this};
    // Holds for one entity only, and is emptied when that changes or the view goes.
    DisposableList _aiming;
    bool _isAllyTeam = false, _isTargetingLocalPlayer = false, _isTargetedByLocalPlayer = false;
};
REGISTER_CONTENT(PlayerHudOffScreenOutputComponent);

} // namespace Quarvel
