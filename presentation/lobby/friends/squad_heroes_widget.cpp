// The heroes of the squad's members, each in what he wears, side by side.
#include "client/view_components/content/loaded_objects.h"
#include "client/view_components/states/state_component.h"
#include "design_data/records/static_data.h"
#include "design_data/runtime/cosmetics_static_extension.h"
#include "presentation/lobby/friends/social_widget_model.h"
#include "presentation/lobby/hero_display/hero_component.h"
#include "presentation/models/cosmetics_model.h"
#include "presentation/models/following.h"

namespace Quarvel {

using namespace Engine;

// Each place in _viewData keeps the member it shows, and UpdateSquad touches a place when its
// member is another than before. Changes of the same member's hero come through the subscription
// that InitUser stores in the place.
class SquadHeroesWidget final : public BaseWidget {
public:
    void Dispose() override {
        BaseWidget::Dispose();
        for (Data& slot : _viewData)
            slot.Forget();
    }

private:
    /// One member's place.
    struct Data {
        Ref<ContentComponent> Content;
        Ref<LoadedObjectComponent> LoadHandler;
        Ref<StateComponent> State;
        std::vector<Ref<ContentObjectRotator>> Rotators;
        FIELDS(Data, Content, LoadHandler, State, Rotators);

        // Compared by pointer in UpdateSquad. Holding it also keeps the member alive while Follows
        // listens to his HeroData.
        std::shared_ptr<const SquadUser> Member;
        std::optional<int> HeroId; ///< that is loaded
        Subscription Follows;

        // HeroId remembers what Content was last told. With 5 stored, a new skin for hero 5 leaves
        // Content alone and changes the items; hero 6 sets Content first. An item id of 0 is
        // skipped.
        void Show(const std::optional<SquadHeroData>& hero, bool isNew) {
            State->SetValue(hero ? "Ready" : "Loading");
            if (!hero) return;
            if (std::exchange(HeroId, hero->HeroId) != hero->HeroId) Content->SetValue(hero->HeroId);
            Ref<BaseHeroComponent> shown = LoadHandler->Get<BaseHeroComponent>()->Peek();
            if (!shown) return;
            for (int itemId : {hero->SkinId, hero->WeaponSkinId})
                if (itemId != 0) isNew ? shown->Init(itemId) : shown->SetCharacterCosmetics(itemId);
        }
        // Follows goes first, because its callback reads Member. Without HeroId the next Show sets
        // Content again, even for the same hero.
        void Forget() {
            Follows.reset();
            Member.reset();
            HeroId.reset();
        }
        // HeroId has to be forgotten together with Content, or the same hero coming back to this
        // place would not be loaded.
        void Clear() {
            Forget();
            for (const auto& rotator : Rotators)
                rotator->Return();
            Content->Dispose();
            State->SetValue("Empty");
        }
    };

    void OnIniting() override {
        Disposables += Following([&social = Use<SocialService>()] { return ShownMembers(social); },
                                 [this](const SquadUsers& members) { UpdateSquad(members); });
    }

    void UpdateSquad(const SquadUsers& members) {
        // Copied before the loop, which overwrites the members. If A and B stand there and A
        // leaves, B moves to place 0: he is found in this list, so he isn't new, and place 1 is
        // cleared.
        SquadUsers last;
        for (const Data& slot : _viewData)
            last.push_back(slot.Member);
        for (std::size_t place = 0; place < _viewData.size(); place++) {
            Data& slot = _viewData[place];
            if (place >= members.size())
                slot.Clear();
            else if (slot.Member != members[place])
                InitUser(slot, members[place], std::ranges::count(last, members[place]) == 0);
        }
    }

    void InitUser(Data& slot, std::shared_ptr<const SquadUser> member, bool isNew) {
        slot.Member = member;
        // The callback keeps a reference to the slot, so _viewData must not grow or shrink while
        // members are followed. Member is set beforehand because the callback asks it for IsMy.
        slot.Follows = member->HeroData.Subscribe([this, &slot, isNew](const auto& hero) {
            slot.Show(hero ? hero : FirstHero(slot.Member->IsMy), isNew);
        });
    }

    /// Until his first match a player has no last hero, and none is on the way.
    std::optional<SquadHeroData> FirstHero(bool isMy) const {
        const auto& design = Use<const Design::StaticData>();
        const auto& heroes = design.HeroesStatic.HeroUpgradeSettings->StartHeroes;
        // Without a start hero there is nothing to show, and the place stays at "Loading".
        if (heroes.empty()) return std::nullopt;
        const int heroId = heroes.front().HeroId;
        // The equipped item is looked up for the player himself; for others, or with nothing
        // equipped, KnownItem supplies the id.
        auto worn = [&](CosmeticsType kind) {
            const CosmeticsCategoryModel* mine =
                isMy ? Use<CosmeticsModel>().GetCategory(kind, heroId) : nullptr;
            const CosmeticsItemModel* item = mine ? mine->EquippedItem.Peek() : nullptr;
            return item ? item->Id
                        : CosmeticsStaticExtension::KnownItem(design.CosmeticsStatic, 0, kind, heroId);
        };
        return SquadHeroData{heroId, worn(CosmeticsType::HeroSkin), worn(CosmeticsType::HeroWeaponSkin)};
    }

    std::vector<Data> _viewData;
    FIELDS(SquadHeroesWidget, _viewData);
};
REGISTER_CONTENT(SquadHeroesWidget);

} // namespace Quarvel
