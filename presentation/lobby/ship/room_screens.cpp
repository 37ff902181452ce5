/*
 * Opens the screen that belongs to a room, and turns a shop that is open already to another
 * container. The window kind is looked up by name, so the names in the table have to match those
 * that ViewPaths lists.
 */
#include "presentation/lobby/ship/room_screens.h"

#include "client/gui/gui_service.h"
#include "presentation/lobby/shop/shop_screen.h"
#include "presentation/lobby/shop/shop_screen.h"

namespace Quarvel {

namespace {

const std::map<RoomType, std::string> RoomScreens{
    {RoomType::Shop, "ShopScreenModel"},
    {RoomType::Heroes, "HeroCollectionScreenModel"},
    {RoomType::Profile, "ProfileScreenModel"},
    {RoomType::Rating, "RatingScreenModel"},
    {RoomType::SeasonPass, "SeasonPassScreenModel"},
    {RoomType::Quest, "QuestScreenModel"},
    {RoomType::Friends, "FriendsScreenModel"},
};

} // namespace

bool ShowRoomScreen(GuiService& gui, RoomType room, const RoomRequest& request) {
    std::vector<const WindowKind*> kinds = ViewPaths::All();
    auto kind = RoomScreens.contains(room) ? std::ranges::find(kinds, RoomScreens.at(room), &WindowKind::Name)
                                           : kinds.end();
    // A room outside the table and a name that isn't listed both end here as null, and the caller
    // gets false.
    std::shared_ptr<Window> screen = kind == kinds.end() ? nullptr : gui.Make(**kind);
    if (!screen) return false;
    // Filled in before ShowAsync, so that the screen opens at the requested place.
    screen->WindowModel()->ContainerIndex = request.ContainerIndex;
    if (auto* scrollable = dynamic_cast<IScrollableWindowModel*>(screen->WindowModel().get()))
        scrollable->ScrollItemIndex = request.RoadItemIndex;
    screen->ShowAsync();
    return true;
}

void TurnRoomScreen(const Window& screen, int containerIndex) {
    auto* shop = dynamic_cast<ShopScreenModel*>(screen.WindowModel().get());
    // Other screens are left as they are.
    if (shop == nullptr) return;
    shop->ContainerIndex = containerIndex;
    shop->SetData();
}

} // namespace Quarvel
