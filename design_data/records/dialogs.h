// Conversations aboard the ship. What is said is content, kept under the id of the slide.
#pragma once

#include "design_data/records/link.h"

namespace Quarvel {

// The KINDS line of Speaker repeats these names as text, and ParseKinds looks them up in the enum.
// A kind renamed here but not there makes building the kind tables throw.
enum class SpeakerType { None = 0, HeroSpeaker = 22897760, NpcSpeaker = 23483344 };
ENUM_NAMES(SpeakerType, None, HeroSpeaker, NpcSpeaker);

namespace Design {

struct Dialog {
    Link<EntityType::ShipRoom> Room;
    Links<EntityType::SpeakerPivot> Pivots;
    Links<EntityType::Slide> Slides;
    int Id = 0;
    FIELDS(Dialog, Room, Pivots, Slides, Id);
};

// Type decides which link counts. For an NpcSpeaker, ClearForeignFields sets a HeroId of 5 back to
// 0 and keeps NpcId; for None it resets both links.
struct Speaker {
    SpeakerType Type{};
    Link<EntityType::Hero> HeroId;
    Link<EntityType::Npc> NpcId;
    FIELDS(Speaker, Type, HeroId, NpcId);
    KINDS(Type, HeroSpeaker(HeroId), NpcSpeaker(NpcId));
};

struct Slide {
    // The Design:: is needed because the member takes over the type's name inside this struct.
    Box<Design::Speaker> Speaker;
    Link<EntityType::Emoji> Emoji;
    int Id = 0;
    FIELDS(Slide, Speaker, Emoji, Id);
};

struct Npc {
    std::string Value;
    int Id = 0;
    FIELDS(Npc, Value, Id);
};

// Carries nothing but its id; an entry in DialogStatic::Pivots is what makes Entities::at accept
// that id.
struct SpeakerPivot {
    int Id = 0;
    FIELDS(SpeakerPivot, Id);
};

struct VideoSlide {
    int Id = 0;
    FIELDS(VideoSlide, Id);
};

struct Emoji {
    int Id = 0;
    FIELDS(Emoji, Id);
};

struct DialogStatic {
    Entities<EntityType::Dialog, Dialog> Dialogs;
    Entities<EntityType::Slide, Slide> Slides;
    Entities<EntityType::Npc, Design::Npc> Npc;
    Entities<EntityType::SpeakerPivot, SpeakerPivot> Pivots;
    Entities<EntityType::VideoSlide, VideoSlide> VideoSlideCollection;
    Entities<EntityType::Emoji, Emoji> Emojis;
    FIELDS(DialogStatic, Dialogs, Slides, Npc, Pivots, VideoSlideCollection, Emojis);
};

} // namespace Design
} // namespace Quarvel
