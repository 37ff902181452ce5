/*
 * Holds opened reward boxes in a list and writes the whole list to local storage after each
 * change. Keep flattens the rewards with Pack and appends a numbered box, and Forget removes a box
 * by that number. The boxes loaded at construction stand at the front, and TakeLeft hands them out
 * one by one, turning their items back into rewards with Unpack.
 */
#include "presentation/lobby/rewards/unseen_boxes.h"

#include "engine/core/log.h"
#include "foundation/storage/local_storage_provider.h"

namespace Quarvel {

namespace {

constexpr char Key[] = "unseen_boxes";

} // namespace

UnseenBoxes::UnseenBoxes(ILocalStorageProvider& storage) : _storage(storage) {
    Engine::Log::Guard([&] { _boxes = _storage.LoadData<std::vector<Box>>(Key).value_or(_boxes); });
    // Counts only the loaded boxes. Those that Keep adds later go behind them and don't raise it.
    _left = static_cast<int>(_boxes.size());
}

int UnseenBoxes::Keep(int rewardGeneratorId, const std::vector<RewardContainer>& rewards) {
    // One above the last number: after boxes 3 and 5 comes 6. An empty list starts again at 1.
    Box box{_boxes.empty() ? 1 : _boxes.back().Number + 1, rewardGeneratorId, {}};
    for (const RewardContainer& one : rewards)
        box.Items.push_back({Pack(one.OriginalReward), Pack(one.ReplacementReward), one.IsSpecial});
    _boxes.push_back(box);
    Save();
    return box.Number;
}

void UnseenBoxes::Forget(int number) {
    std::erase_if(_boxes, [&](const Box& box) { return box.Number == number; });
    Save();
}

// Needs a box at the front, so call it only when LeftGenerator has given a generator.
std::vector<RewardContainer> UnseenBoxes::TakeLeft() {
    std::vector<RewardContainer> rewards;
    for (const Item& item : _boxes.front().Items)
        if (auto original = Unpack(item.Original))
            rewards.push_back({*original, Unpack(item.Replacement), item.IsSpecial});
    _left--;
    Forget(_boxes.front().Number);
    return rewards;
}

UnseenBoxes::Reward UnseenBoxes::Pack(const std::optional<RewardResult>& reward) {
    if (!reward) return {};
    // The variant's index is what lands on disk, and Unpack switches on it. A new order of the
    // alternatives would change the meaning of boxes already saved. An absent reward keeps kind
    // -1, which Unpack turns back into nothing.
    const int kind = static_cast<int>(reward->index());
    return std::visit(
        [&](const auto& one) {
            if constexpr (requires { one.Amount; }) {
                const auto [id, amount] = one;
                return Reward{kind, id, amount};
            } else {
                const auto [id] = one;
                return Reward{kind, id, 0};
            }
        },
        *reward);
}

std::optional<RewardResult> UnseenBoxes::Unpack(const Reward& reward) {
    const auto [kind, id, amount] = reward;
    switch (kind) {
    case 0:
        return CounterRewardResult{id, amount};
    case 1:
        return CurrencyRewardResult{id, amount};
    case 2:
        return HeroRewardResult{id};
    case 3:
        return PerkRewardResult{id};
    case 4:
        return CosmeticsRewardResult{id};
    default:
        return std::nullopt;
    }
}

void UnseenBoxes::Save() {
    _storage.SaveData(_boxes, Key);
}

} // namespace Quarvel
