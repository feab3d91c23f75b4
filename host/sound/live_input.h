#pragma once

#include "platform/file.h"

#include <cstddef>
#include <span>
#include <string>

// Live input is sound that another program, such as a recorder, sends through a pipe. Users stop the recorder
// with Ctrl-C, which sends a signal to both programs. While this program reads a pipe, signals therefore have
// these effects:
//
// 1. The first Ctrl-C doesn't end reading, so that the sender can still send its last samples. The sound ends
//    when the sender closes the pipe.
// 2. After a second Ctrl-C, "kill" or a closed terminal, reading ends within one second, even if the sender
//    continues. The time for processing and writing hardly counts. Otherwise a slow disk could use up the
//    second while a lot of sound still waits in the pipe.
// 3. A further signal terminates this program at once. Without it, the received sound is processed and saved.
//
// Some senders collect a whole recording and send it only after the first signal. If no sound has arrived
// before this signal, step 2 therefore gives the sender 30 seconds to start, and then reads its whole sound.
//
// Users may press Ctrl-C repeatedly. Therefore, a signal is ignored if it arrives within two seconds after an
// accepted one. Only "kill" and a closed terminal are accepted directly after the first Ctrl-C. Until another
// program opens a named pipe for writing, any signal terminates this program.
//
// If the user ends a recording with a signal, the exit status still reports success. If an error occurs as
// well, the program terminates by the signal, so that a shell script that has called it stops, too.

/// Returns whether `path` is a pipe. If it is, signals have the effects described above from now on.
bool VoBeginLiveInputIfPipe(const std::string& path);
/// Reads from a pipe until `buffer` is full. `readBytes` receives the number of bytes, which is smaller only
/// at the end of the sound. Set `mayHaveEnded` if the sound may be complete although the sender keeps the
/// pipe open. Half a second without data then counts as the end. Returns false if a system error occurs.
bool VoReadLiveInput(const VoSystemFile& pipe, std::span<std::byte> buffer, std::size_t& readBytes,
                     bool mayHaveEnded);
/// Terminates the program by the last signal that it received during live input. Does nothing if there was
/// none.
void VoTerminateByReceivedSignal();
