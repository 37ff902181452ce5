// The motions that an animation layer can play: sampled clips, and blend trees that mix other motions by one
// or two parameters.
#pragma once

#include "engine/motion/clip.h"
#include "foundation/characters/bone_data.h"
#include "simulation/animation/parameter_set.h"

namespace Quarvel::Gameplay::Core::Logic {

struct QuarvelAnimationAbstractClip : Engine::Asset {
    /// Of one cycle, in seconds.
    virtual float Duration() const = 0;
    /// References to parameters that the new set doesn't have fall back to none.
    virtual void SetParameterSet(QuarvelAnimationParameterSet*) {}
};

struct QuarvelAnimationFrameData {
    float Time = 0;
    std::vector<QuarvelAnimationBoneData> BonesData; // in the skeleton's order
    FIELDS(QuarvelAnimationFrameData, Time, BonesData);
};

struct QuarvelAnimationClip : QuarvelAnimationAbstractClip, Engine::IClip {
    int FPS = 30;
    std::vector<QuarvelAnimationFrameData> Frames; // one each 1/FPS seconds, covering the length
    float Length = 0;
    bool IsLooping = false;
    FIELDS(QuarvelAnimationClip, FPS, Length, IsLooping, Frames);

    /// Files hold rounded rotations, which would scale the bones a little.
    void OnLoaded() override;
    float Duration() const override { return Length; }
    /// For the animator of a character's model, in the lobby and on the winners' stand.
    std::unique_ptr<Engine::Playback> Bind(Engine::SceneComponent& player) const override;
};

struct IClipsContainer {
    virtual ~IClipsContainer() = default;
    /// In entry order; a missing motion is null.
    virtual std::vector<QuarvelAnimationAbstractClip*> AllClips() const = 0;
};

/// What both kinds of blend tree share.
struct QuarvelAnimationBlendTree : QuarvelAnimationAbstractClip, IClipsContainer {
    Engine::Ref<QuarvelAnimationParameterSet> ParameterSet;
    /// Limits how fast the tree follows its parameters.
    bool UseTransitionSmoothing = false;
    FIELDS(QuarvelAnimationBlendTree, ParameterSet, UseTransitionSmoothing);

    /// That of the longest motion, whatever the play speeds.
    float Duration() const override;
};

struct QuarvelAnimationBlendTree1D : QuarvelAnimationBlendTree {
    struct BlendlineEntry {
        Engine::Ref<QuarvelAnimationAbstractClip> Clip;
        float PlaySpeed = 1;
        float ParameterValue = 0;
        FIELDS(BlendlineEntry, Clip, PlaySpeed, ParameterValue);
    };

    int Parameter = QuarvelAnimationParameterSet::VALUE_NONE;
    float ParameterMaxChangeSpeed = 0; // a second
    std::vector<BlendlineEntry> BlendlineEntries;
    FIELDS_OF(QuarvelAnimationBlendTree1D, QuarvelAnimationBlendTree, Parameter, ParameterMaxChangeSpeed,
              BlendlineEntries);

    void SetParameterSet(QuarvelAnimationParameterSet* set) override;
    std::vector<QuarvelAnimationAbstractClip*> AllClips() const override;
};

/// Entries stand around the origin: their direction and their distance decide how much of each is shown.
struct QuarvelAnimationBlendTree2D : QuarvelAnimationBlendTree {
    struct BlendlineEntry {
        Engine::Ref<QuarvelAnimationAbstractClip> Clip;
        float PlaySpeed = 1;
        float Parameter1Value = 0;
        float Parameter2Value = 0;
        FIELDS(BlendlineEntry, Clip, PlaySpeed, Parameter1Value, Parameter2Value);
    };

    int Parameter1 = QuarvelAnimationParameterSet::VALUE_NONE;
    int Parameter2 = QuarvelAnimationParameterSet::VALUE_NONE;
    float Parameter1MaxChangeSpeed = 0; // a second
    float Parameter2MaxChangeSpeed = 0;
    std::vector<BlendlineEntry> BlendlineEntries;
    FIELDS_OF(QuarvelAnimationBlendTree2D, QuarvelAnimationBlendTree, Parameter1, Parameter2,
              Parameter1MaxChangeSpeed, Parameter2MaxChangeSpeed, BlendlineEntries);

    void SetParameterSet(QuarvelAnimationParameterSet* set) override;
    std::vector<QuarvelAnimationAbstractClip*> AllClips() const override;
};

} // namespace Quarvel::Gameplay::Core::Logic
