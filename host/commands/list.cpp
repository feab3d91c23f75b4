#include "host/commands/commands.h"
#include "host/commands/table.h"
#include "host/plugins.h"

namespace {

void ListPlugins(const VoCommandLine&) {
    const VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    VoTextTable table;
    for (const VoPluginListing& listing : kVoPlugins) {
        const char* name = listing.registeredName ? listing.registeredName : listing.shortName;
        const auto plugin = VoCreatePlugin(library, listing);
        table.AddRow({name, listing.isInstrument ? "instrument" : "effect",
                      std::to_string(std::ranges::count_if(plugin->GetParameters(), VoHoldsValue)),
                      listing.description});
    }
    table.Print();
}

} // namespace

const VoCommand kVoListCommand = {
    "list", "", "the plug-ins: name, kind, number of parameters, description", {}, ListPlugins};
