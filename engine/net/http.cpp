/*
 * Runs an HTTP exchange on libcurl in steps, one a frame. Send is a coroutine that keeps the
 * request in its own frame and a Transfer that refers to it; it advances the transfer until that
 * is done and returns its response. During a step libcurl hands the bytes that came to Receive,
 * which fills the file or the body, and Finish turns the result into a status or a failure. What
 * goes wrong during setup, such as a file that can't be opened, also ends as an ordinary Response.
 */
#include "engine/net/http.h"

#include <cmath>
#include <fstream>

#include <curl/curl.h>
#include <fmt/format.h>

#include "engine/time/frame_loop.h"

namespace Engine::Http {

namespace {

/// What a peer can make this program hold in memory.
constexpr std::size_t MaxBodyBytes = 256 << 20;

Failure FailureOf(CURLcode code) {
    switch (code) {
    case CURLE_OK:
        return Failure::None;
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_RESOLVE_PROXY:
        return Failure::Resolve;
    case CURLE_COULDNT_CONNECT:
        return Failure::Connect;
    case CURLE_SSL_CONNECT_ERROR:
        return Failure::Handshake;
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_SSL_CACERT_BADFILE:
        return Failure::Certificate;
    case CURLE_SEND_ERROR:
        return Failure::Send;
    case CURLE_RECV_ERROR:
    case CURLE_GOT_NOTHING:
    case CURLE_PARTIAL_FILE:
        return Failure::Receive;
    case CURLE_OPERATION_TIMEDOUT:
        return Failure::Timeout;
    // A body over the limit ends here too: Receive refuses it, which libcurl reports as a write
    // error.
    default:
        return Failure::Other;
    }
}

/// One request on its way. The request outlives it.
class Transfer {
public:
    explicit Transfer(const Request& request) : _request(request) {
        [[maybe_unused]] static const CURLcode once = curl_global_init(CURL_GLOBAL_DEFAULT);
        _easy.reset(curl_easy_init());
        _multi.reset(curl_multi_init());
        if (!_easy || !_multi) throw std::bad_alloc();
        // The headers come first, so a bad one fails before opening the file empties it. Either
        // failure has already marked the transfer as done.
        if (!AddHeaders() || !OpenFile()) return;
        SetOptions();
        curl_multi_add_handle(_multi.get(), _easy.get());
    }

    ~Transfer() {
        // The easy handle must leave the multi handle before either is cleaned up.
        curl_multi_remove_handle(_multi.get(), _easy.get());
        std::error_code ignored;
        if (_ownsFile) std::filesystem::remove(_request.File, ignored);
    }

    bool IsDone() const { return _isDone; }

    void Advance() {
        if (_isDone) return;
        int count = 0;
        if (CURLMcode code = curl_multi_perform(_multi.get(), &count); code != CURLM_OK)
            return Fail(Failure::Other, curl_multi_strerror(code));
        if (CURLMsg* end = curl_multi_info_read(_multi.get(), &count)) Finish(end->data.result);
    }

    float Share() const {
        curl_off_t now = 0, whole = 0;
        curl_easy_getinfo(_easy.get(), CURLINFO_SIZE_DOWNLOAD_T, &now);
        curl_easy_getinfo(_easy.get(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &whole);
        // The length is -1 while unknown, which gives 0; 512 bytes of 2048 give 0.25.
        return whole > 0 ? static_cast<float>(now) / static_cast<float>(whole) : 0;
    }

    Response Take() { return std::move(_response); }

private:
    template<class T>
    void Set(CURLoption option, T value) {
        curl_easy_setopt(_easy.get(), option, value);
    }

    void AddLine(const std::string& line) {
        // Appending returns the head of the same list, so the pointer is released first; otherwise
        // reset would free the list that it is given.
        _headers.reset(curl_slist_append(_headers.release(), line.c_str()));
    }

    bool AddHeaders() {
        for (const auto& [name, value] : _request.Headers) {
            // A line break would let the value begin a header of its own.
            if ((name + value).find_first_of("\r\n") != std::string::npos) {
                Fail(Failure::Other, "A header holds a line break");
                return false;
            }
            // libcurl sends a header without a value only if its line ends in a semicolon; with a
            // bare colon it would leave the header out.
            AddLine(value.empty() ? name + ";" : name + ": " + value);
        }
        return true;
    }

    bool OpenFile() {
        if (_request.File.empty()) return true;
        _file.open(_request.File, std::ios::binary);
        // A file that couldn't be opened isn't owned, so the destructor won't delete what lies at
        // that path.
        _ownsFile = _file.is_open();
        if (!_ownsFile) FailToWrite();
        return _ownsFile;
    }

    void SetOptions() {
        Set(CURLOPT_URL, _request.Url.c_str());
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_QUICK_EXIT, 1L); // or an abort would hold the frame until a name is resolved
        // Rounded up, because 0 means no limit to libcurl: 0.0004 s becomes 1 ms. Negative values
        // become 0.
        Set(CURLOPT_TIMEOUT_MS, static_cast<long>(std::ceil(std::max(_request.Timeout, 0.0) * 1000)));
        Set(CURLOPT_BUFFERSIZE, 512L << 10); // there is one read a frame
        Set(CURLOPT_EXPECT_100_TIMEOUT_MS, 0L);
        Set(CURLOPT_HTTPHEADER, _headers.get());
        Set(CURLOPT_ERRORBUFFER, _error);
        Set(CURLOPT_WRITEFUNCTION, &Receive);
        Set(CURLOPT_WRITEDATA, this);
        // An empty string turns proxies off, even one from the environment. The match must lie at
        // the first colon, so the same text later in a query doesn't count.
        if (_request.Url.find("://127.0.0.1") == _request.Url.find(':')) Set(CURLOPT_PROXY, "");
        if (_request.Method == "GET") {
            Set(CURLOPT_FOLLOWLOCATION, 1L);
            Set(CURLOPT_MAXREDIRS, 8L);
            if (_request.Url.starts_with("https:")) Set(CURLOPT_REDIR_PROTOCOLS_STR, "https");
        } else {
            // The size is given because the body may hold zero bytes. libcurl doesn't copy the
            // body, so the request must stay where it is until the transfer is gone.
            Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(_request.Body.size()));
            Set(CURLOPT_POSTFIELDS, _request.Body.data());
            // Setting the post fields implies POST; this puts the real method in its place.
            Set(CURLOPT_CUSTOMREQUEST, _request.Method.c_str());
        }
        if (const auto& key = _request.Signing) {
            // libcurl copies string options, so the temporary may go at once.
            Set(CURLOPT_AWS_SIGV4, fmt::format("aws:amz:{0}:{1}", key->Region, key->Service).c_str());
            Set(CURLOPT_USERNAME, key->AccessId.c_str());
            Set(CURLOPT_PASSWORD, key->AccessKey.c_str());
        }
    }

    static std::size_t Receive(char* bytes, std::size_t, std::size_t count, void* transfer) {
        auto& self = *static_cast<Transfer*>(transfer);
        // Any result other than count makes libcurl abort the transfer.
        if (self._ownsFile) return self._file.write(bytes, static_cast<std::streamsize>(count)) ? count : 0;
        if (self._response.Body.size() + count > MaxBodyBytes) return 0;
        self._response.Body.append(bytes, count);
        return count;
    }

    void Finish(CURLcode code) {
        long status = 0;
        curl_easy_getinfo(_easy.get(), CURLINFO_RESPONSE_CODE, &status);
        _response.Status = static_cast<int>(status);
        _isDone = true;
        // Closing flushes and may fail, so the stream is checked afterwards. A file error goes
        // before libcurl's code, which would only tell of a failed write. Only the last branch
        // gives the file up; after any failure, a 404 included, the destructor removes it.
        if (_ownsFile) _file.close();
        if (_file.fail())
            FailToWrite();
        else if (code != CURLE_OK)
            Fail(FailureOf(code), _error[0] ? _error : curl_easy_strerror(code));
        else if (!_response.IsSuccess())
            _response.Error = fmt::format("HTTP status {0}", status);
        else
            _ownsFile = false;
    }

    void FailToWrite() { Fail(Failure::File, fmt::format("{0} can't be written", _request.File.string())); }

    void Fail(Failure failure, std::string text) {
        _response.Failure = failure;
        _response.Error = std::move(text);
        _isDone = true;
    }

    template<auto Release>
    struct Deleter {
        void operator()(auto* handle) const { Release(handle); }
    };

    const Request& _request;
    Response _response;
    bool _isDone = false;
    std::ofstream _file;
    bool _ownsFile = false; ///< until it is whole
    char _error[CURL_ERROR_SIZE] = {};
    // Members are destroyed in reverse order: the easy handle goes first, then the multi handle,
    // then the headers that the easy handle points to.
    std::unique_ptr<curl_slist, Deleter<curl_slist_free_all>> _headers;
    std::unique_ptr<CURLM, Deleter<curl_multi_cleanup>> _multi;
    std::unique_ptr<CURL, Deleter<curl_easy_cleanup>> _easy;
};

} // namespace

Task<Response> Send(Request request) {
    auto transfer = std::make_unique<Transfer>(request);
    transfer->Advance();
    // The wait comes before the test, so even a transfer that failed during setup takes a frame.
    do {
        co_await MainLoop().NextFrame();
        transfer->Advance();
        if (request.Progress && !transfer->IsDone()) request.Progress(transfer->Share());
    } while (!transfer->IsDone());
    co_return transfer->Take();
}

std::string Escape(std::string_view text) {
    std::string escaped;
    for (unsigned char letter : text) {
        // Works on bytes: a space becomes %20, and a UTF-8 letter of two bytes becomes two
        // escapes. The test for 128 keeps the locale from calling higher bytes letters.
        bool isPlain = (letter < 128 && std::isalnum(letter)) || letter == '-' || letter == '.' ||
                       letter == '_' || letter == '~';
        escaped += isPlain ? std::string(1, static_cast<char>(letter)) : fmt::format("%{0:02X}", letter);
    }
    return escaped;
}

} // namespace Engine::Http
