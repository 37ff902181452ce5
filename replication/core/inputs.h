// How inputs travel: a record for each, its fields in the declared order. The sender repeats an event until a
// datagram that carried it is confirmed; the receiver takes it once.
#pragma once

#include "foundation/contracts/input_components.h"
#include "replication/core/codecs.h"
#include "replication/core/datagram.h"
#include "replication/core/number_filter.h"

namespace Quarvel {

/// One State<Input> for each declared input.
template<template<class> class State>
class InputStates {
public:
    /// Calls `visit` with the state of this type id, or tells that there is none.
    template<class Visit>
    bool Find(int typeId, Visit visit) {
        bool found = false;
        Each([&](auto& state) {
            if (state.TypeId != typeId) return;
            visit(state);
            found = true;
        });
        return found;
    }
    template<class Visit>
    void Each(Visit visit) {
        _states.Each(visit);
    }

private:
    template<class List>
    struct States;
    template<class... Inputs>
    struct States<Engine::TypeList<Inputs...>> : State<Inputs>... {
        void Each(auto& visit) { (visit(static_cast<State<Inputs>&>(*this)), ...); }
    };

    States<InputComponents> _states;
};

/// The client's side of one input.
template<class Input>
class InputWriter {
public:
    static constexpr int TypeId = Input::Wire::TypeId;

    void Set(const ISyncInputComponent& input) {
        auto& value = static_cast<const Input&>(input);
        if constexpr (!Input::Wire::IsTrigger) {
            if (!Input::Wire::Equal(value, _value)) _value = value;
        } else {
            if (!_events.empty() && _next - _events.front().Number > TriggerNumbers / 2)
                _events.erase(_events.begin());
            _events.push_back({_next++, INT_MAX, value});
        }
    }
    void Write(DatagramWriter& writer, const FrameWidths& widths, int packageId, int time) {
        if constexpr (!Input::Wire::IsTrigger) {
            writer.Write(Frame::Type, TypeId);
            writer.Write(widths.Time, time);
            WriteFields(writer, _value);
        }
        for (Event& event : _events) {
            writer.Write(Frame::Type, TypeId);
            writer.Write(Frame::TriggerIndex, event.Number % TriggerNumbers);
            WriteFields(writer, event.Value);
            event.FirstPackage = std::min(event.FirstPackage, packageId);
        }
    }
    void Confirm(int packageId) {
        std::erase_if(_events, [&](const Event& event) { return event.FirstPackage <= packageId; });
    }

private:
    struct Event {
        int Number;
        int FirstPackage; // that carried it; all later ones do, too
        Input Value;
    };
    static void WriteFields(DatagramWriter& writer, const Input& input) {
        Input::Wire::Each(
            input, [&](const auto& field) { Codec<std::decay_t<decltype(field)>>::Write(writer, field); });
    }

    Input _value;
    std::vector<Event> _events;
    int _next = 0;
};

/// The server's side of one input of one player.
template<class Input>
class InputReader {
public:
    static constexpr int TypeId = Input::Wire::TypeId;

    /// Adds the input to the list if it is new.
    void Read(DatagramReader& reader, const FrameWidths& widths, int networkPlayerId,
              std::vector<Input>& list) {
        int number = reader.Read(Input::Wire::IsTrigger ? Frame::TriggerIndex : widths.Time);
        Input input;
        input.NetworkPlayerId = networkPlayerId;
        Input::Wire::Each(input,
                          [&](auto& field) { field = Codec<std::decay_t<decltype(field)>>::Read(reader); });
        if (IsNew(number)) list.push_back(input);
    }
    /// A player who comes back has a new clock, and counts his events from 0 again.
    void ClearPlayerData() {
        _lastTime = 0;
        _known.Reset();
    }

private:
    static constexpr int MaxDelay = 500; // ms by which a datagram can be overtaken

    bool IsNew(int number) {
        if constexpr (Input::Wire::IsTrigger) return number >= 0 && _known.Accept(number).has_value();
        // What lies further back isn't late: the last time was damaged.
        if (number <= _lastTime && number > _lastTime - MaxDelay) return false;
        _lastTime = number;
        return true;
    }

    int _lastTime = 0;
    NumberFilter _known{TriggerNumbers};
};

} // namespace Quarvel
