// A small record of settings that is kept on the device, and saved at each change.
#pragma once

#include "engine/core/log.h"
#include "foundation/storage/local_storage_provider.h"

namespace Quarvel {

/// Members that are 0 or false aren't written, so the members of Data must start as that: what a first start
/// has is given apart.
template<class Data>
class Stored {
public:
    /// A record that can't be read is logged, and replaced.
    Stored(ILocalStorageProvider& storage, std::string name, Data atFirst)
        : _storage(storage), _name(std::move(name)) {
        std::optional<Data> loaded;
        Engine::Log::Guard([&] { loaded = storage.LoadData<Data>(_name); });
        if (loaded)
            _data = std::move(*loaded);
        else
            Set(std::move(atFirst));
    }

    const Data& operator*() const { return _data; }
    const Data* operator->() const { return &_data; }

    void Set(Data data) {
        _data = std::move(data);
        _storage.SaveData(_data, _name);
    }
    template<class Member, class Record>
    void Set(Member Record::*member, Member value) {
        _data.*member = value;
        _storage.SaveData(_data, _name);
    }

private:
    ILocalStorageProvider& _storage;
    std::string _name;
    Data _data;
};

} // namespace Quarvel
