// A counter of the errors that were logged, and behind it a window that pages through them.
#include "client/elements/dependency_manager.h"
#include "devtools/overlay/exception_catcher.h"
#include "engine/input/desktop.h"
#include "engine/ui/label.h"

namespace Quarvel {

using namespace Engine;

// Asks the catcher for its state in each update instead of being told of new errors, so the labels
// are touched only here, whichever thread has logged.
class DebugExceptionsDisplay final : public SceneComponent, public Injectable {
public:
    void SetDisplayState(bool value) { _shouldDisplay = value; }
    void Open() { _showErrorDetails = true; }
    void Close() { _showErrorDetails = false; }
    void Next() { _catcher->NextMessage(); }
    void Previous() { _catcher->PreviousMessage(); }
    // Clearing moves the next message into the current index, so no call of NextMessage is needed.
    void CopyAndNext() {
        Desktop::SetClipboard(_catcher->Current().Message);
        _catcher->ClearCurrentMessage();
    }
    void CopyAndCloseAll() {
        Desktop::SetClipboard(_catcher->Current().Message);
        _catcher->ClearAllMessages();
    }

private:
    // Only the label is cut to this; the clipboard gets the whole message.
    static constexpr std::size_t LongestShown = 4000; // some errors carry a whole account

    void OnInject() override { _catcher = &Use<ExceptionCatcher>(); }

    void OnUpdate() override {
        if (!_catcher) return;
        const int amount = _catcher->ErrorsAmount();
        // Without this the window would stay open on no message, and the next error would appear
        // in it at once instead of in the counter.
        if (amount == 0) Close();
        // The counter and the window exclude each other: opening the details hides the counter.
        _counter->SetActive(_shouldDisplay && amount > 0 && !_showErrorDetails);
        _window->SetActive(_shouldDisplay && _showErrorDetails);
        if (_counter->IsActive())
            _count->SetText(fmt::format("ERROR({0})", amount > 99 ? "99+" : std::to_string(amount)));
        if (!_window->IsActive()) return;
        const ExceptionCatcher::Page page = _catcher->Current();
        // The index counts from 0, so the first of three reads "1/3".
        _title->SetText(fmt::format("{0}/{1}", page.Index + 1, page.Amount));
        _message->SetText(page.Message.substr(0, LongestShown));
    }

    ExceptionCatcher* _catcher = nullptr;
    bool _shouldDisplay = false, _showErrorDetails = false;

    Ref<SceneObject> _counter, _window;
    Ref<Ui::Label> _count, _title, _message;
    FIELDS(DebugExceptionsDisplay, _counter, _window, _count, _title, _message);
    ACTIONS(DebugExceptionsDisplay, SetDisplayState, Open, Close, Next, Previous, CopyAndNext,
            CopyAndCloseAll);
};
REGISTER_CONTENT(DebugExceptionsDisplay);

} // namespace Quarvel
