// needs: libxml-2.0
// Measures how fast XML documents are read and written, and how fast libxml2 reads the same document.
#include "core/stream/memory_stream.h"
#include "data/xml/item.h"

#include <benchmark/benchmark.h>
#include <libxml/parser.h>

namespace {

/// Returns a document of about 10 MB: 2200 presets, each with an envelope of 50 points.
const VoXMLItem& GetSettings() {
    // Built on the first call and then shared, so that the reading and writing benchmarks work
    // with the same 110,000 points.
    static const VoXMLItem settings = [] {
        VoXMLItem root("presets");
        for (int number = 0; number < 2200; ++number) {
            // Each reference is last used before its parent gets another sub-item. Keep this
            // order, so that the code does not depend on references staying valid when items are
            // appended.
            VoXMLItem& preset = root.AppendSubItem("preset");
            // The ampersand has to be escaped in XML, so writing and reading the names includes
            // that work.
            preset.SetAttribute("name", "Warm & wide " + VoString::FromInt64(number));
            preset.SetNumber("feedback", number / 2200.0);
            preset.AppendSubItem("description")
                .SetText("What the preset was made for, in a sentence or two.");
            VoXMLItem& envelope = preset.AppendSubItem("envelope");
            for (int x = 0; x < 50; ++x) {
                VoXMLItem& point = envelope.AppendSubItem("Point");
                point.SetNumber("x", x / 50.0);
                // Gives varied values from 0 to 0.999. For example, x = 7 and number = 300 give
                // 2100 % 1000 = 100, and so 0.1.
                point.SetNumber("y", (x * number % 1000) / 1000.0);
                point.SetAttribute("Type", "Mode 2");
                point.SetInteger("Flags", 12);
                point.SetAttribute("SmoothingType", "Mode 1");
            }
        }
        return root;
    }();
    return settings;
}

const VoByteBuffer& GetDocument() {
    // The static buffer keeps the bytes in place for both readers, which get the same document.
    static const VoByteBuffer document = [] {
        VoMemoryStream stream;
        GetSettings().Write(stream);
        return stream.GetBlock();
    }();
    return document;
}

void ReportSpeed(benchmark::State& state) {
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * GetDocument().size()));
}

void ReadDocument(benchmark::State& state) {
    VoMemoryStream stream;
    stream.AttachExternal(GetDocument());
    for (auto _ : state) {
        // The previous iteration has left the stream at the end of the document.
        stream.Seek(0);
        VoXMLItem root;
        root.LoadFromStream(stream);
        benchmark::DoNotOptimize(root.GetSubItems().data());
    }
    ReportSpeed(state);
}
BENCHMARK(ReadDocument)->Unit(benchmark::kMillisecond);

void ReadDocumentByLibxml2(benchmark::State& state) {
    const auto* text = reinterpret_cast<const char*>(GetDocument().data());
    for (auto _ : state) {
        // XML_PARSE_NOBLANKS drops text nodes that consist only of white space, such as
        // indentation. The tree is freed inside the loop, just as the destructor of `root` is part
        // of the time in ReadDocument.
        xmlDoc* root =
            xmlReadMemory(text, static_cast<int>(GetDocument().size()), nullptr, nullptr, XML_PARSE_NOBLANKS);
        benchmark::DoNotOptimize(root);
        xmlFreeDoc(root);
    }
    ReportSpeed(state);
}
BENCHMARK(ReadDocumentByLibxml2)->Unit(benchmark::kMillisecond);

void WriteDocument(benchmark::State& state) {
    for (auto _ : state) {
        // A new stream for each iteration makes the allocation of its memory part of the measured
        // time.
        VoMemoryStream stream;
        GetSettings().Write(stream);
        benchmark::DoNotOptimize(stream.GetBytes().data());
    }
    ReportSpeed(state);
}
BENCHMARK(WriteDocument)->Unit(benchmark::kMillisecond);

} // namespace
