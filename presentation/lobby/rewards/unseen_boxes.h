// Boxes whose rewards the player has, but hasn't seen. They are on disk, so that they open also when he has
// closed the program before one of them.
#pragma once

#include "design_data/runtime/results.h"
#include "engine/core/fields.h"

namespace Quarvel {

class ILocalStorageProvider;

class UnseenBoxes {
public:
    explicit UnseenBoxes(ILocalStorageProvider& storage);

    /// Its answer is for Forget, once he has seen them all.
    int Keep(int rewardGeneratorId, const std::vector<RewardContainer>& rewards);
    void Forget(int number);

    /// The generator of one that the program's last run has left; 0 if there is none.
    int LeftGenerator() const { return _left > 0 ? _boxes.front().Generator : 0; }
    std::vector<RewardContainer> TakeLeft();

private:
    struct Reward {
        int Kind = -1, Id = 0, Amount = 0;
        FIELDS(Reward, Kind, Id, Amount);
    };
    struct Item {
        Reward Original, Replacement;
        bool IsSpecial = false;
        FIELDS(Item, Original, Replacement, IsSpecial);
    };
    struct Box {
        int Number = 0, Generator = 0;
        std::vector<Item> Items;
        FIELDS(Box, Number, Generator, Items);
    };
    static Reward Pack(const std::optional<RewardResult>& reward);
    static std::optional<RewardResult> Unpack(const Reward& reward);
    void Save();

    ILocalStorageProvider& _storage;
    std::vector<Box> _boxes;
    int _left = 0; ///< so many at the front are from before
};

} // namespace Quarvel
