// What a hero weighs: who comes down gives in, springs back and raises dust or water, as do hard steps. Who
// is torn away gathers way first. Who joins the fight drops in. Others stay at arm's length.
#include "engine/math/numbers.h"
#include "engine/math/steering.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/characters/arms_length.h"
#include "presentation/match_views/characters/character_view.h"
#include "presentation/match_views/characters/footing.h"
#include "presentation/match_views/effects/renderer_effects.h"
#include "presentation/world/loose_ground.h"

namespace Quarvel {

using namespace Engine;

class WeightView final : public MatchView {
public:
    WeightView() : MatchView(Target::Character) {}

private:
    // Of who joins. From higher up he would fade, as if somebody else stood before him.
    static constexpr float DropTime = 0.2f, DropHeight = 0.7f;
    static constexpr float Settled = 0.8f; ///< seconds after a landing

    void Init() override {
        _model = Object().FindInTree<BaseCharacterInfo>(Inactive::Include);
        _rest = _model->Object().LocalPosition;
        _footing = Object().Find<Footing>();
        Disposables += Facade().Heroes.OnHeroRespawn(PlayerNetworkId, [this](int hero) {
            if (hero != EntityNetworkId() || IsCatchingUp()) return;
            _drop = 0;
        });
        Join(UpdateGroup::Animation, [this] { Update(); });
    }

    void OnEnable() override { _place.reset(); }
    void OnDisposing() override {
        _speed = _behind = _apart = _rush = glm::vec3(0);
        _drop = _landed = INFINITY;
        Stand(0, 0);
    }

    void Update() {
        const float seconds = FrameTime();
        if (!Object().IsActive() || seconds <= 0) return;
        if (Facade().IsBack()) _drop = _landed = INFINITY;
        const glm::vec3 place = Object().Position(), moved = place - _place.value_or(place);
        const bool getsUp = _body.Last<"CurrentBodyState">().CurrentState == EBodyState::StandingUp;
        const bool wasPut = !_place || Facade().IsBack() || glm::length(moved) > FarthestStep;
        _place = place;
        if (wasPut || getsUp) {
            _speed = _behind = _rush = glm::vec3(0);
            _pace.reset();
            _onFloor = 0;
        } else {
            const glm::vec3 level(moved.x, 0, moved.z);
            FeelPull(level, seconds);
            FeelFeet(level / seconds, seconds);
            FeelRush(level / seconds, seconds);
        }
        _apart = _room.Follow(Facade(), PlayerNetworkId, place, wasPut);
        if (wasPut)
            _fall = _flying = 0;
        else
            FeelGround(-moved.y / seconds); // also of who gets up: he may still be in the air
        Shape(seconds);
    }

    /// What pulls him gives him his whole speed in one step. He is shown to gain it, and then catches up.
    void FeelPull(const glm::vec3& moved, float seconds) {
        constexpr float gain = 150, catchingUp = 7, farthest = 0.9f, slight = 0.005f;
        const glm::vec3 speed = moved / seconds, change = speed - _speed;
        const bool isFaster = glm::length(speed) > glm::length(_speed); // a wall stops him at once
        _speed += isFaster ? change * std::min(gain * seconds / glm::length(change), 1.f) : change;
        _behind = std::exp(-catchingUp * seconds) * _behind + seconds * (_speed - speed);
        const float far = glm::length(_behind);
        _behind *= far < slight ? 0 : std::min(farthest / far, 1.f);
    }

    /// Who starts, stops or turns about kicks up what lies below his feet, and who runs some of it with each
    /// step.
    void FeelFeet(const glm::vec3& speed, float seconds) {
        constexpr float following = 5, hard = 3.5f, pause = 0.35f, stride = 1.5f;
        _pace = glm::mix(speed, _pace.value_or(speed), std::exp(-following * seconds));
        _kicked += seconds;
        _run += glm::length(speed) * seconds;
        const glm::vec3 change = speed - *_pace;
        if (glm::length(change) >= hard && _kicked >= pause) {
            _kicked = _run = 0;
            _pace = speed; // or the same start would raise it twice, and a stop right after it none
            const glm::vec3 back = -glm::normalize(change);
            Stir(0.5f * back, 0.4f * speed + 2.5f * back + 1.2f * Math::Up, 3, 0.5f);
        } else if (_run > stride) {
            _run = 0;
            _foot = -_foot;
            const glm::vec3 aside = _foot * glm::normalize(glm::cross(speed, Math::Up));
            Stir(0.3f * aside, 0.9f * aside + 0.9f * Math::Up - 0.15f * speed, 1, 0.12f);
        }
    }

    /// Who dashes grows longer that way, and raises dust as long as he does.
    void FeelRush(const glm::vec3& speed, float seconds) {
        constexpr float running = 8, rushing = 14, following = 18, slight = 0.01f, pause = 0.05f;
        const float fast = glm::length(speed), share = glm::smoothstep(running, rushing, fast);
        _rush = Math::Approach(_rush, share / std::max(fast, 1.f) * speed, following, seconds);
        if (share == 0 && glm::length(_rush) < slight) _rush = glm::vec3(0);
        _sinceDust += seconds;
        if (share < 0.5f || _sinceDust < pause) return;
        _sinceDust = 0;
        Stir(glm::vec3(0), 0.12f * speed + 1.2f * Math::Up, 1, 0.3f);
    }

    glm::vec3 Feet() const { return Object().Position() - 0.9f * Math::Up; }

    /// What lies below him, unless it would give him away. Water only splashes.
    LooseGround* GroundOrSplash(float power) const {
        const bool isHidden = _invisible.Last<"InvisibleEnabled">();
        return isHidden || Facade().Splash(Feet(), power) ? nullptr : Facade().Ground.Get();
    }

    void Stir(const glm::vec3& aside, const glm::vec3& speed, int count, float splash) {
        if (!_footing->IsOnFeet()) return;
        if (LooseGround* ground = GroundOrSplash(splash)) ground->Raise(Feet() + aside, speed, count);
    }

    void FeelGround(float fall) {
        constexpr float soft = 3, hard = 12; // metres a second
        if (_footing->TakeHit()) _fall = hard;
        _flying = _footing->IsOnFeet() ? 0 : std::abs(fall);
        if (!_footing->IsOnFeet()) {
            _fall = std::max(_fall, fall);
            return;
        }
        if (const float most = std::exchange(_fall, 0.f); most > soft) Land(std::min(most / hard, 1.f));
    }

    void Land(float power) {
        _power = power;
        _landed = 0;
        if (LooseGround* ground = GroundOrSplash(power)) ground->Burst(Feet(), power);
    }

    void Shape(float seconds) {
        constexpr float following = 20, slight = 0.005f;
        const float toFloor = _footing->ToFloor();
        _onFloor = Math::Approach(_onFloor, toFloor, following, seconds);
        if (toFloor == 0 && std::abs(_onFloor) < slight) _onFloor = 0;
        _long = Math::Approach(_long, std::min(0.022f * _flying, 0.22f), following, seconds);
        if (_flying == 0 && _long < slight) _long = 0;
        float height = _onFloor, stretch = _long, size = 1;
        if (_drop < DropTime) {
            const float share = _drop / DropTime;
            height = DropHeight * (1 - share * share);
            stretch = 0.25f * std::min(3 * (1 - share), 1.f);
            size = glm::mix(0.3f, 1.f, std::sqrt(share));
            if ((_drop += seconds) >= DropTime) Land(1);
        } else if (_landed < Settled) {
            _landed += seconds;
            if (toFloor > 0) // his feet stand, but he still falls
                _onFloor = height =
                    std::max(height, toFloor * (1 - glm::smoothstep(0.5f * Settled, Settled, _landed)));
            stretch -= 0.45f * _power * std::exp(-8 * _landed) * std::sin(20 * _landed);
        } else if (_isAtRest && height == 0 && stretch == 0 && _behind + _apart == glm::vec3(0) &&
                   _rush == glm::vec3(0)) {
            return;
        }
        Stand(height, stretch, size);
    }

    void Stand(float height, float stretch, float size = 1) {
        _isAtRest = height == 0 && stretch == 0 && _behind + _apart == glm::vec3(0) && _rush == glm::vec3(0);
        SceneObject& model = _model->Object();
        model.LocalPosition =
            _rest + height * Math::Up + glm::inverse(Object().Rotation()) * (_behind + _apart);
        const glm::vec3 longer =
            0.5f * glm::abs(glm::inverse(Object().Rotation()) * _rush) - 0.04f * glm::length(_rush);
        model.LocalScale =
            size * (1.f + longer) * glm::vec3(1 - 0.5f * stretch, 1 + stretch, 1 - 0.5f * stretch);
    }

    Watch<IEnableInvisibleOutputComponent> _invisible{*this};
    Watch<IBodyStateOutputComponent> _body{*this};
    Ref<BaseCharacterInfo> _model;
    Ref<Footing> _footing;
    glm::vec3 _rest{0};                         // where the model stands on its hero
    std::optional<glm::vec3> _place;            // in the last frame
    glm::vec3 _speed{0}, _behind{0};            // as he is shown, and how far from his place
    ArmsLength _room;                           // beside the player's hero
    glm::vec3 _apart{0};                        // for that
    std::optional<glm::vec3> _pace;             // his speed of late
    float _onFloor = 0;                         // how much higher he is shown for it
    glm::vec3 _rush{0};                         // the way he dashes, as long as a share
    float _sinceDust = 0;                       // seconds for which his dash has raised none
    float _kicked = 0;                          // seconds since he kicked dust
    float _foot = 1;                            // the side of the last step
    float _run = 0;                             // metres since his feet raised any
    float _flying = 0, _long = 0;               // how fast, up or down; how far that stretches him
    float _fall = 0, _power = 0;                // the greatest speed of a fall; how hard he landed
    float _drop = INFINITY, _landed = INFINITY; // seconds since
    bool _isAtRest = true;
};
REGISTER_CONTENT(WeightView);

} // namespace Quarvel
