#pragma once

#include "audio/dsp/sample_buffer.h"
#include "host/command_line.h"
#include "host/library.h"
#include "plugins/plugin_table.h"

/// The plug-in of that registered or short name, in any letter case. Raises for an unknown one.
const VoPluginListing& VoFindPlugin(const std::string& name);
/// A new instance of it.
std::unique_ptr<VoHostPlugin> VoCreatePlugin(const VoHostLibrary& library, const VoPluginListing& listing);

/// Sends a sound through an effect, in blocks and in place.
void VoProcessSound(VoHostPlugin& effect, VoChannels sound, int sampleRate, int block);

/// Lets an instrument play one voice, up to and including the block that ends it. Raises when it has nothing
/// to play.
///
/// `isInTime` renders no faster than one would listen. The multisampler needs that: it loads the rest of long
/// recordings while their first seconds sound.
VoSampleBuffer VoPlayVoice(VoHostPlugin& instrument, const VoCommandLine& options, bool isInTime = false);
