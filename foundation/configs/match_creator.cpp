/*
 * Builds a match by walking the templates from the top down: the scene and its objects, then each
 * player, his heroes, and under them abilities, consumables, ragdolls and explosions. Scene
 * objects bring their own ids; for the other entities a step draws an id, packs it with the ids of
 * the owners into an InitData and passes that to the layer config which FindLayer picks for this
 * side. Both sides agree on ids only while they take the same branches, so a condition that
 * differs between them would shift the ids that follow.
 */
#include "foundation/configs/match_creator.h"

#include "engine/core/log.h"
#include "foundation/contracts/presentation_handler.h"

namespace Quarvel {

using Engine::Log::Error;

template<class TStorage>
void MatchCreator<TStorage>::Create(StartData& data) {
    Engine::Log::Plain("create players");
    // Presets that implement ISharedLevelPreset write into data, so this loop must end before the
    // level and the players are made from it. Other presets are passed over.
    for (int preset : _loader.Levels.GetConfig(data.LevelId, data.LevelPresetId)) {
        if (auto* shared = _loader.Levels.GetLevelPreset<ISharedLevelPreset>(preset))
            shared->Initialize(data);
    }
    auto& level = Get<SceneRootConfig>(data.LevelId);
    CreateLevel(level, data);
    for (const StartPlayerData& player : data.Players)
        CreatePlayer(Get<PlayerConfig>(HardCodeIds::BattlePlayerConfigId), player);
    // Runs last because it needs the final value of _lastNetworkId.
    CheckIds(level);
}

template<class TStorage>
void MatchCreator<TStorage>::CreateLevel(const SceneRootConfig& level, const StartData& data) {
    Fill(level, SceneRootConfig::InitData{Draw(), data});

    for (const auto& object : level.Objects()) {
        if (!object) continue;
        // Scene objects keep their SceneId and draw nothing. This call and the Init below belong
        // together, since the loader wants an entity initialised before its next call.
        _loader.InitConfigData(object->Object());
        SceneObjectConfig::InitData init{object->SceneId, object->VisualRoot, object->SceneType,
                                         object->_dependencies, object->available.Has(data)};
        // Availability went in as a flag, so an object that this match doesn't use still reaches
        // its layer config. One without a layer config for this side is skipped, where Fill would
        // throw.
        if (auto* layer = FindLayer<SceneObjectConfig::InitData>(*object))
            layer->Init(_creator.Storage(), init);
    }

    // A tutorial may teach gems on the way to another mode.
    if (data.GameModeType == GameModeType::GemGrab || data.EnableTutorial()) {
        // With a GemsCount of 3 this draws three ids; the empty position leaves the place open.
        for (int i = 0; i < data.GemData.GemsCount; i++)
            CreateMechanicObject(data.GemData.Id, {});
    }
    if (data.ModifierType() == MatchModifierType::ExplosiveBarrels) CreateBarrels(level, data);
}

/// Each barrel takes the place of an object that is there in all matches but these.
template<class TStorage>
void MatchCreator<TStorage>::CreateBarrels(const SceneRootConfig& level, const StartData& data) {
    int barrel = data.ModifierData.MechanicsObjectId;
    if (barrel == 0) return Error("{0} Mechanics Object Id is 0", Engine::EnumText(data.ModifierType()));
    // Barrels draw their ids in the order of the scene's objects, so both sides must see that
    // order alike.
    for (const auto& object : level.Objects()) {
        if (!object || object->SceneType != SceneObjectConfig::Type::Dynamic) continue;
        const auto& available = object->available;
        if (available.MatchModifier == MatchModifierType::All &&
            available.ExceptModifier == MatchModifierType::ExplosiveBarrels)
            CreateMechanicObject(barrel, object->Object().Position());
    }
}

// The id is drawn before the layer config is looked for, so a side that has none for this template
// still uses up the same id as the other.
template<class TStorage>
void MatchCreator<TStorage>::CreateMechanicObject(int id, std::optional<glm::vec3> position) {
    MechanicObjectConfig::InitData init{Draw(), position};
    auto& config = Get<MechanicObjectConfig>(id);
    if (auto* layer = FindLayer<MechanicObjectConfig::InitData>(config))
        layer->Init(_creator.Storage(), init);
}

template<class TStorage>
void MatchCreator<TStorage>::CreatePlayer(const PlayerConfig& config, const StartPlayerData& player) {
    // Braces evaluate from left to right, so the player's own id is drawn before that of his log.
    // As arguments of a function call the two draws would have no fixed order.
    PlayerConfig::InitData init{Draw(), player, Draw(), {}};
    for (const StartHeroData& hero : player.Heroes) {
        // A hero below level 1 gets no entity and draws no id.
        if (hero.Level >= 1) CreateHero(Get<HeroConfig>(hero.Id), init.NetworkId, player, hero);
    }
    // The size before the insertion is the next free slot: the first taunt gets slot 0, the second
    // slot 1.
    for (int taunt : HardCodeIds::TauntIds)
        init.TauntSlots.emplace(init.TauntSlots.size(), taunt);
    Fill(config, init);
}

// The hero's InitData is handed on to his abilities and ragdoll, which take the owner ids and his
// start record from it.
template<class TStorage>
void MatchCreator<TStorage>::CreateHero(const HeroConfig& config, int playerNetworkId,
                                        const StartPlayerData& player, const StartHeroData& hero) {
    HeroConfig::InitData init{
        Draw(), playerNetworkId, player.Team, player.DamageMultiplier, hero, config.SkeletonVerticalOffset()};
    Fill(config, init);
    const auto& meta = config.Meta();
    // Abilities {7, 9} give 7 the order 0 and 9 the order 1.
    for (int order = 0; int ability : meta.Abilities)
        CreateAbility(Get<AbilityConfig>(ability), init, order++);
    // Get throws on an unknown id, so a hero must name a ragdoll that exists, while his explosion
    // is optional.
    CreateRagdoll(Get<RagdollConfig>(meta.Ragdoll), init);
    if (meta.Explosion > 0) CreateExplosion(meta.Explosion, init.NetworkId, playerNetworkId, init.NetworkId);
}

template<class TStorage>
void MatchCreator<TStorage>::CreateAbility(const AbilityConfig& config, const HeroConfig::InitData& hero,
                                           int order) {
    auto* layer = FindLayer<AbilityConfig::InitData>(config);
    if (!layer) return Error("No auth id = {0}", config.Id());

    AbilityConfig::InitData init{.NetworkId = Draw(),
                                 .StartHeroData = hero.StartData,
                                 .StartData = {},
                                 .PlayerNetworkId = hero.PlayerNetworkId,
                                 .HeroNetworkId = hero.NetworkId,
                                 .AbilityId = config.Id(),
                                 .Order = order,
                                 .IsUltimate = config.UltimateAbility(),
                                 .IsToggleable = config.ToggleableAbility(),
                                 .SlotId = config.Meta().SlotId};
    // The first entry with this id wins. Without one StartData stays empty, and PerkData() gives
    // the consumables an empty list.
    for (const StartAbilityData& data : hero.StartData.Abilities) {
        if (data.Id != config.Id()) continue;
        init.StartData = data;
        break;
    }

    // Null for an ability whose consumables don't split; the override is then 0, and the
    // consumable's own config decides.
    auto* splits = config.Object().template Find<ISubConsumablesDataProvider>();
    // MaxConsumablesAmount is 0 without a consumable, so Get is not asked for id 0 here. Get
    // stands inside the loop because each call means a new entity.
    for (int i = 0; i < config.MaxConsumablesAmount(); i++) {
        CreateConsumable(Get<ConsumableConfig>(config.Meta().Consumable),
                         {init.NetworkId, splits ? splits->ChildrenAmount() : 0, init.PlayerNetworkId,
                          init.HeroNetworkId, hero.Team, init.PerkData()});
    }
    if (int explosion = config.Meta().Explosion; explosion > 0)
        CreateExplosion(explosion, init.NetworkId, init.PlayerNetworkId, init.HeroNetworkId);
    layer->Init(_creator.Storage(), init);
}

// Calls itself for the parts that a consumable splits into. The recursion ends at templates that
// spawn none, so a chain of sub-consumables must not lead back to its start.
template<class TStorage>
void MatchCreator<TStorage>::CreateConsumable(const ConsumableConfig& config,
                                              const ConsumableConfig::IncomingInitData& incoming) {
    ConsumableConfig::InitData init{Draw(),
                                    config.Id(),
                                    incoming.ParentNetworkId,
                                    incoming.PlayerNetworkId,
                                    incoming.HeroNetworkId,
                                    incoming.Team,
                                    incoming.PerkData};
    ConsumableConfig::IncomingInitData part = incoming;
    part.ParentNetworkId = init.NetworkId;
    // The override reaches one level down only. With an override of 3 and a SpawnAmount of 5,
    // three parts are made, and what those split into follows their own SpawnAmount.
    part.SubConsumablesAmountOverride = 0;
    for (const auto& [id, spawnAmount] : config._subConsumables) {
        int amount = incoming.SubConsumablesAmountOverride;
        if (amount < 1) amount = spawnAmount;
        for (int i = 0; i < amount; i++)
            CreateConsumable(Get<ConsumableConfig>(id), part);
    }
    if (int explosion = config.Meta().Explosion; explosion > 0)
        CreateExplosion(explosion, init.NetworkId, init.PlayerNetworkId, init.HeroNetworkId);
    Fill(config, init);
}

// The source is the second parameter but the last field of InitData. All of them are ints, so the
// compiler won't notice a swap.
template<class TStorage>
void MatchCreator<TStorage>::CreateExplosion(int id, int sourceNetworkId, int playerNetworkId,
                                             int heroNetworkId) {
    auto& config = Get<ExplosionConfig>(id);
    Fill(config, ExplosionConfig::InitData{Draw(), playerNetworkId, heroNetworkId, id, sourceNetworkId});
}

template<class TStorage>
void MatchCreator<TStorage>::CreateRagdoll(const RagdollConfig& config, const HeroConfig::InitData& hero) {
    auto* layer = FindLayer<RagdollConfig::InitData>(config);
    if (!layer) return Error("No auth id = {0}", config.Id());
    layer->Init(_creator.Storage(),
                {Draw(), hero.NetworkId, hero.PlayerNetworkId, config.Id(), hero.StartData});
}

/// Objects of the level bring their ids with them, so nothing else keeps them from those that were drawn.
template<class TStorage>
void MatchCreator<TStorage>::CheckIds(const SceneRootConfig& level) const {
    // Both checks only log, and the match goes on.
    if (_lastNetworkId > MaxNetworkId)
        Error("The match has {0} network ids, but the last one that can be sent is {1}", _lastNetworkId,
              MaxNetworkId);
    for (const auto& object : level.Objects()) {
        // If the last drawn id is 120, a scene id of 120 is reported and 121 passes.
        if (object && (object->SceneId <= _lastNetworkId || object->SceneId > MaxNetworkId))
            Error("The scene id {0} of {1} must lie above {2} and not beyond {3}", object->SceneId,
                  object->Object().Path(), _lastNetworkId, MaxNetworkId);
    }
}

// Throws both when no template has the id and when the template lacks a T, so callers get a usable
// reference without a check.
template<class TStorage>
template<class T>
T& MatchCreator<TStorage>::Get(int id) {
    if (T* config = _loader.GetConfigData<T>(id)) return *config;
    throw std::out_of_range(fmt::format("there is no {0} with id {1}", Engine::TypeName<T>(), id));
}

// For templates that can't do without a layer config on this side. TData alone selects which kind
// of layer config is looked for.
template<class TStorage>
template<class TData>
void MatchCreator<TStorage>::Fill(const Engine::SceneComponent& config, const TData& data) {
    auto* layer = FindLayer<TData>(config);
    if (!layer) throw std::logic_error(config.Object().Path() + " has no layer config");
    layer->Init(_creator.Storage(), data);
}

// The method templates are defined in this file, so a storage type that isn't listed here would
// fail to link.
template class MatchCreator<ILogicComponentStorage>;
template class MatchCreator<IPresentationComponentStorage>;

} // namespace Quarvel
