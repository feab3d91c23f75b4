#pragma once

#include "data/xml/item.h"
#include "host/library.h"

/// Reads a document. What is wrong in it is raised with its place: "window.xml:12: …".
VoXMLItem VoLoadDocument(const VoString& path, VoXMLLines& lines);

/// Raises what speaks against saving settings there, before somebody has worked on them.
void VoCheckSettingsFile(const VoString& path);
/// Gives the plug-in of that name the settings of a file. Raises for those that are known to be another's.
void VoLoadSettingsFile(VoHostPlugin& plugin, const VoString& name, const VoString& path);
/// Saves the settings of a plug-in, with its name.
void VoSaveSettingsFile(VoHostPlugin& plugin, const VoString& name, const VoString& path);
