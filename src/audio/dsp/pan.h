#pragma once

/// Moves a stereo signal between the speakers: how much each output takes of each input.
///
/// A pan of -1 puts both inputs into the first output, 1 both into the second, 0 leaves each where it is;
/// nothing gets quieter on its way, so a signal that is on both inputs comes out twice as loud on one side.
struct VoPanMatrix {
    VoPanMatrix(float gain, float pan)
        : in0ToOut0(pan < 0 ? gain : gain * (1 - pan)), in1ToOut0(pan < 0 ? -gain * pan : 0),
          in0ToOut1(pan < 0 ? 0 : gain * pan), in1ToOut1(pan < 0 ? gain * (1 + pan) : gain) {}

    float Out0(float in0, float in1) const { return in0ToOut0 * in0 + in1ToOut0 * in1; }
    float Out1(float in0, float in1) const { return in0ToOut1 * in0 + in1ToOut1 * in1; }

    float in0ToOut0, in1ToOut0, in0ToOut1, in1ToOut1;
};
