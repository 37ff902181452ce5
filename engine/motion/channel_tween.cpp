/*
 * Reads a tween out of its words and gives the functions that play it. The constructor parses,
 * Check tests the result against an object, and Start picks one of three ways: typed text, a turn
 * around axes, or a mix of two ends. Each way has a begin, which settles the start and returns the
 * length of the way, and an apply, which sets the value for a share; begin has to come first, as
 * it fills the memory that they share. Check belongs before Start, since the turn uses _to without
 * asking whether it is there.
 */
#include "engine/motion/channel_tween.h"

#include "engine/core/log.h"
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/ui/label.h"

namespace Engine {
namespace {

constexpr std::string_view TextChannel = "Text";

/// Through the values at even steps, level at each.
Curve ReadCurve(Words& words) {
    Curve curve{{{0, words.Number()}}};
    while (auto value = words.TryNumber())
        curve.Keys.push_back({float(curve.Keys.size()), *value});
    return curve;
}

} // namespace

bool ChannelTween::Begins(const Words& words) {
    return words.Peek() == "from" || words.Peek() == "to" || words.Peek() == "by";
}

ChannelTween::ChannelTween(std::string channel, Words& words, SceneObject& here)
    : _channel(std::move(channel)) {
    if (!Begins(words)) throw std::runtime_error("a tween begins with from, to or by");
    ReadEnds(words, here);
    while (!words.AtEnd())
        ReadOption(words);
}

void ChannelTween::ReadEnds(Words& words, SceneObject& here) {
    if (_channel == TextChannel) {
        if (words.Accept("from")) _fromText = words.Next();
        if (words.Accept("to")) _toText = words.Next();
        return;
    }
    if (words.Accept("from")) {
        _isFromRelative = words.Accept("by");
        _from = Amount::Read(words);
    }
    _isToRelative = words.Accept("by");
    // With neither word, _to stays empty, and the tween ends at the value that the object has when
    // Start is called.
    if (!_isToRelative && !words.Accept("to")) return;
    if (!_isToRelative && words.AtPath())
        _goal = words.Object(here);
    else
        _to = Amount::Read(words);
}

void ChannelTween::ReadOption(Words& words) {
    // clang-format off
    if (auto ease = words.TryName<Ease>())  _timing.Ease = *ease;
    else if (words.Accept("curve"))         _timing.Ease = Ease::Custom, _timing.EaseCurve = ReadCurve(words);
    else if (words.Accept("in"))            _timing.Seconds = words.Number();
    else if (words.Accept("at"))            _timing.Seconds = words.Number(), _timing.IsSpeedBased = true;
    else if (words.Accept("after"))         _timing.Delay = words.Number();
    else if (words.Accept("apart"))         _apart = words.Number();
    else if (words.Accept("loops"))         _timing.Loops = Math::ToInt(words.Number());
    else if (words.Accept("endless"))       _timing.Loops = Timing::Endless;
    else if (words.Accept("yoyo"))          _timing.Loop = LoopType::Yoyo;
    else if (words.Accept("incremental"))   _timing.Loop = LoopType::Incremental;
    else if (words.Accept("unscaled"))      _timing.IsUnscaled = true;
    else if (words.Accept("snap"))          _snaps = true;
    else if (words.Accept("beyond"))        _turn = Turn::Beyond;
    else if (words.Accept("around-world"))  _turn = Turn::AroundWorld;
    else if (words.Accept("around-self"))   _turn = Turn::AroundSelf;
    else if (words.Accept("plain"))         _typing.IsRich = false;
    else if (words.Accept("scramble")) {
        _typing.Scramble = words.TryName<Scramble>().value_or(Scramble::Custom);
        if (_typing.Scramble == Scramble::Custom) _typing.ScrambleLetters = words.Next();
    } else words.ExpectEnd();
    // clang-format on
}

void ChannelTween::Check(SceneObject& object) const {
    if (_channel == TextChannel) {
        ComponentNamed(object, "Label");
        return;
    }
    Channel channel = Channel::Of(object, _channel);
    for (const auto& amount : {_from, _to}) {
        if (amount) channel.Check(*amount);
    }
    if (_goal && !_channel.ends_with("Position"))
        throw std::runtime_error("only a position can go to an object");
    // This leans on the order in Turn, where the two that go around axes stand last.
    if (_turn >= Turn::AroundWorld && (!_channel.ends_with("Rotation") || !_to))
        throw std::runtime_error("only a rotation by some angles can go around axes");
}

Tween ChannelTween::Start(SceneObject& object, int placeInRow) const {
    Timing timing = _timing;
    // With _apart 0.1 and a delay of 0.5, the third object, at place 2, waits 0.7 seconds.
    timing.Delay += _apart * placeInRow;
    Tween::Way way = _channel == TextChannel      ? Typed(object)
                     : _turn >= Turn::AroundWorld ? AroundAxis(object)
                                                  : Along(Channel::Of(object, _channel), object);
    return {std::move(way), std::move(timing)};
}

Tween::Way ChannelTween::Along(const Channel& channel, SceneObject& object) const {
    struct Ends {
        glm::vec4 Start, End;
    };
    auto ends = std::make_shared<Ends>();
    // On (1, 2, 3), "by 5" gives (6, 7, 8), "by 5 0" gives (6, 2, 3) and "to 5 6" gives (5, 6, 3).
    auto resolve = [](const Amount& amount, bool isRelative, const glm::vec4& current) {
        return isRelative ? current + amount.Over(glm::vec4(0)) : amount.Over(current);
    };
    // What has a start is there at once, also while it waits for its turn.
    ends->End = channel.Get();
    // The present value is taken before the start is written over it: "Scale from 0" at scale 1
    // runs from 0 back to 1.
    if (_from) channel.Set(ends->Start = resolve(*_from, _isFromRelative, ends->End));

    // *this is copied, as the ChannelTween may be gone by then, like the local one in Animate.
    // Without a from, the start is read only here, so changes made since Start count.
    auto begin = [=, *this, &object] {
        if (!_from) ends->Start = channel.Get();
        if (_to) ends->End = resolve(*_to, _isToRelative, ends->Start);
        if (_goal) ends->End = PlaceOfGoal(object, ends->Start);
        // From 170 to -170 the difference is 20, so the end becomes 190 rather than a turn back by
        // 340. With from, by or beyond the numbers stay as written, so "by 360" is a full turn.
        bool takesShortestWay = channel.IsAngle && _turn == Turn::Shortest && !_from && !_isToRelative;
        float squares = 0;
        for (int i = 0; i < channel.Width; i++) {
            if (takesShortestWay)
                ends->End[i] = ends->Start[i] + Math::DeltaAngle(ends->Start[i], ends->End[i]);
            squares += std::pow(ends->End[i] - ends->Start[i], 2.f);
        }
        return std::sqrt(squares);
    };
    auto apply = [ends, set = channel.Set, snaps = _snaps](float share) {
        // mix isn't clamped, so a share above 1 goes past the end.
        glm::vec4 value = glm::mix(ends->Start, ends->End, share);
        set(snaps ? glm::round(value) : value);
    };
    return {apply, begin, channel.Target};
}

glm::vec4 ChannelTween::PlaceOfGoal(SceneObject& object, const glm::vec4& current) const {
    if (!*_goal) {
        Log::Warning("This tween's TO target is NULL, a Vector3 of (0,0,0) will be used instead");
        return glm::vec4(0);
    }
    const SceneObject& goal = **_goal;
    if (object.Find<Ui::Rect>() && !goal.Find<Ui::Rect>()) {
        Log::Warning(
            "This tween's TO target should be a RectTransform, a Vector3 of (0,0,0) will be used instead");
        return glm::vec4(0);
    }
    // With 0 as its fourth number, the parent's inverse turns and scales the way but doesn't shift
    // it: 4 units in the world are 2 under a parent scaled by 2.
    glm::vec4 way(goal.Position() - object.Position(), 0);
    if (_channel != "WorldPosition" && object.Parent())
        way = glm::inverse(object.Parent()->WorldMatrix()) * way;
    return current + way;
}

Tween::Way ChannelTween::AroundAxis(SceneObject& object) const {
    auto start = std::make_shared<glm::quat>();
    glm::vec3 angles = _to->Over(glm::vec4(0));
    auto apply = [=, &object, isOwn = _turn == Turn::AroundSelf](float share) {
        // Scaling the angles before the conversion keeps turns above 180 degrees whole: a quarter
        // of 720 is 180. Multiplying on the right turns about the object's own axes, on the left
        // about the world's.
        glm::quat turn = Math::FromEuler(angles * share);
        if (isOwn)
            object.LocalRotation = *start * turn;
        else
            object.SetRotation(turn * *start);
    };
    auto begin = [=, &object, isOwn = _turn == Turn::AroundSelf] {
        *start = isOwn ? object.LocalRotation : object.Rotation();
        return glm::length(angles);
    };
    return {apply, begin, &object};
}

Tween::Way ChannelTween::Typed(SceneObject& object) const {
    auto* label = static_cast<Ui::Label*>(&ComponentNamed(object, "Label"));
    auto start = std::make_shared<std::string>();
    // The fallback has to be read before SetText puts the start in its place.
    std::string end = _toText.value_or(label->Text());
    if (_fromText) label->SetText(*_fromText);
    auto begin = [=] {
        *start = label->Text();
        return float(end.size());
    };
    return {[=, typing = _typing](float share) { label->SetText(TypedText(*start, end, share, typing)); },
            begin, label};
}

Tween Animate(SceneObject& object, std::string_view line) {
    Words words(line);
    std::string channel = words.Next();
    ChannelTween tween(channel, words, object);
    // Check comes first, since Start may already write the from value.
    tween.Check(object);
    return tween.Start(object);
}

} // namespace Engine
