// A tween of a scene object's value, said in one line, by content or by code:
//
//     _pop = Animate(card, "Scale from 0.85 to 1 in 0.22 OutBack");
//
// README.md has all the words.
#pragma once

#include "engine/motion/channel.h"
#include "engine/motion/tween.h"
#include "engine/motion/typed_text.h"

namespace Engine {

class ChannelTween {
public:
    /// Whether these words, which follow a channel's name, are those of a tween.
    static bool Begins(const Words& words);
    /// Reads all the words. Paths among them start from `here`.
    ChannelTween(std::string channel, Words& words, SceneObject& here);

    /// Throws when the object has no such channel, or the values don't fit it.
    void Check(SceneObject& object) const;
    /// Of several objects, each starts later than the one before it.
    Tween Start(SceneObject& object, int placeInRow = 0) const;

private:
    enum class Turn { Shortest, Beyond, AroundWorld, AroundSelf };

    void ReadEnds(Words& words, SceneObject& here);
    void ReadOption(Words& words);
    Tween::Way Along(const Channel& channel, SceneObject& object) const;
    Tween::Way AroundAxis(SceneObject& object) const;
    Tween::Way Typed(SceneObject& object) const;
    glm::vec4 PlaceOfGoal(SceneObject& object, const glm::vec4& current) const;

    std::string _channel;
    std::optional<Amount> _from, _to;
    bool _isFromRelative = false, _isToRelative = false;
    std::optional<Ref<SceneObject>> _goal;
    std::optional<std::string> _fromText, _toText;
    Timing _timing;
    Typing _typing;
    Turn _turn = Turn::Shortest;
    float _apart = 0;
    bool _snaps = false;
};

Tween Animate(SceneObject& object, std::string_view line);

} // namespace Engine
