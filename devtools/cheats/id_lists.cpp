/*
 * Produces the choices for a cheat's id parameter. Each getter puts off its reading until it is
 * called, and so shows the design data or the player's quests as they are at that moment. The ids
 * it gathers go through Named, which pairs each with its name.
 */
#include "devtools/cheats/id_lists.h"

#include "design_data/records/collections.h"
#include "design_data/storage/content_catalog.h"

namespace Quarvel {

namespace {

std::vector<int> KeysIn(QuestState state, const Meta::StateMap<Meta::QuestData>& quests) {
    // A copy of the keys, so that erasing from it leaves the quests alone.
    std::vector<int> keys = quests.OrderedKeys();
    std::erase_if(keys, [&](int key) { return quests.At(key).State.Get() != state; });
    return keys;
}

} // namespace

std::string IdLists::NameOf(int id) {
    const Design::NameTable& names = Packaged::Names();
    std::string name = names.NameOf(names.KindOf(id), id);
    return name.empty() ? std::to_string(id) : name;
}

PickList IdLists::Named(const std::vector<int>& ids) {
    PickList list;
    // An id that comes twice, as a quest in two weeks would, is offered once, at its first place.
    for (int id : ids)
        if (!std::ranges::count(list, id, &PickList::value_type::second)) list.emplace_back(NameOf(id), id);
    return list;
}

IdLists::Getter IdLists::All(EntityType kind) const {
    // *this is copied, so the getter may outlive the IdLists that made it. The copy still refers
    // to the facade, which has to live on.
    return [*this, kind] {
        const Design::Collection* collection = Design::CollectionOf(kind);
        // A kind without a collection gives an empty list.
        return collection ? Named(collection->Ids(_client.Static())) : PickList();
    };
}

IdLists::Getter IdLists::ActiveQuests() const {
    return [*this] {
        const Meta::QuestsState& quests = *_client.State().QuestsState;
        std::vector<int> ids = KeysIn(QuestState::Active, quests.DailyCollection);
        for (int week : quests.Weeks.OrderedKeys())
            std::ranges::copy(KeysIn(QuestState::Active, quests.Weeks.At(week).QuestCollection),
                              std::back_inserter(ids));
        return Named(ids);
    };
}

IdLists::Getter IdLists::AvailableCareerQuests() const {
    return [*this] {
        const auto& careers = _client.State().QuestsState->CurrentCareerQuests;
        std::vector<int> ids;
        // Career quests are keyed by hero, so each key is exchanged for the quest's own id.
        for (int heroId : KeysIn(QuestState::Available, careers))
            ids.push_back(careers.At(heroId).Id);
        return Named(ids);
    };
}

} // namespace Quarvel
