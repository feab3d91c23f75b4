/*
 * Builds a captioned panel with check boxes and sliders that write directly into the settings of a
 * band-pass filter. Two local helpers create the controls, and each edit also fires the filter's
 * changed event, which the check boxes forward here and the sliders through VoAddGeneratorSlider.
 */
#include "plugins/panels/generator/band_pass_editor.h"

#include "core/text/formatter.h"
#include "core/text/translation.h"
#include "data/values/value_kinds.h"
#include "gui/controls/check_box.h"
#include "gui/layout/grid.h"
#include "plugins/panels/bound_value.h"

void VoBandPassEditor::CreateControls(VoControl& parent) {
    const VoString source = filter_.GetDescription();
    const VoString caption = source + " " + filter_.name;
    // Only the panel is registered, since the controls inside it are hidden and shown along with
    // it.
    auto& panel = RegisterControl(parent.Add<VoPanel>(filter_.typeName + "trackerpanel"));
    panel.GetLayoutHints().stretchFactor.y = 0;
    panel.SetCaption(caption, VoCaptionType::kSmall);
    panel.SetHelp(VoFormat(VoTranslate("<name>{0} panel</name> provides parameters of the band-pass filter."),
                           caption));
    auto& grid = panel.AddLayout<VoLayoutGrid>(2);

    // The check box still uses `state` after this function has returned, so it must refer to a
    // setting of the filter and not to a local variable. `help` is translated before the source
    // replaces {0}, so the translation is looked up by the fixed text.
    const auto addCheckBox = [&](const VoString& name, const VoString& text, std::int32_t& state,
                                 const VoString& help) {
        auto& checkBox =
            panel.Add<VoCheckBox>(filter_.typeName + name, text, VoValueSource<int>::FromVariable(state));
        checkBox.SetHelp(VoFormat(VoTranslate(help), source));
        VoForwardNotification(checkBox.GetChangeEvent(), filter_.changed);
        grid.PlaceRow(checkBox);
    };
    // Here the name comes before the label, while VoAddGeneratorSlider expects the label first.
    // Both have the same type, so the compiler wouldn't notice a mix-up.
    const auto addSlider = [&](const VoString& name, const VoString& label, std::shared_ptr<VoValue> value,
                               const VoString& help) {
        VoAddGeneratorSlider(panel, filter_, label, name, std::move(value), VoTranslate(help));
    };
    VoBandPassAudioFilter::Settings& settings = filter_.settings;
    addCheckBox("hpenable", "HP enable", settings.highPassEnabled,
                "<name>HP enable checkbox</name> enables or disables high-pass filter for "
                "<reference>{0}</reference>.");
    addSlider("HPcutoff", "HP cut-off", VoBindValue(VoValueFrequency(1000.0), settings.highPassCutOff),
              "<name>HP cut-off</name> defines high-pass filter cut-off frequency.");
    addCheckBox("lpenable", "LP enable", settings.lowPassEnabled,
                "<name>LP enable checkbox</name> enables or disables low-pass filter for "
                "<reference>{0}</reference>.");
    addSlider("LPcutoff", "LP cut-off", VoBindValue(VoValueFrequency(2000.0), settings.lowPassCutOff),
              "<name>LP cut-off</name> defines low-pass filter cut-off frequency.");
    addSlider("resonance", "Resonance", VoBindValue(VoValuePercents(0.5), settings.resonance),
              "<name>Resonance</name> defines band-pass filter resonance. Note that high values amplify the "
              "cut-off frequencies a lot.");
    panel.AdaptSize();
}
