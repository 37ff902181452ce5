// What the heroes' animation costs a step: parameters in, layers and transitions, a pose for every bone out.
#include "benchmarks/measure.h"
#include "foundation/characters/animation_controller.h"

using namespace Quarvel;

namespace {

/// Ten heroes who run about, turn, aim and shoot, each at his own time.
class Crowd {
public:
    explicit Crowd(BaseAnimationController& asset) {
        for (int i = 0; i < 10; i++)
            _heroes.push_back(asset.Create());
    }

    // Moves the whole crowd on by one step of 0.02 s. The sum of heights makes the result of each
    // update count for something, so that the work can't be left out.
    float Step() {
        _step++;
        float sum = 0;
        for (std::size_t i = 0; i < _heroes.size(); i++) {
            IAnimationRuntimeController& hero = *_heroes[i];
            // Heroes are one radian apart: at step 1 hero 0 is at 0.05 and hero 3 at 3.05. The
            // different factors below keep the parameters from repeating in time with each other.
            float phase = static_cast<float>(_step) * 0.05f + static_cast<float>(i);
            // In the air for 21 of 200 steps, which is 0.42 s in every 4 s. Hero 0 lands at step
            // 21, hero 1 ten steps earlier.
            hero.SetBool(EAnimationParameter::IsGrounded, (_step + i * 10) % 200 > 20);
            hero.SetFloat(EAnimationParameter::ForwardSpeed, std::cos(phase));
            hero.SetFloat(EAnimationParameter::StrafeSpeed, std::sin(phase * 1.3f));
            hero.SetFloat(EAnimationParameter::AimWeight, std::abs(std::sin(phase * 0.3f)));
            hero.SetFloat(EAnimationParameter::AimVertical, std::sin(phase * 0.7f));
            // One shot in 25 steps, or 0.5 s: hero 1 fires at step 24, hero 0 at step 25.
            if ((_step + i) % 25 == 0) hero.SetTrigger(EAnimationParameter::Fire);
            hero.Update(0.02f);
            sum += hero.LastSimulationResult().back().LocalPosition.y;
        }
        return sum;
    }

private:
    std::vector<std::unique_ptr<IAnimationRuntimeController>> _heroes;
    std::size_t _step = 0;
};

} // namespace

int main() {
    auto* asset = Engine::Assets::Load<BaseAnimationController>("Animation/Kestrel/Hero");
    if (!asset) return 1;
    Crowd crowd(*asset);
    float sum = 0;
    double time = Measure(20, 500, [&] {
        for (int i = 0; i < 500; i++)
            sum += crowd.Step();
    });
    // A NaN survives every later addition, so one look at the end covers all steps.
    if (std::isnan(sum)) return 1;
    Report("ten-characters", time / 1e6, "ms");
}
