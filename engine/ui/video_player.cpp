/*
 * Picks the picture from the time played rather than by stepping, so a slow frame skips pictures
 * and the clip keeps its pace.
 */
#include "engine/ui/video_player.h"

#include "engine/time/frame_loop.h"

namespace Engine::Ui {

REGISTER_CONTENT(VideoClip);
REGISTER_CONTENT(VideoPlayer);

void VideoPlayer::SetClip(VideoClip* clip) {
    _clip = clip;
    _time = 0;
    ShowFrame();
}

void VideoPlayer::OnUpdate() {
    _time += MainLoop().Clock.RealDeltaTime;
    ShowFrame();
}

void VideoPlayer::ShowFrame() {
    auto* image = Object().Find<Image>();
    if (!image) return;
    std::size_t count = _clip ? _clip->Frames.size() : 0;
    image->SetEnabled(count > 0);
    if (count == 0) return;
    auto frame = static_cast<std::size_t>(_time * std::max(_clip->FramesPerSecond, 0.0f));
    // At 12 a second, 3 seconds give 36: of 30 frames, looping shows number 6, otherwise the last,
    // 29.
    image->Sprite = _clip->Frames[_loops ? frame % count : std::min(frame, count - 1)];
}

} // namespace Engine::Ui
