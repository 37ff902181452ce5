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
    Render();
}

void TimeComponent::SetTimestamp(std::int64_t timestamp, bool increase) {
    std::int64_t now = Use<Meta::ClientMetaFacade>().Mechanics().GetCurrentTime();
    SetDuration(double(increase ? now - timestamp : timestamp - now), increase);
}

void TimeComponent::Render() {
    double passed = MainLoop().Clock.RealTime - _startTime;
    _locale->SetValue(std::max(_initialTime + (_increase ? passed : -passed), 0.0));
}

void TextLinkProvider::OnPointerClick(const Ui::PointerEvent& event) {
    if (auto link = Label().LinkAt(event.Position)) Desktop::OpenUrl(*link);
}

} // namespace Quarvel
