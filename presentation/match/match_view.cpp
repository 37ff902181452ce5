/*
 * Runs the life of a pooled view: Start works out whose values it shows, Bind connects each watch
 * to the entity that feeds it, and Dispose undoes it all for the next use. Views of a hero follow
 * the player's changes of hero, unbinding from the old one before they bind to the new. _isStarted
 * and _isBound make repeated calls harmless.
 */
#include "presentation/match/match_view.h"

#include "engine/core/log.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

void MatchView::Start(int entityId, MatchFacade& facade, bool isBind) {
    Dispose();
    _facade = &facade;
    _isStarted = true;
    _entityNetworkId = entityId;
    if (_target == Target::Environment) _entityNetworkId = facade.Helper.EnvironmentNetworkId;
    if (_target == Target::LocalPlayer) _entityNetworkId = facade.PlayerNetworkId();
    if (_target == Target::Hero || _target == Target::LocalHero) _entityNetworkId = 0;

    // What throws here skips the remaining steps, but the view already counts as started, so
    // Dispose still cleans up after it. _isCreated is set before Create runs, so a Create that
    // threw isn't tried again.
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
    // The new id is stored before the call, so an override already reads it from EntityNetworkId.
    // Going from 12 to 15 passes 12 and 15; going to 0 leaves the view unbound.
    OnChangeEntityId(std::exchange(_entityNetworkId, heroNetworkId), heroNetworkId);
    if (heroNetworkId != 0) Bind();
}

// A result of 0 leaves the watch without a source, as Facade().Bind then returns nothing. For a
// view of player 3 itself, watches of players get 3 and those of heroes get 0. An ability without
// a character gets 0 for all its watches.
int MatchView::SourceOf(const ISyncOutputComponent& watch) const {
    const bool isAbility = _target == Target::Ability;
    if (isAbility && CharacterNetworkId == 0) return 0;
    const bool isOfPlayer = Facade().Helper.IsPlayer(_entityNetworkId);
    switch (watch.Owner) {
    case OutputOwner::Hero:
        return isAbility ? CharacterNetworkId : isOfPlayer ? 0 : _entityNetworkId;
    case OutputOwner::Player:
        if (isAbility || _target == Target::Character) return PlayerNetworkId;
        return isOfPlayer ? _entityNetworkId : 0;
    case OutputOwner::CapturePoint:
        return Facade().Helper.CapturePointNetworkId;
    case OutputOwner::Anything:
        break;
    }
    return _entityNetworkId;
}

void MatchView::Bind() {
    if (!_isStarted || std::exchange(_isBound, true)) return;
    for (ISyncOutputComponent* watch : AllWatches()) {
        // Binding may call handlers at once, and one of them may unbind the view. The new binding
        // is therefore held locally first, and is released on the early return instead of slipping
        // into the emptied list.
        Subscription binding = BindTo(SourceOf(*watch), *watch);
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
    return PlayerNetworkId != 0 && Facade().IsAllied(PlayerNetworkId);
}

Team MatchView::TeamOrOwners(Team said) const {
    // The owner's team only fills in for Unknown; a team that the match has given stands.
    const auto owner = Facade().Helper.TryGetOwnerPlayerNetworkId(_entityNetworkId, false);
    return said == Team::Unknown && owner ? Facade().Helper.GetTeam(*owner) : said;
}

bool MatchView::IsCatchingUp() const {
    // The facade is tested because this may be asked before the first Start.
    return _facade && _facade->Output().IsRestoring();
}

void MatchView::Join(UpdateGroup group, std::function<void()> update) {
    Disposables += Facade().Groups.Bind(group, std::move(update));
}

// Watches are unbound first, so no value arrives while the view is taken down. The subscriptions
// go last, so OnDisposing still finds them, and they end even if it throws.
void MatchView::Dispose() {
    if (!std::exchange(_isStarted, false)) return;
    Unbind();
    Tasks.Clear();
    Log::Guard([this] { OnDisposing(); });
    Disposables.Dispose();
}

// Init and OnEnable both call this, in whichever order they come. The first call that finds the
// view started and running binds it, and the test of _update prevents a second LayerUpdate in each
// frame.
void BaseRendererComponent::Follow() {
    if (IsStarted() && IsRunning() && !_update)
        _update = Facade().Groups.Bind(_group, [this] { LayerUpdate(); });
}

} // namespace Quarvel
