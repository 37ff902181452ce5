/*
 * Turns the local player's game state into the observable card data that other players have too.
 * Constructing a LocalPlayerInfoData wires two sources: matchmaking drives State, and a Computed
 * over name, level, cosmetics and rating drives Profile. Both subscriptions write through this and
 * sit in _disposableList, so Dispose has to come while the facade still exists.
 */
#include "network/social/player_info.h"

#include <fmt/format.h>

#include "design_data/runtime/cosmetics_static_extension.h"
#include "engine/math/numbers.h"
#include "meta/logic/logic_observer_creator.h"
#include "network/social/shown_counter.h"

namespace Quarvel {

using CosmeticsStaticExtension::GetSettings, CosmeticsStaticExtension::KnownItem;

std::string PlayerProfileData::ToString() const {
    return fmt::format("{0}: {1}: {2}: {3}: {4}", Avatar, Background, Level, Name, Rating);
}

LocalPlayerInfoData::LocalPlayerInfoData(const Meta::ClientMetaFacade& facade,
                                         const Meta::LogicObserverCreator& reactiveLogic,
                                         const Engine::Observable<MatchmakingState>& matchmaking)
    : PlayerInfoData(facade.State().TechnicalState.Id) {
    Online.Set(true);
    _disposableList += matchmaking.Subscribe([this](MatchmakingState state) {
        bool isInMatch = state == MatchmakingState::Found || state == MatchmakingState::Active;
        State.Set(isInMatch ? RichStatusState::InAction : RichStatusState::OnTheShip);
    });

    // Builds a getter for one cosmetics type. The formula is fetched once, here, while the getter
    // reads its value anew whenever the Computed runs.
    auto equipped = [&](CosmeticsType type) {
        const Design::CosmeticsStatic& cosmetics = facade.Static().CosmeticsStatic;
        return [&cosmetics, type,
                worn = reactiveLogic.GetReactiveFormula(GetSettings(cosmetics, type).GetEquippedFormula)] {
            return KnownItem(cosmetics, Engine::Math::ToInt(worn->Get()), type);
        };
    };
    auto profile = std::make_shared<Engine::Computed<PlayerProfileData>>(
        [&state = facade.State(),
         level = reactiveLogic.GetReactiveFormula(facade.Static().PlayerStatic.Settings->GetAccountLevel),
         avatar = equipped(CosmeticsType::ProfileAvatar),
         background = equipped(CosmeticsType::ProfileCardBackground),
         ratingId = facade.Mechanics().GetCounterId(CounterLabelType::Rating)] {
            using Engine::Math::ToInt;
            // The values follow the field order Name, Level, Avatar, Rating, Background. Four of
            // them are ints, so a swap would still compile. A missing name becomes empty text, a
            // missing rating counter 0, and UpdateTime stays 0.
            return PlayerProfileData{
                state.PlayerState->Name.Shown().Get().value_or(""), ToInt(level->Get()), avatar(),
                static_cast<int>(ShownCounter(*state.CountersState, ratingId).value_or(0)), background()};
        });
    _disposableList += profile->Subscribe([this](const PlayerProfileData& value) { Profile.Set(value); });
    _disposableList += profile;
}

} // namespace Quarvel
