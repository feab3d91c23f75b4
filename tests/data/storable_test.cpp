/*
 * Checks that an object stores its text in the attribute that has its name, or in "value" while it
 * has no name, and that loading from an item without that attribute resets the object.
 */
#include "data/storable.h"

#include <gtest/gtest.h>

namespace {

class Label : public VoStorable {
public:
    explicit Label(const VoString& text) : text_(text) {}
    VoString GetText() const override { return text_; }
    void SetText(const VoString& text) override { text_ = text; }
    bool Reset() override {
        text_ = "default";
        return true;
    }

private:
    VoString text_;
};

} // namespace

TEST(Storable, IsSavedInOneAttributeAndResetWithoutIt) {
    VoXMLItem item("settings");
    Label("first").Save(item);
    Label gain("second");
    gain.Save(item);
    EXPECT_EQ(item.GetAttribute("value").ToUTF8(), "second");

    gain.SetName("gain");
    gain.Load(item);
    EXPECT_EQ(gain.GetText().ToUTF8(), "default");
    // The object is named "gain", so attribute names are found whatever their case.
    item.SetAttribute("GAIN", "loud");
    gain.Load(item);
    EXPECT_EQ(gain.GetText().ToUTF8(), "loud");
    gain.Save(item);
    // Saving has replaced "GAIN" instead of adding "gain" to it; the other attribute is "value".
    EXPECT_EQ(item.GetAttributes().size(), 2U);
}
