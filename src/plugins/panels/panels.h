#pragma once

#include "audio/plugin/panel.h"

/// The panel of a plug-in of this library; null when the host's controls for its parameters show all there is.
std::unique_ptr<VoPluginPanel> VoMakePluginPanel(VoPlugin& plugin);
