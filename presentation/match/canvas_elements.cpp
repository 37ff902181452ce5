#include <numeric>

#include "presentation/match/free_place.h"
#include "presentation/match/moved_elements.h"

namespace Quarvel {

using namespace Engine;

namespace {

/// One of those that keep apart, where it goes.
struct Bar {
    CanvasElement* Owner;
    Ui::Box Box, Name{}; ///< the latter above it, where there is room
};
using Bars = std::vector<Bar>;

Bars FindBars(const CanvasElements& elements) {
    Bars bars;
    for (const auto& element : elements) {
        if (!element->Target || !element->Target->KeepsApart()) {
            element->IsNew = true;
            continue;
        }
        const Ui::Box box = BoxOf(*element);
        // What is level with the eye has no place on the screen.
        if (std::isfinite(box.Min.y)) bars.push_back({element.get(), box});
    }
    return bars;
}

/// Who has company keeps it until he is clearly alone.
void TellWhoIsCrowded(const Bars& bars) {
    std::vector<std::size_t> groups(bars.size());
    std::iota(groups.begin(), groups.end(), std::size_t(0));
    for (std::size_t i = 0; i < bars.size(); i++)
        for (std::size_t k = 0; k < i; k++) {
            const CanvasElement &one = *bars[i].Owner, &other = *bars[k].Owner;
            const Ui::Box company = bars[i].Box.Grown(one.IsCrowded || other.IsCrowded ? 48 : 24);
            if (one.Target->IsOwn() || other.Target->IsOwn() || company.Within(bars[k].Box).IsEmpty())
                continue;
            std::ranges::replace(groups, std::size_t(groups[k]), std::size_t(groups[i]));
        }
    for (std::size_t i = 0; i < bars.size(); i++) {
        const auto others = static_cast<int>(std::ranges::count(groups, groups[i])) - 1;
        bars[i].Owner->IsCrowded = others > 0;
        if (bars[i].Owner->State) bars[i].Owner->State->SetCrowded(others);
    }
}

/// Null if the player aims at nobody.
const CanvasElement* FindAim(const Bars& bars) {
    const CanvasElement* nearest = nullptr;
    for (const Bar& bar : bars) {
        if (!bar.Owner->Target->IsAimedAt()) continue;
        if (!nearest || bar.Owner->Distance < nearest->Distance) nearest = bar.Owner;
    }
    return nearest;
}

/// The player's own matters most, then that of whom he aims at, those of who is badly hurt, those of the
/// others, the nearest first, and last those of things.
void SortByWeight(Bars& bars) {
    constexpr float clearly = 1; // metres
    Sort(bars, clearly, [](const Bar& bar) { return bar.Owner->Distance; });
    std::ranges::stable_sort(bars, {}, [aimedAt = FindAim(bars)](const Bar& bar) {
        const ICanvasTargetObject& target = *bar.Owner->Target;
        if (target.IsOwn()) return 0;
        if (bar.Owner == aimedAt) return 1;
        return target.IsHurt() ? 2 : target.BodyHeight() != 0 ? 3 : 4;
    });
}

/// Another bar there would seem to be the player's too.
constexpr float AroundOwn = 24;

/// With what it must show beside and above itself.
Ui::Box RoomOf(const Bar& bar) {
    constexpr float gap = 4; // or those of heroes in one line would read as one
    const ICanvasTargetObject& target = *bar.Owner->Target;
    const Ui::Box room{bar.Box.Min - glm::vec2(gap + target.Overhang(), 0),
                       bar.Box.Max + glm::vec2(gap, target.Headroom() + gap)};
    return target.IsOwn() ? room.Grown(AroundOwn) : room;
}

/// It steps back at once, and returns only after a while, or it would flicker as they fight.
void TellWhetherItHasRoom(CanvasElement& element, bool hasRoom, float toReturn = 0.3f) {
    constexpr float toGo = 0.07f; // seconds
    const float change = hasRoom ? FrameTime() / toReturn : -FrameTime() / toGo;
    element.Room = std::clamp(element.Room + change, 0.0f, 1.0f);
    if (element.Room == 0 || element.Room == 1) element.IsBack = element.Room == 0;
    if (element.State) element.State->SetCovering(element.IsBack);
}

Ui::Box FaceOf(const Ui::Box& body) {
    constexpr float share = 0.35f;
    constexpr float rounding = 0.1f; // what is wide up there has hardly anything in its corners
    const float side = rounding * body.Size().x;
    return {{body.Min.x + side, glm::mix(body.Max.y, body.Min.y, share)}, {body.Max.x - side, body.Max.y}};
}

/// Of those that matter less: their bodies, their faces, and where their bars are.
Boxes BodiesAfter(const Bars& bars, const Bar& bar) {
    Boxes bodies;
    for (const Bar* other = &bar + 1; other < bars.data() + bars.size(); other++)
        if (const Ui::Box& body = other->Owner->Body; !body.IsEmpty()) // not a thing's
            Append(bodies, {body, FaceOf(body), RoomOf(*other).Moved(other->Owner->Stand.Way)});
    return bodies;
}

/// Over the head of a foe between the eye and the player's hero it would lie over that hero.
bool IsBeforeOwn(const Bar& bar, const Bar& own) {
    constexpr float clearly = 20;
    const Ui::Box &body = bar.Owner->Body, &hero = own.Owner->Body;
    const float margin = bar.Owner->IsAtFoot ? clearly : 0;
    auto isOver = [&](const Ui::Box& box) { return box.Grown(margin).Contains(bar.Box.Center()); };
    const bool isNearer = !body.IsEmpty() && body.Min.y < hero.Min.y - clearly + margin;
    return own.Owner->Target->IsOwn() && bar.Owner->Target->IsCloseFoe() &&
           (bar.Owner->IsOut || (isNearer && (isOver(hero) || isOver(own.Box))));
}

/// A number shows.
bool IsStruck(const Bar& bar) {
    return std::ranges::any_of(bar.Owner->Target->Extras(), &CanvasExtra::ReplacesName);
}

/// The ways that it may go from its place over a head. Further away it would seem to be another's: only that
/// of a foe who is close goes wherever there is room, since the player must know of him. Where it can't rise,
/// close below what covers the top of the picture, it may go beside the head, down to the middle of its hero.
Ui::Box ReachOf(const Bar& bar, const Boxes& ceilings) {
    constexpr float down = 6, most = 30;
    const float up = IsStruck(bar) ? 32 : 20; // the blow bends him, and whoever is beside him
    constexpr glm::vec2 edge(10, 20);         // below it is what points to who is out of the picture
    const Ui::Box &home = bar.Box, &body = bar.Owner->Body;
    const glm::vec2 half = bar.Owner->Target->ElementRect().Parent()->Size() / 2.0f - edge;
    if (bar.Owner->Target->IsCloseFoe()) {
        const glm::vec2 least = -half - home.Min, top = half - home.Max;
        return {least, {top.x, bar.Owner->IsAtFoot ? least.y : top.y}};
    }
    if (body.IsEmpty()) return {{0, -most}, {0, most}};
    if (!IsOver({home.Min, home.Max + glm::vec2(0, up)}, ceilings)) return {{0, -down}, {0, up}};
    const float aside = (body.Size().x + home.Size().x) / 2 + 2;
    return {{-aside, -std::max(body.Size().y / 2, most)}, {aside, up}};
}

/// Where it has no room it steps back. One that wasn't seen appears in its place; the others glide there.
void PlaceBar(const Bar& bar, const Bar& own, Neighbours around, const Boxes& ceilings) {
    CanvasElement& element = *bar.Owner;
    constexpr float overHead = 6; // further down it would hide his own face
    if (!element.Body.IsEmpty())
        around.Taken.push_back({element.Body.Min, {element.Body.Max.x, bar.Box.Min.y - overHead}});
    const bool isNew = std::exchange(element.IsNew, false), isAtFoot = IsBeforeOwn(bar, own),
               wasAtFoot = std::exchange(element.IsAtFoot, isAtFoot);
    if (isNew || element.IsBack || isAtFoot != wasAtFoot) element.Stand = {};
    if (isAtFoot) // below the player's own it would seem to be his
        around.Taken.push_back({{own.Box.Min.x, -std::numeric_limits<float>::max()}, own.Box.Max});
    const bool hasRoom = FindPlace(element.Stand, bar.Box, around, ReachOf(bar, ceilings));
    if (isNew || (hasRoom && element.Target->IsCloseFoe())) element.Room = hasRoom;
    if (isNew || element.IsBack) element.Shift = element.Stand.Way;
    TellWhetherItHasRoom(element, hasRoom);
    Follow(element.Shift, element.Stand.Way);
    MoveBy(element, element.Shift);
}

/// Where it glides to.
glm::vec2 MiddleOf(const CanvasElement& element) {
    return BoxOf(element).Center() + element.Stand.Way - element.Shift;
}

/// It never moves its bar.
void PlaceName(Bar& bar, Boxes& taken, const Boxes& covers) {
    constexpr float gap = 3;
    const glm::vec2 size = bar.Owner->Target->NameSize() + gap;
    const Ui::Box name = Ui::Box::Around({MiddleOf(*bar.Owner).x, bar.Box.Max.y + size.y / 2}, size);
    const bool hasRoom = !IsOver(name, taken) && !IsOver(name, covers);
    if (bar.Owner->State) bar.Owner->State->SetRoomForName(hasRoom);
    if (!hasRoom || !bar.Owner->Target->IsNamed()) return;
    bar.Name = name;
    taken.push_back(name);
}

bool IsShown(const Bar& bar) {
    return bar.Owner->Room > 0 && !bar.Owner->Target->IsBare();
}

/// Numbers and taunts are above their bar, in the place of the name, or close to there. They move no bar, and
/// lie over none.
void PlaceExtras(const Bars& bars, const Boxes& covers) {
    constexpr glm::vec2 most(140, 80);
    constexpr float pop = 20; // as it grows for a moment it may touch what covers the picture
    Neighbours around;
    for (const Ui::Box& cover : covers)
        around.Taken.push_back(cover.Grown(-pop));
    for (const Bar& bar : bars) {
        if (IsShown(bar)) around.Taken.push_back(bar.Box);
        if (!IsStruck(bar)) around.Taken.push_back(bar.Name);
    }
    for (const Bar& bar : bars) {
        std::vector<ExtraPlace> places;
        const glm::vec2 middle = MiddleOf(*bar.Owner);
        float top = bar.Box.Max.y;
        for (const CanvasExtra& extra : bar.Owner->Target->Extras()) {
            const Ui::Box home = Ui::Box::Around({middle.x, top + extra.Size.y / 2}, extra.Size);
            const auto before = std::ranges::find(bar.Owner->Extras, extra.Part, &ExtraPlace::Part);
            const bool isNew = before == bar.Owner->Extras.end();
            ExtraPlace& place = places.emplace_back(isNew ? ExtraPlace{extra.Part} : *before);
            // Further aside it would seem to be a neighbour's: it sooner lies over its own hero.
            if (!FindPlace(place.Stand, home, around, {{-20, -90}, {20, 40}}))
                FindPlace(place.Stand, home, around, {-most, most});
            around.Taken.push_back(home.Moved(place.Stand.Way));
            const glm::vec2 goal = place.Stand.Way + glm::vec2(0, home.Min.y - middle.y);
            if (isNew) place.Shift = goal;
            Follow(place.Shift, goal);
            extra.Part->SetAnchoredPosition(place.Shift);
            if (place.Stand.Way == glm::vec2(0)) top = home.Max.y;
        }
        bar.Owner->Extras = std::move(places);
    }
}

/// The mark of a place rises off heroes, and the less room there is above it, the further it may go aside. At
/// the edge it stays, and only points the way. In its place it goes while news or a key would touch it.
void PlaceMark(CanvasElement& mark, const Boxes& heroes, const Boxes& covers) {
    constexpr float most = 100; // further away it would seem to mark something else
    const Ui::Box place = BoxOf(mark), box = place.Moved(mark.Origin);
    const glm::vec2 half = mark.Target->ElementRect().Parent()->Size() / 2.0f;
    const float up = mark.IsAtEdge ? 0 : std::clamp(half.y - place.Max.y, 0.0f, most);
    const float aside = mark.IsAtEdge ? 0 : std::min(2 * (most - up), most);
    const Ui::Box reach{{-std::clamp(half.x + place.Min.x, 0.0f, aside), 0},
                        {std::clamp(half.x - place.Max.x, 0.0f, aside), up}};
    const bool isFree = FindPlace(mark.Stand, box, {heroes, {}}, reach);
    const glm::vec2 way = mark.Stand.Way;
    constexpr float calm = 1;     // second: over a fight it would blink
    constexpr float touching = 1; // just below the row at the top it is free
    TellWhetherItHasRoom(mark, isFree && (mark.IsAtEdge || !IsOver(box.Moved(way).Grown(-touching), covers)),
                         mark.IsAtEdge ? 0.15f : calm);
    mark.Detour += way;
    MoveBy(mark, way);
}

/// Of the body that a bar hides most of, but for its owner's.
float ShareHidden(const Bars& bars, const Bar& bar) {
    const Ui::Box place = BoxOf(*bar.Owner);
    float most = 0;
    for (const Bar& other : bars) {
        const Ui::Box &body = other.Owner->Body, hidden = body.Within(place);
        if (other.Owner == bar.Owner || body.IsEmpty() || hidden.IsEmpty()) continue;
        most = std::max(most, hidden.Size().x * hidden.Size().y / (body.Size().x * body.Size().y));
    }
    return most;
}

/// At once, and until it has been off him for a while, or it would flicker as they fight.
void TellWhoIsOverAnother(const Bars& bars) {
    constexpr float much = 0.1f, little = 0.05f, patience = 0.8f; // seconds
    for (const Bar& bar : bars) {
        CanvasElement& element = *bar.Owner;
        if (element.Target->IsOwn() || element.Target->BodyHeight() == 0) continue;
        const bool isOver =
            element.Room > 0 && ShareHidden(bars, bar) > (element.IsOverOther ? little : much);
        element.OffOtherFor = isOver ? 0 : element.OffOtherFor + FrameTime();
        element.IsOverOther = isOver || (element.IsOverOther && element.OffOtherFor < patience);
        if (element.State) element.State->SetOverOther(element.IsOverOther);
    }
}

/// What marks of places leave in sight: bars that show, and other heroes, also those too far away to have
/// one.
Boxes HeroesAndBars(const CanvasElements& elements, const Bars& bars) {
    Boxes heroes;
    for (const auto& element : elements)
        if (element->Target && element->Target->IsInPicture() && !element->Target->IsOwn())
            heroes.push_back(element->Body);
    for (const Bar& bar : bars) {
        // Nobody takes a mark for the player's bar, and it must be seen also right behind his hero.
        if (IsShown(bar)) heroes.push_back(bar.Box.Grown(bar.Owner->Target->IsOwn() ? -AroundOwn : 0));
        heroes.push_back(bar.Name);
    }
    return heroes;
}

} // namespace

void KeepBarsApart(const CanvasElements& elements, const Boxes& ceilings, const Boxes& keys) {
    Bars bars = FindBars(elements);
    TellWhoIsCrowded(bars);
    SortByWeight(bars);
    Boxes above;
    for (const Ui::Box& ceiling : ceilings) // nothing stands between it and the edge
        above.push_back({ceiling.Min, {ceiling.Max.x, std::numeric_limits<float>::max()}});
    Boxes covers = keys;
    Append(covers, above);
    Boxes taken;
    Boxes covered; // bodies that bars of others may lie over, but not those of things
    for (Bar& bar : bars) {
        const ICanvasTargetObject& target = *bar.Owner->Target;
        if (target.BodyHeight() == 0) Append(taken, std::exchange(covered, {}));
        bar.Box = RoomOf(bar);
        if (!target.IsOwn()) {
            Neighbours around{taken, BodiesAfter(bars, bar)};
            Append(around.Taken, covers);
            PlaceBar(bar, bars.front(), std::move(around), above);
            bar.Box = bar.Box.Moved(bar.Owner->Stand.Way);
            PlaceName(bar, taken, covers);
        }
        const bool isWhole = target.IsOwn() || target.IsAimedAt();
        if (!target.IsBare()) taken.push_back(bar.Box);
        taken.push_back(isWhole ? bar.Owner->Body : FaceOf(bar.Owner->Body));
        covered.push_back(bar.Owner->Body);
        target.ElementRect().Object().SetAsFirstSibling(); // behind those that matter more
    }
    PlaceExtras(bars, covers);
    TellWhoIsOverAnother(bars);
    const Boxes others = HeroesAndBars(elements, bars);
    Boxes heroes = others; // at the edge a mark stands beside the player's bar, however broad his hero is
    if (!bars.empty() && bars.front().Owner->Target->IsOwn()) heroes.push_back(bars.front().Owner->Body);
    for (const auto& element : elements)
        if (element->Target && element->IsMarker && element->Target->IsOfPlace())
            PlaceMark(*element, element->IsAtEdge ? others : heroes, covers);
}

} // namespace Quarvel
