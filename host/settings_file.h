#pragma once

#include "data/xml/item.h"
#include "host/library.h"

/// Loads an XML document. If the document has an error, throws an exception with the file name and the line,
/// such as "window.xml:12: …".
VoXMLItem VoLoadXMLDocument(const VoString& path, VoXMLLineNumbers& lineNumbers);

/// Throws if settings can't be saved under this path. Call this function before the user starts to work, so
/// that no work is lost.
void VoValidateSettingsOutputFile(const VoString& path);
/// Loads the settings of a plug-in from a file. Throws if the file has the settings of another plug-in, or no
/// settings at all.
void VoLoadSettingsFile(VoHostPlugin& plugin, const VoString& pluginName, const VoString& path);
/// Saves the settings of a plug-in together with its name, so that they can't be loaded into another plug-in.
void VoSaveSettingsFile(VoHostPlugin& plugin, const VoString& pluginName, const VoString& path);
