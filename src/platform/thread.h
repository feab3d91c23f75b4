#pragma once

/// Returns the kernel's ID of the calling thread, for `VoSetSystemThreadNiceness`.
int VoGetSystemThreadID();
/// Blocks all signals in the calling thread, except those that the thread itself causes, such as SIGSEGV, and
/// those of profilers. So the process gets signals such as SIGTERM only on threads of the host, which may be
/// waiting for them.
void VoBlockProcessSignals();
/// Sets the niceness of a thread, from -20 (most processor time) to 19 (least). Returns false if the system
/// refuses, for example because only the root user may set negative values.
bool VoSetSystemThreadNiceness(int thread, int niceness);
