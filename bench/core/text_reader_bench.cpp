// Measures how fast UTF-8 text is read and written.
#include "core/encoding/text_reader.h"
#include "core/encoding/text_writer.h"
#include "core/stream/memory_stream.h"

#include <benchmark/benchmark.h>

namespace {

/// Returns 10 MB of text with lines like those of settings files. Each line contains `word`.
std::string MakeText(const std::string& word) {
    std::string text;
    // Only whole lines are appended, so the text can be slightly longer than 10 MB. The size
    // counts bytes, so a word with multi-byte characters gives fewer characters in total.
    while (text.size() < 10'000'000)
        text += "\t\t<parameter id=\"" + word + "\" value=\"0.4000\"/>\n";
    return text;
}

void ReadBlocks(benchmark::State& state, const std::string& word) {
    const std::string text = MakeText(word);
    VoMemoryStream stream;
    stream.AttachExternal(std::as_bytes(std::span(text)));
    for (auto _ : state) {
        // Each iteration reads from the start again with a new reader, so no decoding state is
        // carried over.
        stream.Seek(0);
        VoEncodedTextReader reader(stream, "utf-8");
        while (!reader.ReadBlock().empty()) {
        }
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(text.size()));
}

void WriteText(benchmark::State& state, const std::string& word) {
    // The 60 bytes are one line and the start of the next. The cut must not split a character:
    // with "feedback" the first line has 44 bytes, and the cut falls into the ASCII text before
    // the second word.
    const std::u16string line = VoString::FromUTF8(MakeText(word).substr(0, 60)).ToWide();
    for (auto _ : state) {
        VoMemoryStream stream;
        VoEncodedTextWriter writer(stream, "utf-8");
        for (int i = 0; i < 100'000; ++i)
            writer.WriteText(line);
        // Must come before GetSize, so that text still held by the writer is counted too.
        writer.Flush();
        state.SetBytesProcessed(state.bytes_processed() + stream.GetSize());
    }
}

} // namespace

BENCHMARK_CAPTURE(ReadBlocks, Ascii, "feedback");
BENCHMARK_CAPTURE(ReadBlocks, Accents, "Rückkopplung");
BENCHMARK_CAPTURE(ReadBlocks, Japanese, "フィードバック");
BENCHMARK_CAPTURE(WriteText, Ascii, "feedback");
BENCHMARK_CAPTURE(WriteText, Japanese, "フィードバック");
