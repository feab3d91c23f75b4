#pragma once

#include "audio/plugin/panel.h"

/// Creates the panel of a plug-in. Returns null if the plug-in has only parameters, because the host displays
/// parameters itself.
std::unique_ptr<VoPluginPanel> VoCreatePluginPanel(VoPlugin& plugin);
