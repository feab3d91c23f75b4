#pragma once

#include <string>
#include <thread>

/// Tells the user something on the standard error. Any thread may do so.
void VoTell(const std::string& text);
/// Whether that is written by now. A terminal that Ctrl-S holds takes nothing.
bool VoIsAllTold();
void VoWaitUntilTold();

/// As long as this is there, nobody who tells something waits for it to be written; in the end this does.
class VoMessageThread {
public:
    VoMessageThread();
    ~VoMessageThread();
    VoMessageThread(const VoMessageThread&) = delete;
    VoMessageThread& operator=(const VoMessageThread&) = delete;

private:
    std::thread thread_;
};
