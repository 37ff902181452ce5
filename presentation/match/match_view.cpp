#include "presentation/match/match_view.h"

#include "engine/core/log.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

namespace {

template<class... Components>
bool IsAnyOf(int typeId) {
    return ((typeId == Components::TypeId) || ...);
}

bool IsCharacterOnly(int typeId) {
    return IsAnyOf<ICurrentTargetsOutputComponent, IHpOutputComponent,
                   IWeaponModifierEnablePercentOutputComponent, IWeaponFireOutputComponent,
                   IEnableInvisibleOutputComponent, IBlinkAbilityOutputComponent, ITelekinesisOutputComponent,
                   IBallAbilityParamsOutputComponent, IBallAbilityOutputComponent>(typeId);
}

bool IsPlayerOnly(int typeId) {
    return IsAnyOf<ICurrentHeroOutputComponent, IRespawnOutputComponent, IPlayerOutputComponent>(typeId);
}

} // namespace

void MatchView::Start(int entityId, MatchFacade& facade, bool isBind) {
    Dispose();
    _facade = &facade;
    _isStarted = true;
    _entityNetworkId = entityId;
    if (_target == Target::Environment) _entityNetworkId = facade.Helper.EnvironmentNetworkId;
    if (_target == Target::LocalPlayer) _entityNetworkId = facade.PlayerNetworkId();
    if (_target == Target::Hero || _target == Target::LocalHero) _entityNetworkId = 0;

    Log::Guard([&] {
        if (!std::exchange(_isCreated, true)) Create();
        if (_target == Target::LocalHero) FollowPlayer(PlayerNetworkId = facade.PlayerNetworkId());
        bool isPlayer = facade.Helper.IsPlayer(entityId);
        if (_target == Target::Hero)
            PlayerNetworkId =
                isPlayer ? entityId : facade.Helper.TryGetOwnerPlayerNetworkId(entityId, false).value_or(0);
        Init();
        if (_target == Target::Hero && isPlayer) FollowPlayer(entityId);
        if (_target == Target::Hero && !isPlayer) OnChangeEntityId(0, _entityNetworkId = entityId);
        if (isBind) Bind();
    });
}

void MatchView::FollowPlayer(int playerNetworkId) {
    Disposables += Facade().Heroes.OnChangeHero(playerNetworkId, [this](int hero) { ChangeHero(hero); });
    Disposables += Facade().Heroes.OnHeroRespawn(playerNetworkId, [this](int hero) { HeroRespawn(hero); });
}

void MatchView::ChangeHero(int heroNetworkId) {
    Unbind();
    OnChangeEntityId(std::exchange(_entityNetworkId, heroNetworkId), heroNetworkId);
    if (heroNetworkId != 0) Bind();
}

int MatchView::SourceOf(int typeId) const {
    bool isOwned = _target == Target::Character || _target == Target::Ability;
    if (_target == Target::Ability && CharacterNetworkId == 0) return 0;
    if (_target == Target::Ability && IsCharacterOnly(typeId)) return CharacterNetworkId;
    if (isOwned && IsPlayerOnly(typeId)) return PlayerNetworkId;
    if (Facade().Helper.IsPlayer(_entityNetworkId) ? IsCharacterOnly(typeId) : IsPlayerOnly(typeId)) return 0;
    return IsAnyOf<ICapturepointOutputComponent>(typeId) ? Facade().Helper.CapturePointNetworkId
                                                         : _entityNetworkId;
}

void MatchView::Bind() {
    if (!_isStarted || std::exchange(_isBound, true)) return;
    for (ISyncOutputComponent* watch : AllWatches()) {
        Subscription binding = BindTo(SourceOf(watch->Type), *watch);
        if (!_isBound) return; // a handler has switched it off again
        _bindings += binding;
    }
}

void MatchView::Unbind() {
    _isBound = false;
    _bindings.Dispose();
}

Subscription MatchView::BindTo(int networkId, ISyncOutputComponent& watch) const {
    return Facade().Bind(networkId, watch);
}

bool MatchView::IsLocal() const {
    return PlayerNetworkId == Facade().PlayerNetworkId();
}

bool MatchView::IsAllied() const {
    return Facade().IsAllied(PlayerNetworkId);
}

void MatchView::Join(UpdateGroup group, std::function<void()> update) {
    Disposables += Facade().Groups.Bind(group, std::move(update));
}

void MatchView::Dispose() {
    if (!std::exchange(_isStarted, false)) return;
    Unbind();
    Tasks.Clear();
    Log::Guard([this] { OnDisposing(); });
    Disposables.Dispose();
}

void BaseRendererComponent::Follow() {
    if (IsStarted() && IsRunning() && !_update)
        _update = Facade().Groups.Bind(_group, [this] { LayerUpdate(); });
}

} // namespace Quarvel
