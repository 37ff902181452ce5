// Plays one of its named clips at a time, on game time:
//
//     "ClipPlayer": {"Show": {". Scale": "0: 0, 0.3: 1 OutBack"},
//                    "Idle": {"Loops": true, ". Yaw": "0: 0, 4: 360"}}
#pragma once

#include <deque>

#include "engine/core/event.h"
#include "engine/motion/clip.h"
#include "engine/scenes/checked.h"
#include "engine/tasks/signal.h"

namespace Engine {

class ClipPlayer : public SceneComponent, public IChecked {
public:
    bool PlaysOnEnable = false; ///< the first clip
    OrderedMap<std::string, CurveClip> Clips;
    FIELDS(ClipPlayer, PlaysOnEnable, FIELD_AS(Clips, "*"));

    /// From its beginning, which is shown at once; what was queued is dropped. No name means the first clip.
    void Play(const std::string& name = {});
    /// When the clips before it have ended.
    void PlayQueued(const std::string& name);
    /// All stays as it is. Switching the player off stops it too.
    void Stop();
    ACTIONS(ClipPlayer, Play, PlayQueued, Stop);

    bool IsPlaying() const { return _head.Clip != nullptr; }
    bool IsPlaying(std::string_view name) const { return IsPlaying() && _name == name; }
    /// When it is no longer playing.
    Signal<> Ended() const;

    void Check(Reporter report) override;

private:
    void OnEnable() override;
    void OnDisable() override;
    void Begin(const std::string& name);
    void Advance();

    std::map<std::string, std::shared_ptr<Playback>> _bound;
    std::string _name;
    Playhead _head;
    std::deque<std::string> _queue;
    Signal<> _ended;
    Subscription _eachFrame;
};

} // namespace Engine
