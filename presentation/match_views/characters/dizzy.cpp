// Stars around the head of a hero for as long as his bar says that he is stunned: while he lies, and until he
// stands again.
#include "engine/math/rotation.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/time/frame_loop.h"
#include "presentation/match_views/characters/character_view.h"

namespace Quarvel {

using namespace Engine;

/// On the stars, below either of his bodies.
class DizzyView final : public MatchView {
    void Init() override {
        _body = Object().FindInParents<BaseBodyView>();
        _stars = Object().Find<ParticleSystem>();
        Disposables += BindTo(_body->CharacterNetworkId, _hp);
        Disposables += BindTo(_body->CharacterNetworkId, _state);
        Disposables += BindTo(_body->CharacterNetworkId, _invisible);
        Join(UpdateGroup::LateOtherLogic, [this] { Follow(); });
    }

    bool IsStunned() const {
        const EBodyState state = _state.Last<"CurrentBodyState">().CurrentState;
        return _hp.Last<"Hp">() > 0 && (state == EBodyState::Ragdoll || state == EBodyState::StandingUp);
    }

    void Follow() {
        constexpr float above = 0.65f, apart = 0.25f; // metres, and seconds
        if (!Object().IsActive() || !_body->RuntimeInfo()) return;
        const SceneObject& head = *_body->RuntimeInfo()->TryGetTransform(SkeletonSlot::Head);
        Object().SetPosition(head.Position() + above * Math::Up);
        if (!IsStunned()) return _stars->Stop(WithChildren::Yes, StopBehavior::StopEmittingAndClear);
        if (_invisible.Last<"InvisibleEnabled">()) return _stars->Stop();
        if (_stars->IsEmitting()) return;
        _stars->Play();
        for (int star = 0; star < 4; star++) // all of them at once
            _stars->Advance(apart);
        // Where they were around his other body
        _stars->Advance(static_cast<float>(std::fmod(MainLoop().Clock.Time, apart)));
    }

    Ref<BaseBodyView> _body;
    Ref<ParticleSystem> _stars;
    Watch<IHpOutputComponent> _hp;
    Watch<IBodyStateOutputComponent> _state;
    Watch<IEnableInvisibleOutputComponent> _invisible;
};
REGISTER_CONTENT(DizzyView);

} // namespace Quarvel
