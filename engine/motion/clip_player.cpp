/*
 * Plays one named clip at a time. Play and PlayQueued lead to Begin, which binds a clip on first
 * use, keeps the binding in _bound and subscribes Advance to the motion phase. Advance moves the
 * playhead and, once a clip that doesn't loop has ended, begins the next queued name or stops.
 */
#include "engine/motion/clip_player.h"

#include "engine/core/log.h"
#include "engine/time/frame_loop.h"

namespace Engine {

REGISTER_CONTENT(ClipPlayer);

void ClipPlayer::Play(const std::string& name) {
    _queue.clear();
    Begin(name.empty() && !Clips.empty() ? Clips.begin()->first : name);
}

void ClipPlayer::PlayQueued(const std::string& name) {
    IsPlaying() ? _queue.push_back(name) : Play(name);
}

void ClipPlayer::Begin(const std::string& name) {
    std::shared_ptr<Playback>& clip = _bound[name];
    if (!Clips.contains(name))
        Log::Error("{} has no clip \"{}\"", Object().Path(), name);
    else if (!clip)
        Log::Guard([&] { clip = Clips.at(name).Bind(*this); });
    if (!clip) return Stop();

    _name = name;
    _head = {clip, clip->Start};
    if (!_eachFrame) _eachFrame = MainLoop().On(Phase::Motion, [this] { Advance(); });
    _head.Show();
}

void ClipPlayer::Stop() {
    _head = {};
    _queue.clear();
    _eachFrame = {};
    // A fresh signal is in place before the old one completes, so whoever wakes here can play
    // again and wait anew.
    std::exchange(_ended, {}).Complete();
}

Signal<> ClipPlayer::Ended() const {
    return IsPlaying() ? _ended : Signal<>::Completed();
}

void ClipPlayer::Advance() {
    if (!IsRunning()) return;
    _head.Advance(MainLoop().Clock.DeltaTime);
    if (!IsPlaying() || _head.Clip->Loops || !_head.HasEnded()) return;
    if (_queue.empty()) return Stop();
    // Taken out first, since Begin may stop the player and clear the queue.
    std::string next = std::move(_queue.front());
    _queue.pop_front();
    Begin(next);
}

void ClipPlayer::OnEnable() {
    if (PlaysOnEnable && !IsPlaying()) Play();
}

void ClipPlayer::OnDisable() {
    Stop();
}

void ClipPlayer::Check(Reporter) {
    for (const auto& [name, clip] : Clips)
        clip.Bind(*this);
}

} // namespace Engine
