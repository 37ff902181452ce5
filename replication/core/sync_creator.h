// Counts the network ids of one side of a match.
#pragma once

#include "foundation/contracts/logic_handler.h"

namespace Quarvel {

template<class TStorage>
class SyncCreator final : public ISyncCreator<TStorage> {
public:
    explicit SyncCreator(TStorage& storage) : _storage(storage) {}
    TStorage& Storage() override { return _storage; }
    int NextNetworkId() override { return ++_last; }

private:
    TStorage& _storage;
    int _last = 0;
};

} // namespace Quarvel
