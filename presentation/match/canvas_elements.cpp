#include <numeric>

#include "presentation/match/moved_elements.h"

namespace Quarvel {

using namespace Engine;

namespace {

/// One of those that keep apart, where it goes.
struct Bar {
    CanvasElement* Owner;
    Ui::Box Box;
};
using Bars = std::vector<Bar>;
using Boxes = std::vector<Ui::Box>;

void Append(Boxes& boxes, const Boxes& more) {
    boxes.insert(boxes.end(), more.begin(), more.end());
}

Bars FindBars(const CanvasElements& elements) {
    Bars bars;
    for (const auto& element : elements) {
        if (!element->Target || !element->Target->KeepsApart()) continue;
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

/// With what it shows above itself.
Ui::Box RoomOf(const Bar& bar) {
    constexpr float gap = 4; // or those of heroes in one line would read as one
    const ICanvasTargetObject& target = *bar.Owner->Target;
    const Ui::Box room{bar.Box.Min - glm::vec2(gap + target.Overhang(), 0),
                       bar.Box.Max + glm::vec2(gap, target.Headroom() + gap)};
    return bar.Owner->Target->IsOwn() ? room.Grown(AroundOwn) : room;
}

bool IsOver(const Ui::Box& box, const Boxes& others) {
    return std::ranges::any_of(others, [&](const Ui::Box& other) { return !other.Within(box).IsEmpty(); });
}

/// How far an element may leave its place.
struct Leeway {
    float Down, Up;
};

/// The shortest way, up or down, or to a side, to where a box is over none of the others.
std::optional<float> FindWayOff(const Ui::Box& box, const Boxes& others, Leeway leeway, int axis = Ui::Y) {
    constexpr float clearance = 1; // or they would seem to meet as sums are rounded
    std::vector<float> ways{0};
    for (const Ui::Box& other : others) {
        ways.push_back(other.Max[axis] - box.Min[axis] + clearance);
        ways.push_back(other.Min[axis] - box.Max[axis] - clearance);
    }
    std::ranges::sort(ways, {}, [](float way) { return std::abs(way); });
    const auto way = std::ranges::find_if(ways, [&](float way) {
        return way >= -leeway.Down && way <= leeway.Up && !IsOver(box.Moved(Along(axis, way)), others);
    });
    return way == ways.end() ? std::nullopt : std::optional(*way);
}

/// What belongs to a head or to a place stays on the line above it, and so close that nobody takes it for
/// another's. There it makes way for those that matter more, and where it can for the bodies of the rest, or
/// at least for their faces, and returns only after a while, or it would bob as they fight. Says whether it
/// has room; otherwise it steps back where it is.
bool MakeWay(CanvasElement& element, const Ui::Box& box, const Boxes& needed, Leeway leeway,
             const std::array<Boxes, 2>& others = {}) {
    constexpr float patience = 1; // seconds
    element.Rise = std::clamp(element.Rise, -leeway.Down, leeway.Up);
    constexpr float forOthers = 20;
    std::optional<float> way;
    Boxes met;
    for (const Boxes& rest : others) {
        met = needed;
        Append(met, rest);
        if ((way = FindWayOff(box, met, {leeway.Down, std::min(leeway.Up, forOthers)}))) break;
    }
    if (!way) way = FindWayOff(box, met = needed, leeway);
    const bool isFree = !IsOver(box.Moved({0, element.Rise}), met);
    element.AwayFor = isFree && element.Rise != way ? element.AwayFor + FrameTime() : 0;
    if (way && (!isFree || element.AwayFor > patience)) element.Rise = *way;
    return way.has_value();
}

/// It steps back at once, and returns only after a while, or it would flicker as they fight.
void TellWhetherItHasRoom(CanvasElement& element, bool hasRoom, float toReturn = 0.3f) {
    constexpr float toGo = 0.07f; // seconds
    const float change = hasRoom ? FrameTime() / toReturn : -FrameTime() / toGo;
    element.Room = std::clamp(element.Room + change, 0.0f, 1.0f);
    if (element.State && (element.Room == 0 || element.Room == 1))
        element.State->SetCovering(element.Room == 0);
}

/// The mark of a place doesn't rise at the edge, where it only points the way. In its place it goes while
/// news or a key would touch it.
void PlaceMark(CanvasElement& mark, const Boxes& heroes, const Boxes& covers) {
    constexpr float most = 100; // higher up it would seem to mark what is behind
    const Ui::Box place = BoxOf(mark), box = place.Moved(mark.Origin);
    const float top = mark.Target->ElementRect().Parent()->Size().y / 2;
    const float up = mark.IsAtEdge ? 0 : std::clamp(top - place.Max.y, 0.0f, most);
    const bool isFree = MakeWay(mark, box, heroes, {0, up});
    constexpr float calm = 1; // second: over a fight it would blink
    TellWhetherItHasRoom(mark, isFree && (mark.IsAtEdge || !IsOver(box.Moved({0, mark.Rise}), covers)),
                         mark.IsAtEdge ? 0.15f : calm);
    mark.Detour.y += mark.Rise;
    MoveBy(mark, {0, mark.Rise});
}

/// Up to what hangs from the top of the screen, there.
float RoomAbove(const Ui::Box& bar, const Boxes& ceilings) {
    float room = std::numeric_limits<float>::max();
    for (const Ui::Box& ceiling : ceilings)
        if (ceiling.Min.x < bar.Max.x && bar.Min.x < ceiling.Max.x)
            room = std::min(room, ceiling.Min.y - bar.Max.y);
    return room;
}

/// Without the name above it.
Ui::Box AloneOf(const Bar& bar) {
    return {bar.Box.Min, bar.Box.Max - glm::vec2(0, bar.Owner->Target->Headroom())};
}

/// Beside a head for whose bar there is no room above it, on the side where there is more.
std::optional<glm::vec2> FindWayBeside(const Bar& bar, const Boxes& heroes, const Boxes& ceilings) {
    const float aside = (bar.Owner->Body.Size().x + bar.Box.Size().x) / 2;
    const float outward = std::copysign(aside, bar.Box.Center().x);
    for (const float x : {outward, -outward}) {
        const Ui::Box place = bar.Box.Moved({x, 0});
        const glm::vec2 way(x, std::min(RoomAbove(place, ceilings), 0.0f));
        if (!IsOver(bar.Box.Moved(way), heroes)) return way;
    }
    return std::nullopt;
}

/// From its place above him: below what hangs from the top of the screen, beside his head if need be, unless
/// that hides its hero to below his middle: then it is hidden with him, or it would hang from his feet.
std::optional<glm::vec2> FindPlaceAbove(Bar& bar, const Boxes& heroes, const std::array<Boxes, 2>& others,
                                        const Boxes& ceilings) {
    constexpr float most = 30;                                // further up it would be another's
    constexpr float room = 44;                                // of a name or a number
    const float below = bar.Owner->Body.IsEmpty() ? most : 6; // further down it would hide his face
    const float above = RoomAbove(AloneOf(bar), ceilings),
                toMiddle = std::max(bar.Owner->Body.Size().y / 2, most);
    if (bar.Owner->State) bar.Owner->State->SetLow(above < room);

    if (above <= -toMiddle) return std::nullopt;
    if (above < -below) return FindWayBeside(bar, heroes, ceilings);
    const float down = std::min(above, 0.0f);
    const bool hasRoom =
        MakeWay(*bar.Owner, bar.Box.Moved({0, down}), heroes, {below, std::clamp(above, 0.0f, most)}, others);
    bar.Owner->Shift.y = std::min(bar.Owner->Shift.y, above); // also while he jumps
    return hasRoom ? std::optional(glm::vec2(0, down + bar.Owner->Rise)) : std::nullopt;
}

/// The nearest free place beside its own or above that, rather over nobody. It changes only for a clearly
/// better one.
std::optional<glm::vec2> FindPlaceAround(const Bar& bar, const Boxes& taken, const Boxes& bodies,
                                         glm::vec2 most) {
    constexpr float clearly = 30, step = 8, overSomebody = 60;
    std::optional<glm::vec2> nearest;
    float least = std::numeric_limits<float>::max();
    for (float rise = 0; rise <= most.y; rise += step)
        for (const Leeway side : {Leeway{most.x, 0}, Leeway{0, most.x}}) {
            const auto along = FindWayOff(bar.Box.Moved({0, rise}), taken, side, Ui::X);
            if (!along) continue;
            const glm::vec2 way(*along, rise);
            // Higher up it would sooner be another's.
            const float cost = std::abs(way.x) + 2 * way.y +
                               std::min(glm::distance(way, bar.Owner->Shift), clearly) +
                               (IsOver(AloneOf(bar).Moved(way), bodies) ? overSomebody : 0);
            if (cost >= least) continue;
            least = cost;
            nearest = way;
        }
    return nearest;
}

/// The player must know of a foe who is close. Where his bar has no room above him, it is around there:
/// beside the player's hero if he lies behind him, or stacked on those of others. That of a foe between him
/// and the eye, or out of the picture, is at the picture's foot, on his side of the player's bar.
glm::vec2 FindPlaceOfFoe(const Bar& bar, const Bar& own, const Boxes& heroes, const Boxes& bodies,
                         const Boxes& covers) {
    const CanvasElement& foe = *bar.Owner;
    Boxes taken = heroes;
    Append(taken, covers);
    constexpr glm::vec2 most(100); // further away it would be another's
    if (!foe.IsOut)
        if (const auto way = FindPlaceAround(bar, taken, bodies,
                                             foe.IsAtFoot ? glm::vec2(foe.Body.Size().x / 2, 0) : most))
            return *way;
    taken.push_back(foe.Body);

    constexpr float clearly = 20;
    const float gap = foe.IsOut ? 20 : 10; // below it is what points to him
    const glm::vec2 half = foe.Target->ElementRect().Parent()->Size() / 2.0f;
    const float beside = (own.Box.Size().x + bar.Box.Size().x) / 2 + 1, x = bar.Box.Center().x,
                from = x - own.Box.Center().x, side = std::abs(from) < clearly ? from + foe.Shift.x : from,
                edge = half.x - gap - bar.Box.Size().x / 2,
                to = std::clamp(own.Box.Center().x + std::copysign(std::max(std::abs(from), beside), side),
                                -edge, edge);
    const glm::vec2 way(to - x, gap - half.y - bar.Box.Min.y);
    return way +
           Along(Ui::X, FindWayOff(bar.Box.Moved(way), taken, {edge + to, edge - to}, Ui::X).value_or(0));
}

/// A foe between the eye and the player's hero has no room for his bar above himself.
bool TellWhetherAtFoot(const Bar& bar, const Bar& own) {
    constexpr float clearly = 20;
    const Ui::Box &body = bar.Owner->Body, &hero = own.Owner->Body;
    bool& isAtFoot = bar.Owner->IsAtFoot;
    const float margin = isAtFoot ? 2 * clearly : clearly;
    return isAtFoot =
               bar.Owner->IsOut || (!body.IsEmpty() && body.Min.y < hero.Min.y - 2 * clearly + margin &&
                                    IsOver(bar.Box.Grown(margin), {own.Box, hero}));
}

/// What a key would cut steps back.
void PlaceBar(Bar& bar, const Bar& own, const Boxes& heroes, const std::array<Boxes, 2>& others,
              const Boxes& ceilings, const Boxes& keys) {
    CanvasElement& element = *bar.Owner;
    const bool isCloseFoe = own.Owner->Target->IsOwn() && element.Target->IsCloseFoe();
    std::optional<glm::vec2> way;
    if (!isCloseFoe || !TellWhetherAtFoot(bar, own)) way = FindPlaceAbove(bar, heroes, others, ceilings);
    if (way && IsOver(AloneOf(bar).Moved(*way), keys)) way.reset();
    if (isCloseFoe) {
        constexpr float patience = 0.5f; // seconds: it doesn't go to and fro
        element.ElsewhereFor = way ? element.ElsewhereFor - FrameTime() : patience;
        Boxes covers = keys;
        Append(covers, ceilings);
        if (element.ElsewhereFor > 0) way = FindPlaceOfFoe(bar, own, heroes, others[0], covers);
    }
    TellWhetherItHasRoom(element, way.has_value());
    const glm::vec2 shift = way.value_or(glm::vec2(0, element.Rise));
    bar.Box = bar.Box.Moved(shift);
    Follow(element.Shift, shift);
    MoveBy(element, element.Shift);
}

Ui::Box FaceOf(const Ui::Box& body) {
    constexpr float share = 0.35f;
    return {{body.Min.x, glm::mix(body.Max.y, body.Min.y, share)}, body.Max};
}

/// Of those that matter less: first all of them, then their faces, both with the places of their bars, which
/// would have to hide.
std::array<Boxes, 2> BodiesAfter(const Bars& bars, const Bar& bar) {
    std::array<Boxes, 2> bodies;
    for (const Bar* other = &bar + 1; other < bars.data() + bars.size(); other++) {
        const Ui::Box& body = other->Owner->Body;
        if (body.IsEmpty()) continue; // a thing
        Append(bodies[0], {body, other->Box});
        Append(bodies[1], {FaceOf(body), other->Box});
    }
    return bodies;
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

/// Those who are too far away to have one.
Boxes BodiesWithoutBars(const CanvasElements& elements) {
    Boxes bodies;
    for (const auto& element : elements)
        if (element->Target && !element->Target->KeepsApart() && element->Target->IsInPicture())
            bodies.push_back(element->Body);
    return bodies;
}

} // namespace

void KeepBarsApart(const CanvasElements& elements, const Boxes& ceilings, const Boxes& keys) {
    Bars bars = FindBars(elements);
    TellWhoIsCrowded(bars);
    SortByWeight(bars);
    Boxes heroes;  // and their bars
    Boxes covered; // bodies that bars of others may lie over, but not those of things
    for (Bar& bar : bars) {
        const ICanvasTargetObject& target = *bar.Owner->Target;
        if (target.BodyHeight() == 0) Append(heroes, std::exchange(covered, {}));
        bar.Box = RoomOf(bar);
        if (!target.IsOwn()) PlaceBar(bar, bars.front(), heroes, BodiesAfter(bars, bar), ceilings, keys);
        const bool isWhole = target.IsOwn() || target.IsAimedAt();
        if (!target.IsBare()) heroes.push_back(bar.Box);
        heroes.push_back(isWhole ? bar.Owner->Body : FaceOf(bar.Owner->Body));
        covered.push_back(bar.Owner->Body);
        target.ElementRect().Object().SetAsFirstSibling(); // behind those that matter more
    }
    TellWhoIsOverAnother(bars);
    Append(heroes, covered);
    Append(heroes, BodiesWithoutBars(elements));
    // Nobody takes a mark for a bar, and it must be seen also when its place is right behind him.
    if (!bars.empty() && bars.front().Owner->Target->IsOwn())
        heroes.front() = heroes.front().Grown(-AroundOwn);
    Boxes covers = ceilings;
    Append(covers, keys);
    for (const auto& element : elements)
        if (element->Target && element->IsMarker && element->Target->IsOfPlace())
            PlaceMark(*element, heroes, covers);
}

} // namespace Quarvel
