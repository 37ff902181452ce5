// Lets the engine's animator play a sampled clip on the bones of a model.
#include <numeric>

#include "foundation/characters/character.h"
#include "simulation/animation/sampling.h"

namespace Quarvel::Gameplay::Core::Logic {
namespace {

// Samples the clip into its own pose buffer at each Show and hands that pose to the body with the
// given weight. It holds the clip and the body by reference, so both must outlive it.
class BonesPlayback final : public Engine::Playback {
public:
    BonesPlayback(const QuarvelAnimationClip& clip, const CharacterRuntimeInfo& body)
        : _clip(clip), _body(body), _pose(clip.Frames.empty() ? 0 : clip.Frames[0].BonesData.size()),
          _all(_pose.size()) {
        Length = clip.Length;
        Loops = clip.IsLooping;
        // Holds the indices 0 to n-1, so that a sample covers all bones of the first frame. A clip
        // without frames leaves both vectors empty.
        std::iota(_all.begin(), _all.end(), 0);
    }

    void Show(float time, float weight) override {
        QuarvelAnimationUtils::Simulate(_clip, _clip.Frames, time, {nullptr, nullptr}, _pose, _all);
        _body.SetResult(_pose, weight);
    }

private:
    const QuarvelAnimationClip& _clip;
    const CharacterRuntimeInfo& _body;
    // Must stay declared before _all, whose size is taken from it.
    std::vector<QuarvelAnimationBoneData> _pose;
    std::vector<int> _all;
};

} // namespace

// Throws if the player's object tree has no character, or the character has no runtime info.
std::unique_ptr<Engine::Playback> QuarvelAnimationClip::Bind(Engine::SceneComponent& player) const {
    auto* character = player.Object().FindInTree<BaseCharacterInfo>(Engine::Inactive::Include);
    const CharacterRuntimeInfo* body = character ? character->RuntimeInfo() : nullptr;
    if (!body) throw std::runtime_error(Path + " needs a character's model");
    return std::make_unique<BonesPlayback>(*this, *body);
}

} // namespace Quarvel::Gameplay::Core::Logic
