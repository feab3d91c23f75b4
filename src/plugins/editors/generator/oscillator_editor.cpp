/*
 * Builds the controls for one oscillator: a panel with trackers for length and starting phase, and
 * below it a graph for the frequency over time. Control names are made from `typeName`, while the
 * texts that the user reads are made from `name`.
 */
#include "plugins/editors/generator/oscillator_editor.h"

#include "core/text/formatter.h"
#include "core/text/translation.h"
#include "data/values/value_kinds.h"
#include "gui/editors/graph_editor.h"
#include "plugins/editors/bound_value.h"
#include "plugins/editors/generator/noise_editor.h"

void VoOscillatorEditor::Build(VoControl& parent) {
    auto& panel = Keep(parent.Add<VoPanel>(source_.typeName + "trackerpanel", false));
    panel.Hints().ratio.y = 0;
    VoAddLengthTracker(panel, source_);
    // The translated text brings its own leading space, as it is appended directly to the name.
    const VoString phase = source_.name + VoTranslate(" phase");
    VoAddGeneratorTracker(panel, source_, phase, "phase", VoBindValue(VoValuePercents(), source_.phase),
                          VoFormat(VoTranslate("<name>{0}</name> defines initial oscillator phase."), phase));
    // Comes after both trackers, so that the size takes them into account.
    panel.AdaptSize();

    auto& frequency = Keep(parent.Add<VoGraphEditor>(source_.typeName + "freqgraph"));
    const VoString caption = VoFormat(VoTranslate("{0} frequency"), source_.name);
    frequency.SetLabels(VoAxis::kHorizontal, false);
    frequency.SetMinimalClientSize({0, 150});
    frequency.SetCaption(caption, VoCaptionType::kSmall);
    frequency.SetFormatter(VoAxis::kVertical, [](double pitch) { return VoFrequencyLogText(pitch); });
    frequency.SetHelp(VoFormat(VoTranslate("<name>{0} graph</name> defines output frequency envelope of "
                                           "<reference>{1}</reference>."),
                               caption, source_.name));
}
