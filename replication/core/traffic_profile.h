// How many bits each component took of what was written to a player.
#pragma once

#include <map>

#include "engine/core/fields.h"

namespace Quarvel {

/// How far the confirmations lag behind.
struct HealthInfo {
    int WaitConfirmPackages = 0; // datagrams with records that their players haven't confirmed
    int PackagesToConfirm = 0;   // received ones that haven't been confirmed from here
};

struct DebugPackageInfo {
    struct Data {
        std::string Type;
        int Value = 0;
        FIELDS(Data, Type, Value);
    };

    int PlayerId = 0;
    int PackageId = 0;
    std::map<int, std::vector<Data>> Entities; // by network id
    std::vector<Data> All;                     // the sums by type

    void Add(int entityId, const std::string& type, int value);

    FIELDS(DebugPackageInfo, PlayerId, PackageId, Entities, All);
};

} // namespace Quarvel
