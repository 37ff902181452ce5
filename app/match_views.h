// What a player without pictures sees of a match. It makes recorders of the shared configs where the real
// client makes views, and so knows the same entities by the same network ids.
#pragma once

#include <map>

#include "app/recorder.h"
#include "engine/core/event.h"
#include "foundation/configs/level_configs.h"
#include "foundation/configs/player_configs.h"

namespace Quarvel {

class MatchViews final : private IConfigLoader {
public:
    struct Player {
        std::string Name;
        Quarvel::Team Team;
        Recorder<IPlayerOutputComponent> State;
        Recorder<ICurrentHeroOutputComponent> Hero;
        Recorder<IRespawnOutputComponent> Respawn;
    };
    struct Hero {
        std::string Name;
        int PlayerNetworkId;
        Quarvel::Team Team;
        std::vector<int> Abilities; // network ids
        Recorder<ITransformOutputComponent> Place;
        Recorder<IHpOutputComponent> Health;
        Recorder<IEnabledStateOutputComponent> Enabled;
    };
    struct Point {
        Recorder<ITransformOutputComponent> Place;
        Recorder<ICapturepointOutputComponent> State;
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
    std::map<int, Recorder<IGemGrabModeOutputComponent>> GemSpawners;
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
    struct LogView final : IMatchLogOutputComponent {
        explicit LogView(MatchViews& views) : Views(views) {}
        void Set(Field<"Data">, const MatchResultLog& line) override { Views.OnLog(line); }
        MatchViews& Views;
    };

    Engine::SceneObject* GetConfigObject(int id) override;
    void InitConfigData(Engine::SceneObject& instance) override;
    void CountAnimationParameters(int heroNetworkId);

    IPresentationHandler& _handler;
    std::map<int, Engine::SceneObject*> _configs;
    Engine::SceneObject* _current = nullptr; // whose config is being made
    LogView _log{*this};
};

} // namespace Quarvel
