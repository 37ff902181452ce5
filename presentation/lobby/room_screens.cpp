/*
 * Opens the screen that belongs to a type of room and hands it the page and item that were asked
 * for. A table pairs room types with instances of one template, so a further room needs only a
 * row, provided that its model has a ContainerIndex.
 */
#include "presentation/lobby/room_screens.h"

#include "client/gui/gui_service.h"
#include "presentation/lobby/friends/friends_screen.h"
#include "presentation/lobby/heroes/hero_collection_screen.h"
#include "presentation/lobby/quests/quest_screen_model.h"
#include "presentation/lobby/roads/road_screens.h"
#include "presentation/lobby/shop/shop_screen.h"

namespace Quarvel {

namespace {

template<class Model>
bool ShowScreenOf(GuiService& gui, const RoomRequest& request) {
    WindowHandle<Model> screen = gui.Get<Model>();
    screen.Show([&](Model& model) {
        model.ContainerIndex = request.ContainerIndex;
        // Decided at compile time, so models that can't scroll need no ScrollItemIndex member.
        if constexpr (std::derived_from<Model, IScrollableWindowModel>)
            model.ScrollItemIndex = request.RoadItemIndex;
    });
    return static_cast<bool>(screen);
}

constexpr std::pair<RoomType, bool (*)(GuiService&, const RoomRequest&)> RoomScreens[] = {
    {RoomType::Shop, ShowScreenOf<ShopScreenModel>},
    {RoomType::Heroes, ShowScreenOf<HeroCollectionScreenModel>},
    {RoomType::Profile, ShowScreenOf<ProfileScreenModel>},
    {RoomType::Rating, ShowScreenOf<RatingScreenModel>},
    {RoomType::SeasonPass, ShowScreenOf<SeasonPassScreenModel>},
    {RoomType::Quest, ShowScreenOf<QuestScreenModel>},
    {RoomType::Friends, ShowScreenOf<FriendsScreenModel>},
};

} // namespace

bool ShowRoomScreen(GuiService& gui, RoomType room, const RoomRequest& request) {
    for (const auto& [type, show] : RoomScreens)
        if (type == room) return show(gui, request);
    // Reached when no row of the table has this type.
    return false;
}

void TurnRoomScreen(const Window& screen, int containerIndex) {
    // The cast gives null for every other model, which is how the other screens stay untouched.
    auto* shop = dynamic_cast<ShopScreenModel*>(screen.WindowModel().get());
    if (shop == nullptr) return;
    // Set before SetData, so that the new page is in place when the shop's data is set again.
    shop->ContainerIndex = containerIndex;
    shop->SetData();
}

} // namespace Quarvel
