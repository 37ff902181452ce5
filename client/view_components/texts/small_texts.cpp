/*
 * Turns a starting value and the time that has passed into the seconds a label shows, and opens a
 * link clicked in a label. The two setters store where counting begins and render at once; each
 * update then works out the value afresh.
 */
#include "client/view_components/texts/small_texts.h"

#include "engine/input/desktop.h"
#include "engine/time/frame_loop.h"
#include "meta/logic/client_meta_facade.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(CounterComponent);
REGISTER_CONTENT(TimeComponent);
REGISTER_CONTENT(TextLinkProvider);

void TimeComponent::SetDuration(double time, bool increase) {
    _increase = increase;
    _initialTime = time;
    _startTime = MainLoop().Clock.RealTime;
    // Render prefers a timestamp whenever one is set, so it must go before the real-time clock can
    // count.
    _timestamp.reset();
    Render();
}

void TimeComponent::SetTimestamp(std::int64_t timestamp, bool increase) {
    _increase = increase;
    _initialTime = 0;
    _timestamp = timestamp;
    Render();
}

void TimeComponent::Render() {
    // Only the calendar goes on while the computer sleeps.
    double passed = _timestamp
                        ? double(Use<Meta::ClientMetaFacade>().Mechanics().GetCurrentTime() - *_timestamp)
                        : MainLoop().Clock.RealTime - _startTime;
    // Counting down from 10, 12 passed seconds give -2, which is shown as 0.
    _locale->SetValue(std::max(_initialTime + (_increase ? passed : -passed), 0.0));
}

void TextLinkProvider::OnPointerClick(const Ui::PointerEvent& event) {
    if (auto link = Label().LinkAt(event.Position)) Desktop::OpenUrl(*link);
}

} // namespace Quarvel
