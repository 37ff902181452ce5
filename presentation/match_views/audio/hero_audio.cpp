// The sounds of a hero himself: his hurts, his steps and his moments.
#include "engine/math/curve.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/audio/audio_view.h"
#include "presentation/match_views/characters/footing.h"

namespace Quarvel {

using namespace Engine;

namespace {

/// Each hero of a player has such views. Only those of the one in play answer to what happens to the player.
class PlayedHeroAudio : public BaseAudioViewComponent {
protected:
    PlayedHeroAudio() : BaseAudioViewComponent(AudioEntityType::Hero, Target::Character) {}
    bool IsInPlay() const { return Facade().Heroes.GetCurrentHeroId(PlayerNetworkId) == EntityNetworkId(); }
};

} // namespace

// Puts the sound of a hurt on the side it came from. The events are those of the player and not of
// one hero, hence the IsInPlay tests.
class HeroDamageReceiveAudioViewComponent final : public PlayedHeroAudio {
    void Init() override {
        BaseAudioViewComponent::Init();
        const auto& events = Facade().Events.Of(PlayerNetworkId);
        Disposables += events.Hit.Subscribe([this](int damage, int, const glm::vec3& attacker) {
            if (IsInPlay()) SetHit(damage, attacker);
        });
        Disposables += events.Death.Subscribe([this] {
            if (IsInPlay() && Facade().Helper.MatchModifier == MatchModifierType::ExplosionOnDeath)
                Play(HeroEventType::PreExplosion);
        });
    }

    void SetHit(int damage, const glm::vec3& attacker) {
        glm::vec3 here = Object().Position(), way = attacker - here;
        float length = glm::length(way);
        for (const auto& audio : AudioComponents()) {
            // An element on the view's own object is not moved, since that would move the view
            // itself and shift the place from which the next hit is reckoned.
            if (!audio || &audio->Object() == &Object()) continue;
            // With an offset of 1 and an attacker 4 away along x, way is (4, 0, 0), the factor
            // 0.25, and the sound sits 1 away on that side. An attacker in the same place gives no
            // direction, so the division is avoided and the sound stays here.
            audio->Object().SetPosition(length > 1e-5f ? here + way * (_audioOffset / length) : here);
        }
        SetParameter(_damagePowerParameterName, _damageAudioPowerCurve.Evaluate(damage));
        // Not forced, so a further hit during the sound changes only its place and parameter.
        Play(HeroEventType::DamageReceive);
    }

    float _audioOffset = 1; ///< it is heard so far towards the attacker
    Curve _damageAudioPowerCurve;
    std::string _damagePowerParameterName;

    FIELDS_OF(HeroDamageReceiveAudioViewComponent, BaseAudioViewComponent, _audioOffset,
              _damageAudioPowerCurve, _damagePowerParameterName);
};
REGISTER_CONTENT(HeroDamageReceiveAudioViewComponent);

// Each position far enough from the last one keeps the run sound going and moves its end on; the
// update stops it when such steps cease or the hero is not on his feet.
class HeroStepsAudioViewComponent final : public BaseAudioViewComponent {
public:
    HeroStepsAudioViewComponent() : BaseAudioViewComponent(AudioEntityType::Hero) {
        _transform.On<"Position">([this](const glm::vec3& position) { MoveTo({position.x, position.z}); });
    }

private:
    static constexpr float MinPositionTreshold = 0.03f;
    static constexpr int FramesOfRest = 2;

    void Init() override {
        BaseAudioViewComponent::Init();
        _footing = Object().Find<Footing>();
        Join(UpdateGroup::Audio, [this] {
            if (_end.TakeIfDue() || !_footing->IsOnFeet()) Stop(HeroEventType::Run);
        });
    }

    void MoveTo(glm::vec2 place) {
        // The last place is replaced before any test, so way is the distance since the last
        // report, and ground covered off his feet does not count as a step on landing. Height is
        // left out: a move straight up gives 0.
        float way = glm::distance(std::exchange(_prevPositionXZ, place), place);
        if (!_footing->IsOnFeet() || way <= MinPositionTreshold) return;
        _end.SetIn(FramesOfRest);
        Play(HeroEventType::Run);
    }

    Watch<ITransformOutputComponent> _transform{*this};
    Ref<Footing> _footing;
    glm::vec2 _prevPositionXZ{0};
    FrameDeadline _end;
};
REGISTER_CONTENT(HeroStepsAudioViewComponent);

class HeroVoiceAudioViewComponent final : public PlayedHeroAudio {
public:
    HeroVoiceAudioViewComponent() {
        _carried.On<"Gems">([this](int gems) {
            // Going from 3 gems to 5 plays GemCollect and from 5 to 0 GemsThrow; a repeated count
            // is silent.
            int before = std::exchange(_gems, gems);
            if (gems != before)
                Play(gems > before ? HeroEventType::GemCollect : HeroEventType::GemsThrow, true);
        });
    }

private:
    void Init() override {
        BaseAudioViewComponent::Init();
        _gems = 0;
        _hasSpawned = false;
        Disposables += Facade().Heroes.OnHeroRespawn(PlayerNetworkId, [this](int hero) {
            if (hero != EntityNetworkId()) return;
            // The first spawn since Init plays FirstSpawn, each later one Respawn.
            Play(std::exchange(_hasSpawned, true) ? HeroEventType::Respawn : HeroEventType::FirstSpawn);
        });
        const auto& events = Facade().Events.Of(PlayerNetworkId);
        Disposables += events.AbilityUse.Subscribe([this](int ability) {
            if (IsInPlay() && IsUltimate(ability)) Play(HeroEventType::UseUltimateAbility);
        });
        Disposables += events.LastHit.Subscribe([this](int) {
            if (IsInPlay()) Play(HeroEventType::LastHitEnemy);
        });
    }

    // Goes from network id to ability id to data; an ability without data is not taken for an
    // ultimate.
    bool IsUltimate(int abilityNetworkId) const {
        const auto* data = Facade().Helper.TryGetAbilityData(Facade().Helper.GetAbilityId(abilityNetworkId));
        return data && data->IsUltimateAbility;
    }

    Watch<ICharacterGemsOutputComponent> _carried{*this};
    int _gems = 0;
    bool _hasSpawned = false;
};
REGISTER_CONTENT(HeroVoiceAudioViewComponent);

} // namespace Quarvel
