#pragma once

#include <span>

/// One pointer to 32-bit samples per channel, over memory that somebody else owns.
using VoChannels = std::span<float* const>;

/// Plug-ins process as many channels; further ones pass through unchanged.
inline constexpr int kVoMostChannels = 8;
