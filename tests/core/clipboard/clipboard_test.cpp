/*
 * Checks that the clipboard holds data in a single format, that text and streams come back as they
 * were stored, and how text bytes from a host are decoded. The first test installs no host. The
 * second puts a TestHost in place, whose bytes it changes between reads, so that GetText has to
 * decode whatever the host delivers.
 */
#include "core/clipboard/clipboard.h"
#include "core/module/host_interface.h"
#include "support/expect_error.h"
#include "support/stream_text.h"

namespace {

/// A host whose clipboard always contains `text_`. Writing to the clipboard fails.
class TestHost final : public VoWindowsConfiguration, public VoHostClipboard {
public:
    // Registers the host globally until the destructor clears it again, so the object has to live
    // through all clipboard calls that should reach it.
    TestHost() { VoSetWindowsConfiguration(this); }
    ~TestHost() override { VoSetWindowsConfiguration(nullptr); }

    VoEmulatedSynchronizer& GetGuiLock() override { std::abort(); }
    VoHostClipboard* GetClipboard() override { return this; }

    std::uint32_t RegisterFormat(const VoString&) override { return 77; }
    bool Write(std::uint32_t, std::span<const std::byte>) override { return false; }
    bool Read(std::uint32_t format, VoByteBuffer& bytes) override {
        const auto content = ToBytes(text_);
        bytes.assign(content.begin(), content.end());
        return format == kVoClipboardText;
    }

    std::string text_;
};

} // namespace

TEST(Clipboard, HoldsDataInOneFormatAtATime) {
    const VoString text = VoString::FromWide(u"Größe \x97F3");
    VoClipboard::SetText(text);
    EXPECT_EQ(VoClipboard::GetText(), text);

    const std::uint32_t format = VoRegisterClipboardFormat("VoAnalyzerSpectrum");
    EXPECT_EQ(VoRegisterClipboardFormat("VoAnalyzerSpectrum"), format);
    EXPECT_NE(VoRegisterClipboardFormat("vomixersource"), format);
    VoClipboard::SetData(VoMemoryStream(), format); // doesn't change the clipboard
    EXPECT_EQ(VoClipboard::GetText(), text);

    VoClipboard::SetData(MakeStream("<Spectrum/>"), format);
    // The old content and the position 2 show that GetData replaces the whole stream and rewinds
    // it.
    VoMemoryStream pasted = MakeStream("old");
    pasted.Seek(2);
    VoClipboard::GetData(format, pasted);
    EXPECT_EQ(GetStreamText(pasted), "<Spectrum/>");
    EXPECT_EQ(pasted.GetPosition(), 0);
    ExpectError([] { VoClipboard::GetText(); }, "No data present in clipboard. ");
}

TEST(Clipboard, DecodesTextWithoutTerminator) {
    TestHost host;
    EXPECT_EQ(VoRegisterClipboardFormat("any"), 77u);
    // The bytes are UTF-16 with the low byte first. Of "a\0b\0c", the odd fifth byte is dropped.
    // In the second text, the zero unit after "a" ends the text, so "b" isn't returned.
    for (const auto& [bytes, text] :
         {std::pair{std::string("a\0b\0c", 5), "ab"}, {std::string("a\0\0\0b\0", 6), "a"}, {"", ""}}) {
        host.text_ = bytes;
        EXPECT_EQ(VoClipboard::GetText().ToUTF8(), text);
    }
    ExpectError([] { VoClipboard::SetText("a"); }, "Error accessing clipboard. ");
}
