// What the client sees of the replication: the handler of one match with its facets. Views bind themselves to
// an entity by its network id and are then told what happens to it.
#pragma once

#include "foundation/contracts/input_components.h"
#include "foundation/contracts/logic_handler.h"
#include "foundation/contracts/output_components.h"

namespace Quarvel {

class IPresentationOutput {
public:
    virtual ~IPresentationOutput() = default;
    /// The entity of the local player.
    virtual int PlayerNetworkId() const = 0;

    /// From now on the view (watch.h) is told its component of the entity, beginning with the last values.
    virtual void Bind(int networkId, ISyncOutputComponent* view) = 0;
    virtual void Unbind(int networkId, ISyncOutputComponent* view) = 0;
    /// While the views are told how the match stands, as after a reconnect: what they hear has been so for a
    /// while.
    virtual bool IsRestoring() const = 0;
    /// The number of slots of an entity's map, for when no view may be there to say it before the values
    /// come.
    template<class Component, FieldName Name>
    void SetCount(int networkId, int count) {
        GetOutput(networkId).GetOutput<Component>().template Get<Name>().SetCount(count);
    }

protected:
    virtual ISyncOutputObject& GetOutput(int networkId) = 0;
};

class IPresentationInput {
public:
    virtual ~IPresentationInput() = default;
    /// input.SetValue<ITauntInputComponent>(tauntId): the fields follow in the order of the input's `Wire`.
    template<class Input, class... Fields>
    void SetValue(const Fields&... fields) {
        Send(Input::Wire::template Make<Input>(fields...), Input::Wire::TypeId);
    }

protected:
    virtual void Send(const ISyncInputComponent& input, int typeId) = 0;
};

class IPresentationMechanic {
public:
    virtual ~IPresentationMechanic() = default;
    /// The match time that the views show, in milliseconds.
    virtual int CurrentTime() const = 0;
};

class IPresentationComponentStorage {
public:
    virtual ~IPresentationComponentStorage() = default;
    /// True for the local player, whose entity is thereby known.
    virtual bool TrySetPlayerId(int playerId, int playerNetworkId) = 0;
};

class IFinishListener {
public:
    virtual ~IFinishListener() = default;
    virtual void SetResult(const ResultData& result) = 0;
};

class IPresentationHandler {
public:
    virtual ~IPresentationHandler() = default;
    virtual ISyncCreator<IPresentationComponentStorage>& Creator() = 0;
    virtual IPresentationInput& Input() = 0;
    virtual IPresentationOutput& Output() = 0;
    virtual IPresentationMechanic& Mehanic() = 0;
    /// The level presets complete it when the views are made. From then on it is only read.
    virtual Quarvel::StartData& StartData() = 0;
    /// Takes the match result; null for nobody.
    virtual void SetListener(IFinishListener* listener) = 0;
};

} // namespace Quarvel
