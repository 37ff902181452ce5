/*
 * Plays the backend for one account kept in local storage. Execute reads the document and a
 * waiting match result, lets the server context replay the batch, and writes the new state back
 * only if the batch is valid. Commands for other players come in through AddRemoteCommand and
 * leave with the answer.
 */
#include "meta/logic/emulate_server_facade.h"

#include "meta/logic/server_context.h"
#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

// The cast has to be made here: the base is private, so make_unique couldn't convert the pointer
// itself.
EmulateServerFacade::EmulateServerFacade(const Design::StaticData& staticData, const MetaSettings& settings,
                                         ILocalStorageProvider& storage, ILogListener& listener)
    : _settings(settings), _storage(storage),
      _provider(std::make_unique<ServerContext>(staticData, listener, static_cast<IExternalAPI*>(this))) {}

EmulateServerFacade::~EmulateServerFacade() = default;

EmulateServerFacade::Answer EmulateServerFacade::Execute(std::span<const CommandData> commands) {
    // Drops what a rejected batch may have left behind, and gives the list a known state after the
    // move below.
    _lists.clear();
    Answer answer{.StateBefore = _storage.LoadData<std::string>(_settings.StatePrefix()).value_or("")};
    auto waiting = _storage.LoadData<ResultData>(_settings.LastResultPrefix());
    answer.Result = _provider->Execute(answer.StateBefore, commands,
                                       waiting ? std::make_shared<ResultData>(*waiting) : nullptr);
    if (answer.Result.Valid) {
        _storage.SaveData(_provider->State().ToJson(), _settings.StatePrefix());
        // The stored result goes only once the state no longer holds it, which means that a
        // command has used it up. Otherwise it is offered to the next batch again.
        if (waiting && !_provider->State().LastMatchResult().Get())
            _storage.Remove(_settings.LastResultPrefix());
        answer.RemoteCommands = std::move(_lists);
    }
    return answer;
}

void EmulateServerFacade::AddRemoteCommand(const std::string& playerId, const std::string& commandName,
                                           Arguments args) {
    // Ids start at 0, and the next one is stored at once. An id given out during a batch that is
    // then rejected isn't used again.
    int id = _storage.LoadData<int>(_settings.RemoteCommandPrefix()).value_or(0);
    _lists.emplace_back(playerId, Protocol::RemoteCommand{id, commandName, std::move(args)});
    _storage.SaveData(WrappingAdd(id, 1), _settings.RemoteCommandPrefix());
}

std::string EmulateServerFacade::CreateDefaultData(const Design::StaticData& staticData,
                                                   const std::string& playerId) {
    auto state = StateData::Parse(Meta::CreateDefaultData(playerId));
    EntityController labels(staticData, *state);
    int heroId = staticData.HeroesStatic.HeroUpgradeSettings->StartHeroes.at(0).HeroId;
    auto hero = CreateEntry<HeroState>(heroId);
    for (const auto& [id, item] : staticData.CosmeticsStatic.Cosmetics) {
        if (item.Hero != heroId || item.Rarity != staticData.CosmeticsStatic.CosmeticsSettings->DefaultRarity)
            continue;
        // The counter behind the label holds the id of the worn item: a default skin with id 12
        // sets the HeroSkin counter to 12. If several items fit, the last in the table's order
        // stays.
        auto wear = [&](CounterLabelType label) {
            hero->CounterCollection.Ensure(labels.GetCounterId(label)).Value.Set(id);
        };
        if (item.Type == CosmeticsItemType::HeroSkin) wear(CounterLabelType::HeroSkin);
        if (item.Type == CosmeticsItemType::HeroWeaponSkin) wear(CounterLabelType::HeroWeaponSkin);
    }
    state->HeroesState->HeroCollection.Set(heroId, hero);
    return state->ToJson();
}

} // namespace Quarvel::Meta
