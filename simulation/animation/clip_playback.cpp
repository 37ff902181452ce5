// Lets the engine's animator play a sampled clip on the bones of a model.
#include <numeric>

#include "engine/math/rotation.h"
#include "simulation/animation/character_model.h"
#include "simulation/animation/sampling.h"

namespace Quarvel::Gameplay::Core::Logic {
namespace {

class BonesPlayback final : public Engine::Playback {
public:
    BonesPlayback(const QuarvelAnimationClip& clip, BoneTransforms bones)
        : _clip(clip), _bones(std::move(bones)),
          _pose(clip.Frames.empty() ? 0 : clip.Frames[0].BonesData.size()), _all(_pose.size()) {
        Length = clip.Length;
        Loops = clip.IsLooping;
        std::iota(_all.begin(), _all.end(), 0);
    }

    void Show(float time, float weight) override {
        QuarvelAnimationUtils::Simulate(_clip, _clip.Frames, time, {nullptr, nullptr}, _pose, _all);
        for (const QuarvelAnimationBoneData& wanted : _pose) {
            Engine::SceneObject* bone = _bones[wanted.Id].Get();
            if (!bone) continue;
            bone->LocalPosition = glm::mix(bone->LocalPosition, wanted.LocalPosition, weight);
            bone->LocalRotation = Engine::Math::Nlerp(bone->LocalRotation, wanted.LocalRotation, weight);
            bone->LocalScale = glm::mix(bone->LocalScale, glm::vec3(wanted.LocalScale), weight);
        }
    }

private:
    const QuarvelAnimationClip& _clip;
    BoneTransforms _bones;
    std::vector<QuarvelAnimationBoneData> _pose;
    std::vector<int> _all;
};

} // namespace

std::unique_ptr<Engine::Playback> QuarvelAnimationClip::Bind(Engine::SceneComponent& player) const {
    auto* model = player.Object().FindInTree<Character3DModelInfo>(Engine::Inactive::Include);
    if (!model) throw std::runtime_error(Path + " needs a character's model");
    BoneTransforms bones;
    for (const auto& [id, bone] : model->GenerateBoneToTransformMap(false))
        bones[id] = bone.Transform;
    return std::make_unique<BonesPlayback>(*this, std::move(bones));
}

} // namespace Quarvel::Gameplay::Core::Logic
