// Another program, spoken to line by line. It is killed with its owner.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace Tests {

/// Lines from a file descriptor, as they come.
class LineReader {
public:
    explicit LineReader(int descriptor) : _descriptor(descriptor) {}

    /// Nothing when no whole line has come within that time, or the other end is closed.
    std::optional<std::string> Next(double seconds = 0);
    bool IsClosed() const { return _isClosed; }

private:
    int _descriptor;
    std::string _unread;
    bool _isClosed = false;
};

class Process {
public:
    /// The first word is the program. What it says as errors goes where ours go.
    explicit Process(const std::vector<std::string>& words);
    Process(const Process&) = delete;
    ~Process();

    /// Of a program that is built beside the running one.
    static std::filesystem::path Sibling(const std::string& name);

    void Tell(const std::string& line);
    /// The rest of the next line that begins so; others are passed over. Throws when none comes.
    std::string WaitForLine(std::string_view start, double seconds = 600);
    /// At once, as a power cut would. What it has said can still be read.
    void Kill();
    /// Closes its input, and gives its exit code: 128 and the number for a signal.
    int WaitForEnd();

    LineReader& Output() { return _lines; }

private:
    std::string _name;
    int _id = 0, _input = -1, _output = -1;
    LineReader _lines{-1};
    std::optional<int> _exitCode;
};

} // namespace Tests
