#include "presentation/lobby/customization/profile_card_customization_screen.h"

#include "client/gui/gui_service.h"
#include "presentation/lobby/account/change_name_dialog.h"
#include "presentation/lobby/player_card/player_card_view.h"
#include "presentation/models/player_model.h"

namespace Quarvel {

using namespace Engine;

std::vector<CosmeticsTypeData> ProfileCardCustomizationScreenModel::GetCosmeticTypes() const {
    return {{CosmeticsType::ProfileAvatar}, {CosmeticsType::ProfileCardBackground}};
}

std::vector<std::string> ProfileCardCustomizationScreenModel::AlertRoot() const {
    return {EnumText(RoomType::Profile), EnumText(AlertType::Cosmetics)};
}

class ProfileCardCustomizationScreen final : public BaseCustomizationScreen {
public:
    void ShowChangeNameDialog() { Use<GuiService>().Get<ChangeNameDialogModel>().Show(); }

private:
    void OnIniting() override {
        BaseCustomizationScreen::OnIniting();
        const auto& player = Use<PlayerModel>();
        Disposables += player.AccountLevel.Subscribe([this](int level) { _playerCardView->SetLevel(level); });
        Disposables +=
            player.GetCounterValue(CounterLabelType::Rating).Subscribe([this](std::int64_t rating) {
                _playerCardView->SetRating(static_cast<int>(rating));
            });
        Disposables +=
            player.Name.Subscribe([this](const std::string& name) { _playerCardView->SetName(name); });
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
