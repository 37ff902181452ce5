// Makes the entities of a match of its start record.
//
// The server's simulation and the views of every client do this each for themselves, and must draw the same
// network ids: the order of the draws is as binding as a message format, and stands in match_creator.cpp
// alone.
#pragma once

#include "foundation/configs/level_configs.h"
#include "foundation/configs/player_configs.h"
#include "foundation/contracts/logic_handler.h"

namespace Quarvel {

/// One side of a match; TStorage is ILogicComponentStorage or IPresentationComponentStorage.
template<class TStorage>
class MatchCreator {
public:
    MatchCreator(ISyncCreator<TStorage>& creator, IConfigLoader& loader)
        : _creator(creator), _loader(loader) {}

    /// The level presets complete the record. Throws when a template is missing.
    void Create(StartData& data);

private:
    void CreateLevel(const SceneRootConfig& level, const StartData& data);
    void CreateMechanicObject(int id, std::optional<glm::vec3> position);
    void CreateBarrels(const SceneRootConfig& level, const StartData& data);
    void CreatePlayer(const PlayerConfig& config, const StartPlayerData& player);
    void CreateHero(const HeroConfig& config, int playerNetworkId, const StartPlayerData& player,
                    const StartHeroData& hero);
    void CreateAbility(const AbilityConfig& config, const HeroConfig::InitData& hero, int order);
    void CreateConsumable(const ConsumableConfig& config, const ConsumableConfig::IncomingInitData& incoming);
    void CreateExplosion(int id, int sourceNetworkId, int playerNetworkId, int heroNetworkId);
    void CreateRagdoll(const RagdollConfig& config, const HeroConfig::InitData& hero);
    void CheckIds(const SceneRootConfig& level) const;

    int Draw() { return _lastNetworkId = _creator.NextNetworkId(); }
    template<class T>
    T& Get(int id);
    template<class TData>
    BaseLayerConfig<TStorage, TData>* FindLayer(const Engine::SceneComponent& config) {
        for (auto* layer : config.Object().FindAll<BaseLayerConfig<TStorage, TData>>()) {
            if (_loader.IsOwnLayer(*layer)) return layer;
        }
        return nullptr;
    }
    template<class TData>
    void Fill(const Engine::SceneComponent& config, const TData& data);

    ISyncCreator<TStorage>& _creator;
    IConfigLoader& _loader;
    int _lastNetworkId = 0;
};

} // namespace Quarvel
