// How a product of the shop is bought, for TransitionService::ExecuteAsync: a box's show covers the shop, so
// a purchase outlives the card that began it. Both give true when the product is bought and has been shown.
#pragma once

#include "engine/tasks/task.h"

namespace Quarvel {

class DependencyManager;
class ProductModel;

bool NeedsConfirmation(const ProductModel& product);

/// Asks first where its category wants that, unless it is free.
Engine::Task<bool> TryPurchaseAsync(DependencyManager& services, const ProductModel& product);
/// Fails, before anything is paid, for a reward that is to be shown and has no card.
Engine::Task<bool> MakePurchase(DependencyManager& services, const ProductModel& product);

} // namespace Quarvel
