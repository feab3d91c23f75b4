#pragma once

#include <memory>
#include <optional>
#include <string>

/// Text on the clipboard of an X server.
///
/// The server keeps no text: whoever copied one hands it to each program that asks, piece by piece when it is
/// long. A thread does that here, whatever else the program is busy with.
class VoXClipboard {
public:
    VoXClipboard();
    ~VoXClipboard();

    /// Gives the text to all who ask, until somebody copies something else. False without a server.
    bool Offer(std::string text);
    /// What was copied last, here or in any other program. Nothing when that is no text, or its program doesn't
    /// answer.
    std::optional<std::string> Take();

private:
    class Owner;
    std::unique_ptr<Owner> owner_;
};
