// What a player without pictures sees of a match. It makes watches of the shared configs where the real
// client makes views, and so knows the same entities by the same network ids.
#pragma once

#include <map>

#include "engine/core/event.h"
#include "foundation/configs/level_configs.h"
#include "foundation/configs/player_configs.h"
#include "foundation/contracts/presentation_handler.h"
#include "foundation/contracts/watch.h"

namespace Quarvel {

class MatchViews final : private IConfigLoader {
public:
    struct Player : Watches {
        std::string Name;
        Quarvel::Team Team;
        Watch<IPlayerOutputComponent> State{*this};
        Watch<ICurrentHeroOutputComponent> Hero{*this};
        Watch<IRespawnOutputComponent> Respawn{*this};
    };
    struct Hero : Watches {
        std::string Name;
        int PlayerNetworkId;
        Quarvel::Team Team;
        std::vector<int> Abilities; // network ids
        Watch<ITransformOutputComponent> Place{*this};
        Watch<IHpOutputComponent> Health{*this};
        Watch<IEnabledStateOutputComponent> Enabled{*this};
    };
    struct Point : Watches {
        Watch<ITransformOutputComponent> Place{*this};
        Watch<ICapturepointOutputComponent> State{*this};
    };

    /// The level must be the active scene.
    MatchViews(IPresentationHandler& handler, const CoreConfigLogicStorage& levels,
               const CoreConfigPresentationStorage& templates);

    /// Milliseconds of the match.
    int Time() const { return _handler.Mehanic().CurrentTime(); }

    // By network id
    std::map<int, Player> Players;
    std::map<int, Hero> Heroes;
    std::map<int, Point> Points;
    std::map<int, Watch<IGemGrabModeOutputComponent>> GemSpawners;
    Engine::Event<const MatchResultLog&> OnLog;

    /// Where a config's views would be made.
    void Make(const SceneRootConfig::InitData& level);
    void Make(const SceneObjectConfig::InitData& object);
    void Make(const PlayerConfig::InitData& player);
    void Make(const HeroConfig::InitData& hero);
    void Make(const AbilityConfig::InitData& ability);
    template<class TData>
    void Make(const TData&) {} // nothing to remember

private:
    Engine::SceneObject* GetConfigObject(int id) override;
    void InitConfigData(Engine::SceneObject& instance) override;
    bool IsOwnLayer(const Engine::SceneComponent& layerConfig) const override;
    void CountAnimationParameters(int heroNetworkId);

    IPresentationHandler& _handler;
    std::map<int, Engine::SceneObject*> _configs;
    Engine::SceneObject* _current = nullptr; // whose config is being made
    Watch<IMatchLogOutputComponent> _log;
};

} // namespace Quarvel
