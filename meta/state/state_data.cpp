/*
 * Passes the account document to the generic record code, which reads, writes, journals, loads and
 * migrates it by the description that the record gives of itself.
 */
#include "meta/state/state_data.h"

#include <random>

#include <fmt/format.h>

namespace Quarvel::Meta {

StateData::StateData() = default;
StateData::~StateData() = default;

std::unique_ptr<StateData> StateData::Parse(std::string_view document) {
    auto state = std::make_unique<StateData>();
    Engine::Json::Read(document, Engine::TypeOf<StateData>, state.get());
    return state;
}

std::string StateData::ToJson() const {
    return Compact(*this);
}

void StateData::Attach(ChangeStorage& journal) {
    StateRecords::InitState(DescribeRecord(), this, Place(journal));
}

void StateData::Load(StateData& read) {
    StateRecords::Load(DescribeRecord(), this, &read);
}

void StateData::TryMigrate() {
    StateRecords::ForEachMember(DescribeRecord(), this, [](StateMember& member) {
        // The cast gives null for a member that is no slice, which is then left as it is.
        if (auto* slice = dynamic_cast<StateSliceBase*>(&member)) slice->TryMigrate();
    });
}

std::string CreateDefaultData(const std::string& playerId) {
    // By his id, so that an invented player has the same name whenever he is looked up.
    std::seed_seq seed(playerId.begin(), playerId.end());
    std::mt19937 random(seed);
    StateData state;
    // Both bounds are included, so the number has four digits, from 1000 to 9998.
    state.PlayerState->Name.Set(fmt::format("Player{0}", std::uniform_int_distribution(1000, 9998)(random)));
    state.TechnicalState.Id = playerId;
    return state.ToJson();
}

} // namespace Quarvel::Meta
