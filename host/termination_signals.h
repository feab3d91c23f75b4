#pragma once

/// Sets a handler for the signals of Ctrl-C, the command "kill" and a closed terminal. Skips signals that are
/// ignored or already have a handler.
void VoSetTerminationSignalHandler(void (*handler)(int));
/// Ends the program through the signal's default action, so that its parent process sees which signal has
/// ended it.
void VoTerminateBySignal(int signal);
