#pragma once

/// The gains for panning a stereo signal: one for each pair of an input and an output.
///
/// A pan of -1 sends both inputs to the first output, and 1 sends both to the second output. 0 leaves both
/// channels unchanged.
///
/// The gains aren't normalized. A mono signal on both inputs therefore gets twice as loud when it is panned
/// fully to one side.
struct VoPanMatrix {
    VoPanMatrix(float gain, float pan)
        : in0ToOut0(pan < 0 ? gain : gain * (1 - pan)), in1ToOut0(pan < 0 ? -gain * pan : 0),
          in0ToOut1(pan < 0 ? 0 : gain * pan), in1ToOut1(pan < 0 ? gain * (1 + pan) : gain) {}

    float ComputeOutput0(float in0, float in1) const { return in0ToOut0 * in0 + in1ToOut0 * in1; }
    float ComputeOutput1(float in0, float in1) const { return in0ToOut1 * in0 + in1ToOut1 * in1; }

    float in0ToOut0, in1ToOut0, in0ToOut1, in1ToOut1;
};
