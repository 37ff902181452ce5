/*
 * Starts a child program with its standard input and output tied to this process, and exchanges
 * lines with it. The constructor forks and keeps one end of each channel; Tell writes to the
 * input, while WaitForLine draws on the LineReader that buffers the output. Kill and the
 * destructor both lead to WaitForEnd, which reaps the child once and keeps its exit code for later
 * calls.
 */
#include "tests/support/process.h"

#include <csignal>

#include <fcntl.h>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Tests {

using Clock = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;

std::optional<std::string> LineReader::Next(double seconds) {
    const auto end = Clock::now() + Seconds(seconds);
    while (_unread.find('\n') == _unread.npos) {
        pollfd wait{_descriptor, POLLIN};
        // A time that has run out becomes 0, so poll still takes what has already arrived; a
        // negative number would make it wait forever.
        int milliseconds = std::max(0, static_cast<int>(Seconds(end - Clock::now()).count() * 1000));
        if (_isClosed || poll(&wait, 1, milliseconds) <= 0) return std::nullopt;
        char bytes[4096];
        ssize_t count = read(_descriptor, bytes, sizeof bytes);
        _isClosed = count <= 0;
        _unread.append(bytes, _isClosed ? 0 : count);
    }
    std::string line = _unread.substr(0, _unread.find('\n'));
    _unread.erase(0, line.size() + 1);
    return line;
}

Process::Process(const std::vector<std::string>& words) : _name(words.at(0)) {
    // The input is a socket, since writing to a dead one can be had without a signal.
    int in[2], out[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, in) != 0 || pipe2(out, O_CLOEXEC) != 0)
        throw std::runtime_error("no pipes for " + _name);
    std::vector<char*> arguments;
    for (const std::string& word : words)
        arguments.push_back(const_cast<char*>(word.c_str()));
    arguments.push_back(nullptr);

    _id = fork();
    if (_id < 0) throw std::runtime_error("no process for " + _name);
    if (_id == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        // dup2 leaves the close-on-exec flag off the copies, so these two outlive execv while the
        // descriptors made above close.
        dup2(in[0], STDIN_FILENO);
        dup2(out[1], STDOUT_FILENO);
        execv(arguments[0], arguments.data());
        _exit(127);
    }
    close(in[0]);
    // With this end left open here, the child's death would never show as the end of its output.
    close(out[1]);
    _input = in[1];
    _lines = LineReader(_output = out[0]);
}

Process::~Process() {
    Kill();
    close(_input);
    close(_output);
}

std::filesystem::path Process::Sibling(const std::string& name) {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path() / name;
}

void Process::Tell(const std::string& line) {
    std::string text = line + '\n';
    if (send(_input, text.data(), text.size(), MSG_NOSIGNAL) < 0)
        throw std::runtime_error(fmt::format("{0} doesn't hear \"{1}\"", _name, line));
}

std::string Process::WaitForLine(std::string_view start, double seconds) {
    while (std::optional<std::string> line = _lines.Next(seconds))
        if (line->starts_with(start)) return line->substr(start.size());
    throw std::runtime_error(fmt::format("{0} hasn't said \"{1}\"", _name, start));
}

void Process::Kill() {
    // The id of a reaped child may already belong to another process, so it gets no signal.
    if (!_exitCode) kill(_id, SIGKILL);
    WaitForEnd();
}

int Process::WaitForEnd() {
    if (_exitCode) return *_exitCode;
    shutdown(_input, SHUT_WR);
    int status = 0;
    waitpid(_id, &status, 0);
    return _exitCode.emplace(WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status));
}

} // namespace Tests
