// The client's side of every output component: takes its records and tells the views, at the right time.
#pragma once

#include "engine/core/function_ref.h"
#include "foundation/contracts/output_fields.h"
#include "replication/core/datagram.h"
#include "replication/core/samples.h"

namespace Quarvel {

/// What the client keeps of one field (components/presentation_fields.h).
class PresentationField {
public:
    virtual void Read(DatagramReader& reader) = 0;
    /// Tells the views what is due.
    virtual void Update(const PlayoutTime& time) = 0;
    /// Whether something is waiting to be shown.
    virtual bool HasSamples() const = 0;
    /// Keeps only what somebody who begins to look now can still see.
    virtual void Trim(int now) = 0;
    virtual void ClearCacheValues() = 0;
    /// Shows what the simulation has set last, at once.
    virtual void Restore() = 0;
    /// Tells a new view's field what the others know.
    virtual void Subscribe(ISyncField& view) = 0;

protected:
    ~PresentationField() = default;
};

class PresentationEntity;

/// One component of one entity on the client.
class PresentationComponent {
public:
    /// Throws for a number that is no type id.
    PresentationComponent(int typeId, PresentationEntity& entity);

    /// Where the simulation sets the values in a match within this process.
    ISyncOutputComponent& Output() { return *_output; }
    const std::vector<PresentationField*>& Fields() const { return _fields; }

    void Register(ISyncOutputComponent& view);
    void Unregister(ISyncOutputComponent& view);
    bool HasViews() const;
    /// Visits this field of every view. A view may come or go while the others are being told.
    void EachView(int field, Engine::FunctionRef<void(ISyncField& view)> visit);

    /// The simulation has set something now, at this match time.
    int MarkAsSet();
    int EntityId() const;
    int Type() const { return _output->Type; }

    PresentationEntity& Entity;
    bool IsListed = false; // among those that are updated each frame

private:
    std::unique_ptr<ISyncOutputComponent> _output;
    std::vector<PresentationField*> _fields; // those of the output, seen from this side
    std::vector<Engine::Ref<ISyncOutputComponent>> _views;
    int _visits = 0;
};

} // namespace Quarvel
