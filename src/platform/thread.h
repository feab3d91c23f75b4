#pragma once

/// Returns the kernel's ID of the calling thread, for `VoSetSystemThreadNiceness`.
int VoGetSystemThreadID();
/// Sets the niceness of a thread, from -20 (most processor time) to 19 (least). Returns false if the system
/// refuses, for example because only the root user may set negative values.
bool VoSetSystemThreadNiceness(int thread, int niceness);
