/*
 * Checks how a formatter turns typed text into a parameter value and shows it again, and which
 * error it reports for text it can't accept. The constants cover real parameters with a text
 * function or a pattern, integers, choices and switches. Each table row gets its own descriptor;
 * the formatter reads the current value through it, so a value set later appears in the next text.
 */
#include "audio/plugin/parameter_formatter.h"

#include "audio/plugin/parameter_text.h"
#include "support/expect_error.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

constexpr const char* kNames[] = {"Hard", "Soft 1", "Soft 2"};
// The numbers are minimum, maximum and initial value, here in seconds: 0.5 is shown as 500 ms.
constexpr VoParameterSpec kDelay = VoRealParameter("", "Delay", {0.0, 0.5, 0.1}, VoParameterTextTimeMS, "");
// Holds the square root of the gain: the maximum 0.8 gives 0.64, which is -3.88 dB.
constexpr VoParameterSpec kFeedback =
    VoRealParameter("", "Feedback", {0.0, 0.8, 0.4}, VoParameterTextSquaredGain, "");
// Holds the decimal logarithm of the frequency, so 1.3 to 4.3 means about 20 Hz to 20 kHz.
constexpr VoParameterSpec kCutOff =
    VoRealParameter("", "Cut-off", {1.3, 4.3, 3.0}, VoParameterTextFrequencyLog, "");
constexpr VoParameterSpec kDepth = VoRealParameter("", "Depth", {0.0, 1.0, 0.4}, VoParameterTextPercent, "");
// A value of 1 is a full turn, so 90° is 0.25.
constexpr VoParameterSpec kPhase = VoRealParameter("", "Phase", {-1.0, 1.0, 0.0}, VoParameterTextPhase, "");
// Has no text function; the pattern supplies two decimals and the unit.
constexpr VoParameterSpec kGain = VoRealParameter("", "Gain", {-24.0, 24.0, 0.0}, nullptr, "", "{0.2} dB");
constexpr VoParameterSpec kLength =
    VoIntegerParameter("", "Length", {2, 512, 16}, nullptr, "", "{0} samples");
constexpr VoParameterSpec kStages = VoIntegerParameter("", "Stages", {1, 10, 6}, nullptr, "");
constexpr VoParameterSpec kKnee = VoChoiceParameter("", "Knee", kNames, 1, "");
constexpr VoParameterSpec kLink = VoSwitchParameter("", "Link", true, "");

// Input may differ from the shown text in case, spaces, decimal comma or unit. A bare number takes
// the unit of the display, so 350 means 350 ms, or 0.35. The shown text can be coarser than the
// value: 12.5 ms is kept as 0.0125 but shown as 12 ms.
TEST(ParameterFormatter, ParsesUserInput) {
    const struct {
        const VoParameterSpec& spec;
        const char* text;
        double value;
        const char* shown;
    } cases[] = {
        {kDelay, "350 ms", 0.35, "350 ms"},
        {kDelay, " 12.5MS ", 0.0125, "12 ms"},
        {kDelay, "350", 0.35, "350 ms"},
        {kDelay, "0,35 s", 0.35, "350 ms"},
        {kFeedback, "-9 dB", std::pow(10.0, -9.0 / 40.0), "-9.00 dB"},
        {kFeedback, "silence", 0.0, "silence"},
        {kFeedback, "-inf dB", 0.0, "silence"},
        {kCutOff, "1.5 kHz", std::log10(1500.0), "1500 Hz"},
        {kCutOff, "15000", std::log10(15000.0), "15.0 kHz"},
        {kGain, "+3.25 dB", 3.25, "3.25 dB"},
        {kGain, "-.5", -0.5, "-0.50 dB"},
        {kLength, "64 samples", 64, "64 samples"},
        {kLength, "64 frames", 64, "64 samples"},
        {kLength, "64", 64, "64 samples"},
        {kPhase, "25", 0.25, "25.00%"},
        {kPhase, "-90°", -0.25, "-25.00%"},
        {kPhase, "90 degrees", 0.25, "25.00%"},
        {kStages, "10", 10, "10"},
        {kKnee, "soft 2", 2, "Soft 2"},
        {kLink, "Off", 0, "off"},
    };
    for (const auto& [spec, text, value, shown] : cases) {
        VoParameterDescriptor parameter(spec);
        const VoParameterFormatter formatter(parameter);
        const double read = formatter.Parse(VoString::FromUTF8(text));
        // The tolerance allows for rounding in powers and logarithms.
        EXPECT_NEAR(read, value, 1e-12) << text;
        // Parse only returns the value, so it has to be set before the text can show it.
        parameter.SetValue(read);
        EXPECT_EQ(formatter.GetText().ToUTF8(), shown);
    }
}

// Values outside the range are refused, not clamped. Some limits apply after conversion: 0 dB is a
// gain of 1, above the feedback's 0.64, and 0 Hz has no logarithm. The number 1e400 is too large
// for a double.
TEST(ParameterFormatter, RejectsInvalidInput) {
    const struct {
        const VoParameterSpec& spec;
        std::vector<const char*> texts;
        const char* range;
    } cases[] = {
        {kDelay, {"0.35 Hz", "abc", "", "501 ms", "-1", "nan", "350 ms 2", "1e400"}, "0.0 ms to 500 ms"},
        {kFeedback, {"50%", "0 dB", "-"}, "silence to -3.88 dB"},
        {kDepth, {"90°"}, "0.00% to 100.00%"},
        {kCutOff, {"0 Hz", "abc", "10 Hz", "1 MHz"}, "20.0 Hz to 20.0 kHz"},
        {kGain, {"25 dB", "5 ms"}, "-24.00 dB to 24.00 dB"},
        {kLength, {"16.5", "1", "513 samples", "64 s"}, "2 samples to 512 samples"},
        {kKnee, {"1", "", "Soft"}, "Hard, Soft 1 or Soft 2"},
        {kLink, {"2", "", "yes"}, "off or on"},
    };
    for (const auto& [spec, texts, range] : cases) {
        const VoParameterDescriptor parameter(spec);
        // A std::string, so that the expected message can be joined with +. For 501 ms it is:
        // Delay takes 0.0 ms to 500 ms, not "501 ms".
        for (const std::string text : texts)
            ExpectError([&] { VoParameterFormatter(parameter).Parse(VoString::FromUTF8(text)); },
                        parameter.caption.ToUTF8() + " takes " + range + ", not \"" + text + "\".",
                        kVoInvalidArgument);
    }
}

} // namespace
