// The end of a match, shown in its level: a camera of its own, and the heroes on two lines of stands with
// their players' cards.
#pragma once

#include "engine/math/curve.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

class ContentComponent;
class LoadedObjectComponent;
class StateComponent;

/// On a root object of every level.
class EndMatchSystem final : public Engine::SceneComponent,
                             public Injectable,
                             public IClearFieldOnFinishData {
public:
    /// The processor may be null.
    void Init(std::weak_ptr<MatchPresentationProcessor> processor);
    /// Without the teams, only the local player's is lined up.
    Engine::Task<> ShowLoading(std::shared_ptr<ResultContainer> container, bool skipTeams);
    Engine::Task<> HideLoading();
    /// From both teams on to the player's own.
    Engine::Task<> SetNextPosition(bool skipTeams);

    std::vector<glm::vec3> HeroesPivots() const override;
    float DisableRadius() const override { return _disableRadius; }

private:
    struct Stand {
        Engine::Ref<ContentComponent> Content;
        Engine::Ref<Engine::SceneObject> HudPivot;
        Engine::Ref<LoadedObjectComponent> ShipCharacterComponent;
        const ResultData::PlayerResultData* Player = nullptr; ///< who stands there
        Engine::Ref<Engine::SceneObject> Label;               ///< his card
        FIELDS(Stand, Content, HudPivot, ShipCharacterComponent);
    };

    void OnLateUpdate() override;
    /// Gives the players their stands.
    std::vector<Stand*> LineUp(const ResultData::PlayerResultData& me, bool skipTeams);
    void MakeCard(Stand& stand, bool isOwn);
    void Place(Stand& stand, bool isOwn);
    bool IsBest(const ResultData::PlayerResultData& player) const;
    /// How the curtain opens. Where frames are long it was closed for long, too, and takes no more time.
    const char* Opening() const;
    void UpdatePositions();

    std::vector<Stand> _firstLinePivots, _secondLinePivots;
    Engine::Ref<Engine::SceneObject> _endMatchPrefab, _camera, _canvas, _nameLabelsRoot;
    Engine::Ref<Engine::SceneObject> _stage; ///< below both lines; in the colour of the first one's team
    Engine::Ref<StateComponent> _state;
    Engine::Curve _scale{{{0, 1}}}; ///< of a label, by its distance from the camera times the factor
    float _scaleFactor = 0.025f;
    float _disableRadius = 10;
    Engine::Color _allyColor, _enemyColor; ///< of stages, stands and clothes
    Engine::Color _loserStand; ///< their row doesn't stand in the light, but for the player himself
    Engine::Color _loserLight; ///< they hang their heads, and their faces would be dark
    Engine::Color _myColor;    ///< of his stand, by which he finds himself
    FIELDS(EndMatchSystem, _firstLinePivots, _secondLinePivots, _endMatchPrefab, _state, _camera, _canvas,
           _nameLabelsRoot, _stage, _scale, _scaleFactor, _disableRadius, _allyColor, _enemyColor,
           _loserStand, _loserLight, _myColor);

    std::weak_ptr<MatchPresentationProcessor> _processor;
    std::shared_ptr<ResultContainer> _container;
    bool _isFirstLineOwn = true;
    double _closedAt = 0; ///< the curtain, in real time
    Engine::DisposableList _disposables;
};

} // namespace Quarvel
