#pragma once

#include "plugins/effects/analyzer/display_spectrum.h"

// How the analyser turns spectra into graphs.

/// Lets neighbours flow into each other, and raises higher frequencies by `slope` dB per octave. `smoothing` is
/// how far a point reaches, as a fraction of the width.
VoDisplaySpectrum VoShapeSpectrum(const VoDisplaySpectrum& spectrum, double smoothing, double slope);

/// Gives as many neighbours as make one bar their mean; what is left at the end stays as it is.
void VoGroupIntoBars(VoDisplaySpectrum& spectrum, int barWidth);

/// Turns amplitudes into the heights at which they are drawn: 0 is -60 dB and less, 1 is 0 dB.
void VoScaleToHeights(VoDisplaySpectrum& spectrum, double gain);
