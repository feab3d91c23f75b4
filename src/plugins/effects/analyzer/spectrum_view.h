#pragma once

#include "plugins/effects/analyzer/display_spectrum.h"

// These functions convert a spectrum to the graph that the analyzer shows.

/// Smooths a spectrum and amplifies its higher frequencies. `smoothing` is the smoothing radius as a fraction
/// of the display's width.
VoDisplaySpectrum VoSmoothAndTiltSpectrum(const VoDisplaySpectrum& spectrum, double smoothing,
                                          double decibelsPerOctave);

/// Replaces the points of each bar by their average. Points after the last complete bar stay unchanged.
void VoAverageWithinBars(VoDisplaySpectrum& spectrum, int pointsPerBar);

/// Converts amplitudes to heights in the graph: 0 for -60 dB and below, 1 for 0 dB. `gain` is applied first.
void VoConvertToGraphHeights(VoDisplaySpectrum& spectrum, double gain);
