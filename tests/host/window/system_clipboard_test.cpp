/*
 * Checks that a document survives having a format name appended and removed again, and that a text
 * without the expected name yields no document.
 */
#include "host/window/system_clipboard.h"

#include <gtest/gtest.h>

TEST(SystemClipboard, StoresDocumentsAsTextWithTheNameOfTheirFormat) {
    const std::string document = "<color value=\"ff0000ff\"/>\n";
    const std::string text = VoAppendFormatName(document, "vocolor");
    EXPECT_EQ(VoRemoveFormatName(text, "vocolor"), document);
    EXPECT_EQ(VoRemoveFormatName(text + "\r\n ", "vocolor"), document)
        << "an e-mail program may have added white space";
    EXPECT_EQ(VoRemoveFormatName(text, "vomixersource"), std::nullopt);
    EXPECT_EQ(VoRemoveFormatName("", "vocolor"), std::nullopt);
}
