// All models of the lobby, made once the session has started and the refresh observers are there. They stand
// still when the meta logic is disposed, and are freed after the views.
#pragma once

#include "presentation/models/cosmetics_model.h"
#include "presentation/models/delta_purposes_model.h"
#include "presentation/models/dialogs_model.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/perks_model.h"
#include "presentation/models/player_model.h"
#include "presentation/models/quests_model.h"
#include "presentation/models/roads_model.h"
#include "presentation/models/ship_model.h"
#include "presentation/models/shop_model.h"

namespace Quarvel {

struct LobbyModels {
    LobbyModels(AlertService& alerts, const Meta::ClientMetaFacade& facade,
                const Meta::LogicObserverCreator& reactive, MetaTimeLogic& time)
        : Helper{alerts, facade.State(), facade.Static(), facade.Mechanics(), reactive, time} {}

    SharedModelsHelper Helper;
    LimitsModel Limits{Helper};
    HeroesModel Heroes{Helper};
    SocialNetworksModel SocialNetworks{Helper};
    ShipModel Ship{Helper};
    QuestsModel Quests{Helper};
    RoadsModel Roads{Helper};
    PlayerModel Player{Helper};
    DialogsModel Dialogs{Helper.Static.DialogStatic};
    DeltaPurposesModel DeltaPurposes{Helper};
    PerksModel Perks{Helper};
    CosmeticsModel Cosmetics{Helper};
    ShopModel Shop{Helper};
};

} // namespace Quarvel
