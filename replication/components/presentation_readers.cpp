/*
 * Gives a new presentation component the readers for its fields, from the table of its type. The
 * constructor goes through the rows of that type, and each row calls the MakeReader that was
 * instantiated for the nature of its field. The object it makes is entered twice, in the output
 * component and in the component's own list.
 */
#include "foundation/contracts/component_table.h"
#include "replication/components/presentation_fields.h"

namespace Quarvel {

namespace {

struct MadeReader {
    ISyncField* Output;
    PresentationField* Reader;
};

template<class F, bool IsMap, int FixedCount>
MadeReader MakeReader(PresentationComponent& owner, int index) {
    using T = typename F::Value;
    using Reader = std::conditional_t<F::Kind == FieldKind::Trigger, TriggerReader<T>, ValueReader<T>>;
    FieldPlace<T> place{&owner, &CodecOf<F>, index};
    if constexpr (IsMap) {
        auto* map = new MapReader<T, Reader>(place, FixedCount);
        return {map, map};
    } else {
        auto* reader = new Reader(place);
        return {reader, reader};
    }
}

struct ReaderRow {
    MadeReader (*MakeField)(PresentationComponent& owner, int index);

    template<class F>
    static constexpr ReaderRow Of() {
        return {&MakeReader<typename F::Nature, F::IsMap, F::FixedCount>};
    }
};

} // namespace

PresentationComponent::PresentationComponent(int typeId, PresentationEntity& entity)
    : Entity(entity), _output(MakeOutputComponent(typeId)) {
    for (const ReaderRow& row : FieldRows<ReaderRow>(typeId)) {
        // The index is the count of fields so far, 0 for the first, so it is also the reader's
        // place in _fields.
        MadeReader field = row.MakeField(*this, static_cast<int>(_fields.size()));
        _output->Fields.emplace_back(field.Output);
        _fields.push_back(field.Reader);
    }
}

} // namespace Quarvel
