/*
 * Prints one table row for each entry of `kVoPlugins`, combining the fixed text of its descriptor
 * with a count taken from a plug-in created for that row.
 */
#include "host/commands/commands.h"
#include "host/commands/table.h"
#include "host/plugins.h"

namespace {

void ListPlugins(const VoCommandLine&) {
    const VoHostLibrary library(VoHostLibrary::GetDefaultPath());
    VoTextTable table({"Name", "Kind", "Parameters", "Description"});
    for (const VoPluginDescriptor& descriptor : kVoPlugins) {
        // The registered name takes precedence, and the short name stands in where there is none.
        const char* name = descriptor.registeredName ? descriptor.registeredName : descriptor.shortName;
        // The descriptor isn't asked for the parameters, so each plug-in is created just to count
        // the settable ones, and goes away at the end of its round.
        const auto plugin = VoCreatePlugin(library, descriptor);
        table.AddRow({name, descriptor.isInstrument ? "instrument" : "effect",
                      std::to_string(std::ranges::count_if(plugin->GetParameters(), VoIsSettable)),
                      descriptor.description});
    }
    table.Print();
}

} // namespace

const VoCommand kVoListCommand = {
    .name = "list",
    .argumentNames = "",
    .summary = "lists the plug-ins",
    .description = "Lists the plug-ins: name, kind, number of parameters and description. In other commands, "
                   "you can type a name without \"Vo\" and without spaces, such as \"Synthesizer4NN\".",
    .run = ListPlugins,
};
