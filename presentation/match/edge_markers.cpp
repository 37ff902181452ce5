#include "presentation/match/moved_elements.h"

namespace Quarvel {

using namespace Engine;

namespace {

struct Marker {
    CanvasElement* Owner; ///< null for what it makes way for
    Ui::Box Box;
    int Axis = Ui::Y; ///< of its edge
    float Shift = 0;

    void Move(float way) {
        Box = Box.Moved(Along(Axis, way));
        Shift += way;
    }
};
using Markers = std::vector<Marker>;

/// Those of others that are seen, and the bars of close foes, which may be at an edge themselves. `origin` is
/// that of the markers' canvas.
Markers FindHeroes(const CanvasElements& elements, glm::vec2 origin) {
    Markers heroes;
    for (const auto& element : elements) {
        if (!element->Target || !element->Target->IsInPicture() || element->Target->IsOwn()) continue;
        heroes.push_back({nullptr, element->Body.Moved(-origin)});
        if (element->Target->IsCloseFoe()) heroes.push_back({nullptr, BoxOf(*element).Moved(-origin)});
    }
    return heroes;
}

/// Moves one on, up or down, until it meets none of those before it.
void MoveOff(Markers& markers, std::size_t moved, bool isUp) {
    Marker& marker = markers[moved];
    const int axis = marker.Axis;
    for (std::size_t before = 0; before < moved; before++) {
        const Ui::Box &box = marker.Box, &other = markers[before].Box;
        const float way = isUp ? other.Max[axis] - box.Min[axis] : other.Min[axis] - box.Max[axis];
        if ((isUp ? way <= 0 : way >= 0) || box.Within(other).IsEmpty()) continue;
        marker.Move(way);
        before = -1; // there it may meet another
    }
}

/// Whether something covers the way between two places that are both free.
bool IsAcross(const Boxes& covers, glm::vec2 from, glm::vec2 to) {
    const Ui::Box way = Ui::Box::Around((from + to) / 2.0f, glm::abs(to - from)).Grown(1);
    return std::ranges::any_of(
        covers, [&](const Ui::Box& cover) { return !cover.Contains(from) && !cover.Within(way).IsEmpty(); });
}

/// Glides on: straight, or around the corner of what covers that way. False if neither is free.
bool Glide(glm::vec2& place, glm::vec2 goal, const Boxes& covers) {
    const std::array corners{goal, glm::vec2(place.x, goal.y), glm::vec2(goal.x, place.y)};
    const auto corner = std::ranges::find_if(corners, [&](glm::vec2 via) {
        return !IsAcross(covers, place, via) && !IsAcross(covers, via, goal);
    });
    if (corner == corners.end()) return false;
    const float toCorner = glm::distance(place, *corner), whole = toCorner + glm::distance(*corner, goal);
    constexpr float fastest = 3000; // a second: the eye follows it
    const float step = std::min(whole - Math::Approach(whole, 0.0f, 18, FrameTime()), fastest * FrameTime());
    place = step < toCorner    ? glm::mix(place, *corner, step / toCorner)
            : whole > toCorner ? glm::mix(*corner, goal, (step - toCorner) / (whole - toCorner))
                               : goal;
    return true;
}

/// It moves with whom it makes way for, and glides only where it would jump. Past what would cover it on the
/// way it does jump, and comes in anew.
void Place(CanvasElement& marker, glm::vec2 shift, const Boxes& covers) {
    const glm::vec2 way = marker.Detour + shift, step = way - std::exchange(marker.Shift, way);
    const glm::vec2 goal = marker.Target->ElementRect().AnchoredPosition() + shift;
    const glm::vec2 before = marker.Before.value_or(goal);
    if (!marker.Before) marker.Behind = glm::vec2(0);
    // A detour may also hold it in its place, while that of its owner moves on.
    auto isJump = [](glm::vec2 move) { return glm::length(move) > 12; };
    if (marker.Before && isJump(step) && isJump(goal + marker.Behind - before)) marker.Behind = before - goal;
    glm::vec2 place = goal + marker.Behind;
    if (!Glide(place, goal, covers)) {
        place = goal;
        if (marker.State) marker.State->SetVisible(false);
    }
    marker.Behind = place - goal;
    MoveBy(marker, shift + marker.Behind);
    marker.Before = place;
}

} // namespace

void SpreadMarkers(const CanvasElements& elements, const Boxes& covers, glm::vec2 canvasSize) {
    Markers markers;
    glm::vec2 origin(0);
    for (const auto& element : elements) {
        if (!element->Target || !element->IsMarker) {
            element->Before.reset();
            continue;
        }
        origin = element->Origin;
        const Ui::Box box = BoxOf(*element);
        const glm::vec2 room = (canvasSize - box.Size()) / 2.0f - glm::abs(box.Center());
        markers.push_back({element.get(), box.Grown(-2), room.x < room.y ? Ui::Y : Ui::X});
    }
    // Those nearer to a corner stay, so that nobody is pushed off the screen.
    constexpr float clearly = 12;
    Sort(markers, clearly, [&](const Marker& marker) {
        return canvasSize[marker.Axis] / 2 - std::abs(marker.Box.Center()[marker.Axis]);
    });
    // The mark of a place that is in view stays there, and the others make way.
    auto isInPlace = [](const Marker& marker) {
        return marker.Owner->Target->IsOfPlace() && !marker.Owner->IsAtEdge;
    };
    std::ranges::stable_partition(markers, isInPlace);
    const Markers heroes = FindHeroes(elements, origin);
    markers.insert(markers.begin(), heroes.begin(), heroes.end());
    for (const Ui::Box& cover : covers)
        markers.insert(markers.begin(), Marker{nullptr, cover});
    for (std::size_t i = covers.size() + heroes.size(); i < markers.size(); i++) {
        Marker& marker = markers[i];
        const auto first = markers.begin() + covers.size(); // what covers them has led them off already
        const auto met = std::find_if(first, markers.begin() + i, [&](const Marker& outer) {
            return !marker.Box.Within(outer.Box).IsEmpty();
        });
        if (!isInPlace(marker) && met != markers.begin() + i) {
            const Marker before = marker;
            const bool isUp = met->Box.Center()[marker.Axis] < 0;
            MoveOff(markers, i, isUp);
            const float most = (canvasSize - marker.Box.Size())[marker.Axis] / 2;
            if (std::abs(marker.Box.Center()[marker.Axis]) > most) { // there is no room that way
                marker = before;
                MoveOff(markers, i, !isUp);
            }
        }
        Place(*marker.Owner, Along(marker.Axis, marker.Shift), covers);
    }
}

} // namespace Quarvel
