/*
 * Keeps a listener for each hero that watches the enabled flags of his own body and his ragdoll,
 * and shows one of them or neither. SetCharacter has to come before SetRagdoll, which binds the
 * listener to the output; from then on its handlers work out the shown body, the target and the
 * camera. When the ragdoll takes over, a processor records the hero's pose, and LayerUpdate blends
 * the ragdoll out of it frame by frame. Other entities have one view each, looked up when an id
 * isn't a hero's.
 */
#include "presentation/match/current_target_system.h"

#include "engine/core/log.h"
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/time/frame_loop.h"
#include "foundation/characters/character.h"
#include "foundation/contracts/presentation_handler.h"

namespace Quarvel {

using namespace Engine;

namespace {

/// Pulls the bones of a ragdoll towards the last pose of the hero who falls, less and less.
class CharacterTransitionProcessor {
public:
    // Pairs bones by name, inactive ones included, since a body may be switched off at this time.
    // A bone without a namesake is left out, and of several namesakes the first is taken. The main
    // bone is blended in world space: the root objects aren't paired, so its local values could
    // mean different places in the two bodies.
    CharacterTransitionProcessor(BaseEntityView& character, BaseEntityView& ragdoll) {
        const CharacterRuntimeInfo& info = *character.RuntimeInfo();
        std::vector<SceneObject*> ragdollBones = ragdoll.Object().Tree(Inactive::Include);
        for (SceneObject* bone : character.Object().Tree(Inactive::Include)) {
            if (bone == &character.Object() || bone == info.BonesRoot.Get()) continue;
            auto namesake = std::ranges::find(ragdollBones, bone->Name, &SceneObject::Name);
            if (namesake != ragdollBones.end())
                _transitions.push_back({bone, *namesake, bone != info.MainBone.Get()});
        }
    }

    // Stores the hero's pose once, so what his bones do afterwards doesn't alter the blend.
    void Start(float seconds) {
        _transitionTimer = seconds;
        for (TransitionInfo& pair : _transitions) {
            const SceneObject& shown = *pair.CharacterBone;
            pair.StartPosition = pair.IsLocal ? shown.LocalPosition : shown.Position();
            pair.StartRotation = pair.IsLocal ? shown.LocalRotation : shown.Rotation();
        }
    }

    void Update(float seconds, const Curve& curve) {
        // This also guards the division below: with a transition time of 0 the timer starts at 0
        // and the ragdoll is left as it is.
        if (_transitionTimer <= 0) return;
        _transitionTimer -= FrameTime();
        // With 0.5 seconds in all and 0.1 left, the curve is read at 0.8. The last step can take
        // the timer below zero, so it is held at 0 and the curve is read at exactly 1. Weight 0
        // gives the hero's stored pose, 1 the ragdoll's current one.
        float weight = Math::Clamp01(curve.Evaluate(1 - std::max(_transitionTimer, 0.0f) / seconds));
        for (const TransitionInfo& pair : _transitions) {
            SceneObject& bone = *pair.RagdollBone;
            if (pair.IsLocal) {
                bone.LocalPosition = glm::mix(pair.StartPosition, bone.LocalPosition, weight);
                bone.LocalRotation = Math::Nlerp(pair.StartRotation, bone.LocalRotation, weight);
            } else {
                bone.SetPosition(glm::mix(pair.StartPosition, bone.Position(), weight));
                bone.SetRotation(Math::Nlerp(pair.StartRotation, bone.Rotation(), weight));
            }
        }
    }

private:
    struct TransitionInfo {
        Ref<SceneObject> CharacterBone, RagdollBone;
        bool IsLocal; ///< all but the main bone
        glm::vec3 StartPosition{0};
        glm::quat StartRotation = Math::Identity;
    };

    std::vector<TransitionInfo> _transitions;
    float _transitionTimer = 0;
};

} // namespace

class CurrentTargetSystem::CharacterListener : Watches {
public:
    CharacterListener(const CurrentTargetSystem& system, BaseEntityView& character, const ZoomParams& zoom)
        : CurrentTarget(&character), Camera{&character.Object(), zoom}, _system(system),
          _character(&character) {}

    // The ragdoll and the processor are set before binding, because the handlers lead to
    // UpdateActives, which dereferences both. The ragdoll has a network id of its own, so its
    // watch isn't attached to this listener and is bound apart.
    void SetRagdoll(int characterId, int ragdollId, BaseEntityView& ragdoll) {
        _ragdoll = &ragdoll;
        _processor.emplace(*_character, ragdoll);
        _characterEnabled.On<"IsEnabled">([this](bool) { UpdateActives(); });
        _ragdollEnabled.On<"IsEnabled">([this](bool) { UpdateActives(); });
        _body.On<"CurrentBodyState">([this](const BodyStateNetworkData& body) {
            // Body data can arrive with the same state as before; only a new state can change
            // which body is shown.
            if (std::exchange(_currentState, body.CurrentState) != body.CurrentState) UpdateActives();
        });
        _system._output.Bind(ragdollId, &_ragdollEnabled);
        Bind(_system._output, characterId);
    }

    void Update() {
        // _active turns true only in UpdateActives, whose callers are registered in SetRagdoll, so
        // the processor exists here.
        if (_active) _processor->Update(_system._transitionTime, _system._transitionCurve);
    }

    Property<Ref<BaseEntityView>> CurrentTarget;
    CameraTarget Camera;

private:
    // His own body wins if both flags are set. An enabled ragdoll is shown only in the states
    // Ragdoll and StandingUp. If neither is shown, the target goes back to his own body, both
    // objects are switched off and the camera keeps its last transform.
    void UpdateActives() {
        bool isUp = _characterEnabled.Last<"IsEnabled">();
        bool isDown = !isUp && _ragdollEnabled.Last<"IsEnabled">() &&
                      (_currentState == EBodyState::Ragdoll || _currentState == EBodyState::StandingUp);
        _active = isUp || isDown;

        Ref<BaseEntityView> body = isDown ? _ragdoll : _character;
        if (_active)
            Camera.Transform = isDown ? _ragdoll->RuntimeInfo()->MainBone : Ref(&_character->Object());
        // Getting up is one motion of his own, and who comes back from death stands at his spawn point.
        if (isDown && body != CurrentTarget.Get()) _processor->Start(_system._transitionTime);
        // This has to follow the check above, which compares with the old target to start the
        // blend only on the change to the ragdoll.
        CurrentTarget.Set(body); // his weapon is in the hand of the other body before that one wakes up
        _character->Object().SetActive(isUp);
        _ragdoll->Object().SetActive(isDown);
    }

    const CurrentTargetSystem& _system;
    Ref<BaseEntityView> _character, _ragdoll;
    std::optional<CharacterTransitionProcessor> _processor;
    Watch<IEnabledStateOutputComponent> _characterEnabled{*this}, _ragdollEnabled;
    Watch<IBodyStateOutputComponent> _body{*this};
    EBodyState _currentState = EBodyState::None;
    bool _active = false;
};

CurrentTargetSystem::CurrentTargetSystem(IPresentationOutput& output, float transitionTime,
                                         const Curve& transitionCurve)
    : _output(output), _transitionTime(transitionTime), _transitionCurve(transitionCurve) {}

// Defined here because the header only declares CharacterListener, and unique_ptr needs the
// complete type to delete it.
CurrentTargetSystem::~CurrentTargetSystem() = default;

void CurrentTargetSystem::SetCharacter(int characterNetworkId, BaseEntityView& character,
                                       const ZoomParams& zoom) {
    if (_listeners.contains(characterNetworkId))
        Log::Error("Already binding character id = {0}", characterNetworkId);
    // A second call for the same id logs the error and still replaces the listener, which ends the
    // life of the old one's Camera and CurrentTarget.
    _listeners[characterNetworkId] = std::make_unique<CharacterListener>(*this, character, zoom);
}

void CurrentTargetSystem::SetRagdoll(int characterNetworkId, int ragdollNetworkId, BaseEntityView& ragdoll) {
    if (!_listeners.contains(characterNetworkId))
        return Log::Error("No binding character id = {0}", characterNetworkId);
    _listeners[characterNetworkId]->SetRagdoll(characterNetworkId, ragdollNetworkId, ragdoll);
}

void CurrentTargetSystem::SetEntity(int networkId, BaseEntityView& view) {
    if (_otherEntities.contains(networkId)) Log::Error("Already binding character id = {0}", networkId);
    _otherEntities[networkId] = &view;
}

BaseEntityView* CurrentTargetSystem::GetTarget(int networkId) const {
    if (auto hero = _listeners.find(networkId); hero != _listeners.end())
        return hero->second->CurrentTarget.Get().Get();
    auto other = _otherEntities.find(networkId);
    return other == _otherEntities.end() ? nullptr : other->second.Get();
}

// For an entity that isn't a hero the handler runs once and the result is null as well, since
// there is no change to follow.
Subscription CurrentTargetSystem::OnTarget(int networkId,
                                           std::function<void(BaseEntityView&)> handler) const {
    if (auto hero = _listeners.find(networkId); hero != _listeners.end())
        return hero->second->CurrentTarget.Subscribe(
            [handler](const Ref<BaseEntityView>& body) { handler(*body); });
    if (BaseEntityView* view = GetTarget(networkId)) handler(*view);
    return nullptr;
}

// Points into the listener, so it is valid only until that listener is replaced or Dispose is
// called.
const CameraTarget* CurrentTargetSystem::GetCameraTarget(int characterNetworkId) const {
    auto hero = _listeners.find(characterNetworkId);
    return hero == _listeners.end() ? nullptr : &hero->second->Camera;
}

std::vector<glm::vec3> CurrentTargetSystem::HeroPositions() const {
    std::vector<glm::vec3> positions;
    for (const auto& [id, listener] : _listeners)
        if (const CameraTarget& hero = listener->Camera; hero.Transform && hero.Transform->IsActive())
            positions.push_back(hero.CameraFollowPosition());
    return positions;
}

// Each closer hero narrows the limit: with 10 given and heroes at 7 and 4, it goes from 10 to 7 to
// 4. One at exactly the limit doesn't count.
BaseEntityView* CurrentTargetSystem::NearestHero(const glm::vec3& place, float distance) const {
    BaseEntityView* nearest = nullptr;
    for (const auto& [id, listener] : _listeners) {
        BaseEntityView* body = listener->CurrentTarget.Get().Get();
        if (!body->Object().IsActive()) continue;
        const float away = glm::distance(place, body->Object().Position());
        if (away < distance) nearest = body, distance = away;
    }
    return nearest;
}

const std::vector<BaseEntityView*>& CurrentTargetSystem::Things() const {
    const std::int64_t frame = MainLoop().Clock.Frame;
    // The list is built on the first call in a frame and shared by later ones, so a thing shown
    // after that call is missing until the next frame. The returned reference is to this same
    // list, which the next rebuild overwrites.
    if (std::exchange(_frameOfThings, frame) == frame) return _things;
    _things.clear();
    for (const auto& [id, view] : _otherEntities)
        if (view && view->Object().IsActive()) _things.push_back(view.Get());
    return _things;
}

void CurrentTargetSystem::LayerUpdate() {
    for (const auto& [id, listener] : _listeners)
        listener->Update();
}

void CurrentTargetSystem::Dispose() {
    _listeners.clear();
}

} // namespace Quarvel
