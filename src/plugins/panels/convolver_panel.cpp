#include "plugins/panels/convolver_panel.h"

#include "audio/envelope/envelope_computer.h"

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
