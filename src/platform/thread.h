#pragma once

/// The system's number of the calling thread.
int VoGetSystemThread();
/// Niceness from -20 (most time) to 19 (least). False when the system refuses, as it does to users who ask
/// for more than their share.
bool VoSetSystemThreadNiceness(int thread, int niceness);
