// What every view of a match is: a scene component that watches replicated components of one entity.
//
//     class GemCounter : public MatchView {
//     public:
//         GemCounter() : MatchView(Target::LocalHero) {
//             _gems.On<"Gems">([this](int gems) { _label->SetValue(gems); });
//         }
//     private:
//         Watch<ICharacterGemsOutputComponent> _gems{*this};
//     };
//
// A watch hears the last values when it is bound, the defaults if nothing was sent yet, and then only what
// changes. A reconnect brings all changes of the time away at once, and none of its events. Views are pooled:
// each use begins with Init and ends with Dispose.
#pragma once

#include "client/elements/dependency_manager.h"
#include "foundation/contracts/watch.h"
#include "presentation/match/update_groups.h"

namespace Quarvel {

class MatchFacade;

class MatchView : public Engine::SceneComponent, public Injectable, public IDisposable, protected Watches {
public:
    /// Whose values it watches. Those of the capture point always come from there.
    enum class Target {
        Entity,      ///< the entity that it was loaded for
        Character,   ///< the same; what only players have comes from PlayerNetworkId
        Ability,     ///< the same again; what only heroes have comes from CharacterNetworkId
        Environment, ///< the level
        LocalPlayer,
        Hero,      ///< loaded for a player, his hero in play; loaded for anything else, that
        LocalHero, ///< the local player's hero in play
    };

    explicit MatchView(Target target = Target::Entity) : _target(target) {}

    /// 0 while it follows a player who has no hero yet.
    int EntityNetworkId() const { return _entityNetworkId; }
    /// Whose it is; 0 for nobody's. The configs say so, but for the targets Hero and LocalHero.
    int PlayerNetworkId = 0;
    int CharacterNetworkId = 0;

    /// For the entity storage. What it throws is logged.
    void Start(int entityId, MatchFacade& facade, bool isBind);
    /// Unbinds, and ends the tasks and the subscriptions.
    void Dispose() final;
    /// All its watches, for a view that is switched on and off. Binding what is bound does nothing.
    void Bind();
    void Unbind();

protected:
    /// Before the first Init of all.
    virtual void Create() {}
    /// Before the watches are bound. With the target Hero the entity isn't known yet; LocalHero has had its
    /// first.
    virtual void Init() {}
    /// Of the targets Hero and LocalHero: unbound from the one, and not yet bound to the other.
    virtual void OnChangeEntityId(int /*lastValue*/, int /*value*/) {}
    virtual void HeroRespawn(int /*currentId*/) {}
    virtual void OnDisposing() {}

    /// From Init on.
    MatchFacade& Facade() const { return *_facade; }
    bool IsStarted() const { return _isStarted; }
    /// Whether it belongs to the local player, and whether to his side. What is nobody's does neither.
    bool IsLocal() const;
    bool IsAllied() const;
    /// The match says the team of few entities. Of the others it is that of their owner.
    Team TeamOrOwners(Team said) const;
    /// It is told how the match stands, as after a reconnect. What has changed is shown, but nothing bursts,
    /// pops or sounds as if it happened now.
    bool IsCatchingUp() const;

    /// A watch that isn't listed with the view, to any entity, for as long as the subscription is kept.
    [[nodiscard]] Engine::Subscription BindTo(int networkId, ISyncOutputComponent& watch) const;
    /// Called each frame in that group until the view is disposed.
    void Join(UpdateGroup group, std::function<void()> update);

    void OnDestroy() override { Dispose(); }

    Engine::DisposableList Disposables;
    Engine::TaskScope Tasks;

private:
    void FollowPlayer(int playerNetworkId);
    void ChangeHero(int heroNetworkId);
    /// The entity that feeds the watch; 0 for none.
    int SourceOf(const ISyncOutputComponent& watch) const;

    const Target _target;
    MatchFacade* _facade = nullptr;
    int _entityNetworkId = 0;
    bool _isCreated = false;
    bool _isStarted = false;
    bool _isBound = false;
    Engine::DisposableList _bindings;
};

/// A view that works each frame while it is switched on, in the group Renderers or LateRenderers.
class BaseRendererComponent : public MatchView {
protected:
    explicit BaseRendererComponent(UpdateGroup group = UpdateGroup::Renderers) : _group(group) {}

    virtual void LayerUpdate() = 0;

    // Who overrides one of these calls it.
    void Init() override { Follow(); }
    void OnEnable() override { Follow(); }
    void OnDisable() override { _update.reset(); }
    void OnDisposing() override { _update.reset(); }

private:
    void Follow();

    const UpdateGroup _group;
    Engine::Subscription _update;
};

} // namespace Quarvel
