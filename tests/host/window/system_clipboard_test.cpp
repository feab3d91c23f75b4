#include "host/window/system_clipboard.h"

#include <gtest/gtest.h>

TEST(SystemClipboard, CarriesDocumentsAsTextsThatNameTheirFormat) {
    const std::string document = "<color value=\"ff0000ff\"/>\n";
    const std::string text = VoMarkDocument(document, "vocolor");
    EXPECT_EQ(VoFindDocument(text, "vocolor"), document);
    EXPECT_EQ(VoFindDocument(text + "\r\n ", "vocolor"), document) << "back from a letter";
    EXPECT_EQ(VoFindDocument(text, "vomixersource"), std::nullopt);
    EXPECT_EQ(VoFindDocument("", "vocolor"), std::nullopt);
}
