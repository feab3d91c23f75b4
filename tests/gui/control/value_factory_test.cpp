/*
 * Checks that values made from an XML type name start with the expected text and position, and
 * that their texts can be parsed back. Both tests build their values through one helper, which
 * wraps a type name into an XML item for the factory. An unknown name and a missing one are told
 * apart: the first gives null, the second an exception.
 */
#include "gui/control/value_factory.h"

#include "core/error/exception.h"

#include <gtest/gtest.h>

namespace {

std::unique_ptr<VoValue> Create(const char* type) {
    VoXMLItem item("value");
    item.SetAttribute("type", VoString::FromLiteral(type));
    return VoCreateValue(item);
}

} // namespace

TEST(ValueFactory, EveryTypeParsesItsDisplayText) {
    for (const char* type : {"int32",
                             "int64",
                             "int16",
                             "float",
                             "double",
                             "stepdouble",
                             "percents",
                             "frequency",
                             "volume",
                             "panorama",
                             "pitch",
                             "timems",
                             "stdicon",
                             "stdbitmap",
                             "stdcursor",
                             "stdfont",
                             "stdcolor",
                             "horizontalobjectlayout",
                             "verticalobjectlayout",
                             "language",
                             "country",
                             "threadpriority",
                             "controltype",
                             "captiontype",
                             "modalvalue",
                             "checkboxstate"}) {
        const auto value = Create(type);
        for (int i = 0; i <= 1000; ++i) {
            // Displayed numbers may be rounded. Parsing a displayed text must give the same text again.
            value->SetNormalized(i / 1000.0);
            // This first pass settles the value on what its text can express, so rounding is
            // already done when the reference text is taken.
            value->SetDisplayText(value->GetDisplayText());
            const VoString text = value->GetDisplayText();
            // Moves the value to the far end, 1.0 for the lower half and 0.0 for the upper, so
            // that a parser that ignores its input cannot pass by leaving the value unchanged.
            value->SetNormalized(i < 500 ? 1.0 : 0.0);
            value->SetDisplayText(text);
            // The assertion ends the whole test at the first mismatch, so later types are not
            // tried.
            ASSERT_EQ(value->GetDisplayText().ToUTF8(), text.ToUTF8()) << type;
        }
    }
}

TEST(ValueFactory, CreatesValuesByTypeName) {
    // The position is the normalized one from 0 to 1. The entry in capitals shows that the case of
    // a type name does not matter.
    const struct {
        const char* type;
        const char* text;
        double position;
    } cases[] = {
        {"int", "0", 0.0},          {"INT32", "0", 0.0},         {"double", "0.0000", 0.0},
        {"volume", "0.00 dB", 1.0}, {"panorama", "center", 0.5}, {"timems", "1000 ms", 1.0},
        {"pitch", "+1.00", 0.2},    {"stdicon", "left", 0.0},    {"country", "Default", 0.0},
    };
    for (const auto& [type, text, position] : cases) {
        const auto value = Create(type);
        // Has to be an assertion, because the next lines dereference the pointer.
        ASSERT_TRUE(value) << type;
        EXPECT_EQ(value->GetDisplayText().ToUTF8(), text);
        EXPECT_DOUBLE_EQ(value->GetNormalized(), position);
    }
    EXPECT_FALSE(Create("knob"));
    EXPECT_THROW(VoCreateValue(VoXMLItem("value")), VoException);
}
