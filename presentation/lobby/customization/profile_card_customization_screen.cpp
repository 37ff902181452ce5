/*
 * Supplies the base screen with two kinds of item and shows them on a player card. The card
 * follows the local player, while SetPreviewData lays the selected avatar or background over it
 * without equipping anything.
 */
#include "presentation/lobby/customization/profile_card_customization_screen.h"

#include "client/gui/gui_service.h"
#include "presentation/lobby/account/change_name_dialog.h"
#include "presentation/lobby/player_card/player_card_view.h"

namespace Quarvel {

using namespace Engine;

std::vector<CosmeticsTypeData> ProfileCardCustomizationScreenModel::GetCosmeticTypes() const {
    // Both kinds keep the default SetAlways, so a change of tab puts the equipped avatar and the
    // equipped background back, including one that was only tried on.
    return {{CosmeticsType::ProfileAvatar}, {CosmeticsType::ProfileCardBackground}};
}

// Has no step for the context, unlike a hero's path, since there is one profile.
std::vector<std::string> ProfileCardCustomizationScreenModel::AlertRoot() const {
    return {EnumText(RoomType::Profile), EnumText(AlertType::Cosmetics)};
}

class ProfileCardCustomizationScreen final : public BaseCustomizationScreen {
public:
    void ShowChangeNameDialog() { Use<GuiService>().Get<ChangeNameDialogModel>().Show(); }

private:
    void OnIniting() override {
        BaseCustomizationScreen::OnIniting();
        // The following is tied to Disposables, so it ends with the screen's other subscriptions.
        Disposables += _playerCardView->FollowLocalPlayer();
    }

    void SetPreviewData(const CosmeticsItemModel& item, int) override {
        if (item.Type == CosmeticsType::ProfileAvatar) _playerCardView->SetAvatar(item.Id);
        if (item.Type == CosmeticsType::ProfileCardBackground) _playerCardView->SetBackground(item.Id);
    }

    Ref<PlayerCardView> _playerCardView;
    FIELDS_OF(ProfileCardCustomizationScreen, BaseCustomizationScreen, _playerCardView);
    ACTIONS_OF(ProfileCardCustomizationScreen, BaseCustomizationScreen, ShowChangeNameDialog);
};
REGISTER_CONTENT(ProfileCardCustomizationScreen);
REGISTER_WINDOW(ProfileCardCustomizationScreenModel, "Gui/Screens/ProfileCardCustomizationScreen");

} // namespace Quarvel
