// Moving pictures within the interface: a clip is a row of sprites, which a player shows in an image.
#pragma once

#include "engine/ui/image.h"

namespace Engine::Ui {

class VideoClip : public Asset {
public:
    std::vector<Ref<Sprite>> Frames;
    float FramesPerSecond = 12;
    FIELDS(VideoClip, Frames, FramesPerSecond);
};

/// Plays in the image of its own object, on real time, from the start each time it is switched on.
class VideoPlayer final : public SceneComponent {
public:
    /// Without a clip the image is switched off.
    void SetClip(VideoClip* clip);
    VideoClip* Clip() const { return _clip.Get(); }

private:
    void OnEnable() override { SetClip(Clip()); }
    void OnUpdate() override;
    void ShowFrame();

    Ref<VideoClip> _clip;
    bool _loops = true;
    double _time = 0;
    FIELDS(VideoPlayer, FIELD_AS(_clip, "Clip"), FIELD_AS(_loops, "Loops"));
};

} // namespace Engine::Ui
