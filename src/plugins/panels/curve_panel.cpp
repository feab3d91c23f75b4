#include "plugins/panels/curve_panel.h"

#include "audio/envelope/envelope_computer.h"
#include "audio/envelope/envelope_hint.h"
#include "core/text/translation.h"
#include "data/values/unit_text.h"

VoCurvePanel::VoCurvePanel(VoCurvePlugin& plugin) : VoSettingsPanel(plugin), plugin_(plugin) {
    Connect(curve_.GetChangeEvent(), [this] {
        Edit([this] { plugin_.SetCurve(curve_.GetData()); });
        OnDrawn();
    });
}

VoGraphEditor& VoCurvePanel::AddEditor(VoControl& parent, const VoString& name, const VoString& help,
                                       VoGraph* behind) {
    auto& editor = parent.Add<VoGraphEditor>(name);
    if (behind)
        editor.AddGraph(*behind);
    editor.AddGraph(curve_);
    editor.SetRanges(curve_.GetRangeX(), curve_.GetRangeY());
    editor.SetHelp(VoTranslate(help));
    editor.SetMinimalClientSize({400, 240});
    parent.SetClientControl(&editor);
    return editor;
}

void VoWaveShaperPanel::Build(VoControl& parent) {
    GetCurve().getPointText = VoTransferPointHint;
    VoGraphEditor& editor =
        AddEditor(parent, "shapeeditor",
                  "<name>Signal graph</name> defines the wave shaping envelope. On the X axis you can read "
                  "source signal values and corresponding Y ones are the results.");
    for (const VoAxis axis : {VoAxis::kHorizontal, VoAxis::kVertical}) {
        editor.SetFormatter(axis, VoGraphTextPowerVolume);
        editor.SetAxisRenderer(axis, decibels_);
    }
}

void VoConvolverPanel::Build(VoControl& parent) {
    AddEditor(parent, "shapeeditor",
              "<name>Convolution graph</name> defines the convolution characteristics. You can achieve "
              "various effect using this graph without any knowledge of how it technically works.",
              &weights_)
        .SetFormatter(VoAxis::kVertical, [](double value, int moreDecimals) {
            return VoString::FromDouble(value, 2 + moreDecimals);
        });
}

void VoConvolverPanel::ShowWeights() {
    const int length = plugin_.GetLength();
    std::vector<double> weights(static_cast<std::size_t>(length));
    VoEnvelopeComputer(GetCurve().GetData()).Fill(weights.data(), length, 0.5 / length, 1.0 / length);
    weights_.SetValues(weights);
}

void VoGraphicalEqualizerPanel::Build(VoControl& parent) {
    GetCurve().getPointText = VoResponsePointHint;
    GetCurve().baseline = 1; // what is above gets louder, what is below softer
    VoGraphEditor& editor = AddEditor(parent, "frequencyresponse",
                                      "<name>Frequency response graph</name> defines how much are certain "
                                      "frequencies affected by the effect.");
    editor.SetFormatter(VoAxis::kHorizontal, VoFrequencyLogText);
    editor.SetFormatter(VoAxis::kVertical, VoGraphTextPowerVolume);
}
