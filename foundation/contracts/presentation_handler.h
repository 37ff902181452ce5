// What the client sees of the replication: the handler of one match with its facets. Views bind themselves to
// an entity by its network id and are then told what happens to it.
#pragma once

#include <functional>

#include "foundation/contracts/input_components.h"
#include "foundation/contracts/logic_handler.h"
#include "foundation/contracts/output_components.h"

namespace Quarvel {

/// What a view returns for a map field: hands each slot's changes to a callback. Its count is that of the
/// slots that the view knows, and is set before the view is bound.
template<class T>
class SyncMapView : public ISyncMapData<T> {
public:
    explicit SyncMapView(std::function<void(int index, const T& value)> callback, int count = 0)
        : _callback(std::move(callback)), _count(count) {}

    int Count() const override { return _count; }
    void SetCount(int count) override { _count = count; }
    void SetValue(int index, const T& value) override { _callback(index, value); }

private:
    std::function<void(int, const T&)> _callback;
    int _count;
};

class IPresentationOutput {
public:
    virtual ~IPresentationOutput() = default;
    /// The entity of the local player.
    virtual int PlayerNetworkId() const = 0;

    /// From now on the view is told this component of the entity, beginning with the last values. A view may
    /// serve several components; it is bound for each.
    template<class Component>
    void Bind(int networkId, Component* view) {
        Bind(networkId, Component::TypeId, view);
    }
    template<class Component>
    void Unbind(int networkId, Component* view) {
        Unbind(networkId, Component::TypeId, view);
    }
    /// The number of slots of an entity's map, for when no view may be there to say it before the values
    /// come.
    template<class Component, FieldName Name>
    void SetCount(int networkId, int count) {
        SetCount(networkId, Component::TypeId, Name, count);
    }

protected:
    virtual void Bind(int networkId, int typeId, ISyncOutputComponent* view) = 0;
    virtual void Unbind(int networkId, int typeId, ISyncOutputComponent* view) = 0;
    virtual void SetCount(int networkId, int typeId, FieldName field, int count) = 0;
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
