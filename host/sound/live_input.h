#pragma once

#include "platform/file.h"

#include <cstddef>
#include <span>
#include <string>

// Whoever records ends the recorder by Ctrl-C, which reaches this program, too. Where it reads a pipe, signals therefore end
// only the sound:
//
// 1. Ctrl-C lets the sender bring the last that it has. The sound ends with it.
// 2. A further one, "kill" or a closed terminal ends a sound whose sender goes on all the same: a second later no more is read.
//    A disk or a player that takes its time makes it longer, for much may still wait in a chain.
//    One that hasn't begun has half a minute to do so, and then comes whole: another program may have collected it.
// 3. What came is processed and saved. Whoever can't wait for that ends the program by yet another one.
//
// Mashed keys count once: a further Ctrl-C comes more than two seconds after the last one that counted. Until a named pipe has
// its sender, who may never come, any signal ends the program.
//
// A recording was to end like that, and the program succeeds. Where something failed it goes by the signal in the end, so that
// a script with more of the same ends, too.

/// Whether a sound comes from a pipe. From then on signals do what is said above.
bool VoBeginLiveSound(const std::string& path);
/// The next bytes of a pipe; `count` receives fewer than asked only at the end of the sound. Where it may be over, half a second
/// without more is its end: its sender may keep the pipe open. Answers false when the system refuses.
bool VoReadLiveSound(const VoSystemFile& pipe, std::span<std::byte> buffer, std::size_t& count,
                     bool mayBeOver);
/// By the signal that it got meanwhile; returns if there was none.
void VoEndAsTheSoundDid();
