#pragma once

#include "host/plugins.h"
#include "host/sound/wave_writer.h"
#include "support/environment.h"
#include "support/temporary_folder.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

/// Where the library looks for "Samples", "SubSampleLibraries" and "MultiSamples" while the test runs, and
/// for the user's own samples in "own".
class SoundFolder : public VoTemporaryFolder {
public:
    SoundFolder() {
        WriteWholeFile(*this / "VoAudioPluginsConfiguration.cfg",
                       "<Settings GlobalPath=\"" + GetPath().string() + "\" SamplePathCustom=\"" +
                           (*this / "own").string() + "\"/>");
    }

    /// `name` is the way to the file in the folder.
    void AddFile(const std::string& name, const std::string& content) const {
        std::filesystem::create_directories((*this / name).parent_path());
        WriteWholeFile(*this / name, content);
    }
    /// Adds a WAVE file.
    void AddSample(const std::string& name, const VoChannels& sound, int sampleRate = 44100) const {
        std::filesystem::create_directories((*this / name).parent_path());
        VoWriteWaveFile(*this / name, {sound, sampleRate});
    }

private:
    const VoEnvironmentVariable data_{"XDG_DATA_HOME", GetPath()};
};

/// A note that the host has not let go of yet.
class HostNote {
public:
    /// The request's place for the handle is the note's business.
    HostNote(VoHostPlugin& instrument, VoStreamRequest request) : instrument_(instrument) {
        request.stream = &stream_;
        isStarted_ = instrument.Call(kVoStartVoice, &request) == 0;
    }
    ~HostNote() { instrument_.Call(kVoEndVoice, &stream_); }
    HostNote(const HostNote&) = delete;
    HostNote& operator=(const HostNote&) = delete;

    /// False when the instrument had nothing to play.
    bool IsStarted() const { return isStarted_; }
    /// Answers 0 when the note goes on, 1 when it has ended, and 2 when it hasn't begun.
    std::intptr_t Render(VoChannels block) {
        float* channels[kVoMaxChannels];
        for (int i = 0; i < block.GetChannelCount(); ++i)
            channels[i] = block[i];
        return Render(channels, block.GetLength());
    }
    std::intptr_t Render(float** channels, int frames) {
        return instrument_.Call(kVoRenderVoice, channels, frames, &stream_);
    }

private:
    VoHostPlugin& instrument_;
    void* stream_ = nullptr;
    bool isStarted_;
};

/// Base of the tests of one instrument, which they reach as a host does.
class InstrumentTest : public testing::Test {
protected:
    explicit InstrumentTest(const std::string& name)
        : entry(library.FindEntry("Vo" + name + "AudioStreamPluginInterface")) {}

    /// Plays one note to its end.
    VoSampleBuffer Play(const VoNote& options = {}) { return VoPlayNote(plugin, options).value(); }

    void Load(std::string_view settings) {
        VoXMLItem item = ItemOf(settings);
        plugin.Call(kVoLoadSettings, &item);
    }
    static std::string Save(VoHostPlugin& saved) {
        VoXMLItem item("settings");
        saved.Call(kVoSaveSettings, &item);
        return ContentOf(item);
    }

    const SoundFolder folder;
    VoHostLibrary library{VO_LIBRARY_PATH};
    const VoPluginEntryFunction entry;
    VoHostPlugin plugin{entry};
};
