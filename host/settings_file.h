#pragma once

#include "data/xml/item.h"
#include "host/library.h"

/// Reads a document. What is wrong in it is raised with its place: "window.xml:12: …".
VoXMLItem VoLoadDocument(const VoString& path, VoXMLLines& lines);

/// Gives a plug-in the settings of a file. Raises for those of another plug-in, which is asked for by its name.
void VoLoadSettingsFile(VoHostPlugin& plugin, const VoString& name, const VoString& path);
/// Saves the settings of a plug-in, with its name.
void VoSaveSettingsFile(VoHostPlugin& plugin, const VoString& name, const VoString& path);
