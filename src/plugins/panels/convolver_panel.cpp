/*
 * Shows the coefficients as bars behind the curve that the user draws.
 */
#include "plugins/panels/convolver_panel.h"

#include "audio/envelope/envelope_computer.h"

void VoConvolverPanel::CreateControls(VoControl& parent) {
    AddCurveEditor(parent, "shapeeditor",
                   "<name>Convolution graph</name> defines the convolution characteristics. You can achieve "
                   "various effects using this graph without any knowledge of how it technically works.",
                   &coefficientGraph_)
        .SetFormatter(VoAxis::kVertical, [](double value, int extraDecimals) {
            return VoString::FromDouble(value, 2 + extraDecimals);
        });
}

void VoConvolverPanel::UpdateCoefficientGraph() {
    const int length = plugin_.GetCoefficientCount();
    std::vector<double> coefficients(static_cast<std::size_t>(length));
    // Samples the curve in the middle of equal steps, not at its ends: a length of 4 gives the
    // positions 0.125, 0.375, 0.625 and 0.875.
    VoEnvelopeComputer(GetCurveGraph().GetData())
        .Fill(coefficients.data(), length, 0.5 / length, 1.0 / length);
    coefficientGraph_.SetValues(coefficients);
}
