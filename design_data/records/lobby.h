// The ship with its rooms, and the small sections that only the client reads.
#pragma once

#include "design_data/records/prices.h"
#include "design_data/records/rules.h"

namespace Quarvel {

enum class RoomType { None, Shop, Heroes, Profile, Rating, SeasonPass, Quest, Friends };
ENUM_NAMES(RoomType, None, Shop, Heroes, Profile, Rating, SeasonPass, Quest, Friends);

/// A cell or a size on a room's grid.
struct VectorData {
    int x = 0;
    int y = 0;
    bool operator==(const VectorData&) const = default;
    FIELDS(VectorData, x, y);
};

namespace Design {

struct ShipPoint {
    Link<EntityType::Hero> HeroId;
    Box<VectorData> Point;
    FIELDS(ShipPoint, HeroId, Point);
};

struct ShipRoom {
    Box<VectorData> Size;
    std::vector<ShipPoint> Points;
    RoomType Type{};
    Box<ConditionRoot> Available;
    int Id = 0;
    FIELDS(ShipRoom, Size, Points, Type, Available, Id);
};

struct ShipItem {
    Box<VectorData> Size;
    int Id = 0;
    FIELDS(ShipItem, Size, Id);
};

/// Both run in the context of a room.
struct ShipSettings {
    Box<ImpactRoot> UnlockRoom;
    Box<ConditionRoot> RoomLocked;
    FIELDS(ShipSettings, UnlockRoom, RoomLocked);
};

struct ShipStatic {
    Entities<EntityType::ShipRoom, ShipRoom> RoomCollection;
    Entities<EntityType::ShipItem, ShipItem> CustomizeItemCollection;
    Box<ShipSettings> Settings;
    FIELDS(ShipStatic, RoomCollection, CustomizeItemCollection, Settings);
};

struct LocalNotification {
    Box<ConditionRoot> MustBeRescheduled;
    Box<FormulaRoot> CalculatePostingTimeOffset; // seconds from now
    int Id = 0;
    FIELDS(LocalNotification, MustBeRescheduled, CalculatePostingTimeOffset, Id);
};

struct NotificationStatic {
    Entities<EntityType::LocalNotification, LocalNotification> LocalNotificationsCollection;
    FIELDS(NotificationStatic, LocalNotificationsCollection);
};

struct SocialNetwork {
    std::string Url;
    Box<RewardDescription> JoinReward;
    int Id = 0;
    FIELDS(SocialNetwork, Url, JoinReward, Id);
};

struct SocialNetworkStatic {
    Entities<EntityType::SocialNetwork, SocialNetwork> SocialNetworkCollection;
    FIELDS(SocialNetworkStatic, SocialNetworkCollection);
};

struct ClientStateElement {
    Box<FormulaRoot> StateId; // yields a ClientState
    int Id = 0;
    FIELDS(ClientStateElement, StateId, Id);
};

struct ClientElementStatic {
    Entities<EntityType::ClientStateElement, ClientStateElement> ClientStateElements;
    // Stored documents spell this key with a Cyrillic first letter.
    FIELDS(ClientElementStatic, FIELD_AS(ClientStateElements, "\u0441lient_state_elements"));
};

} // namespace Design
} // namespace Quarvel
