// What a rule is evaluated for. It is a small value that is handed down, and changed only in copies.
#pragma once

#include "design_data/records/rule_enums.h"
#include "foundation/contracts/index_entity.h"
#include "foundation/contracts/match_result_log.h"

namespace Quarvel {

struct ControllersContext {
    std::vector<int> Params; // of the shared rule that is running
    IndexEntity Entity;
    MatchResultLog CurrentLog;
    int AdditionalStateId = 0; // tells apart the states of one entity: a quest's week, a product's category

    int EntityId() const { return Entity.Id; }
    bool CheckEntity(EntityType kind) const { return Entity && Entity.Kind == kind; }
    std::string ToString() const;

    static ControllersContext Create(std::vector<int> newParams, ControllersContext old);
    /// The additional id is cleared.
    static ControllersContext Create(IndexEntity newEntity, ControllersContext old);
    static ControllersContext Create(IndexEntity newEntity, int additionalStateId, ControllersContext old);
    static ControllersContext Create(const MatchResultLog& log, ControllersContext old);
    /// A fresh one.
    static ControllersContext Of(EntityType kind, int id, int additionalStateId = 0) {
        return {.Entity = {kind, id}, .AdditionalStateId = additionalStateId};
    }
};

namespace MathOperatorUtility {

/// With None, and any unknown operator, `a` stays. NaN is passed on.
double Combine(MathOperatorType type, double a, double b);
/// From left to right; 0 for no values.
double Calculate(MathOperatorType type, std::span<const double> values);
/// False for no values, whatever the operator.
bool Check(LogicOperatorType type, const std::vector<bool>& values);

} // namespace MathOperatorUtility

} // namespace Quarvel
