#pragma once

#include "host/plugins.h"
#include "host/sound/wave_writer.h"
#include "support/environment.h"
#include "support/temporary_folder.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

/// A temporary folder in which the library looks for sounds while the object exists. Add the sounds to the
/// subfolders "Samples", "SubSampleLibraries" and "MultiSamples", or to "own" for the user's own samples.
class SoundFolder : public VoTemporaryFolder {
public:
    SoundFolder() {
        WriteWholeFile(*this / "VoAudioPluginsConfiguration.cfg",
                       "<Settings GlobalPath=\"" + GetPath().string() + "\" SamplePathCustom=\"" +
                           (*this / "own").string() + "\"/>");
    }

    /// Adds a file. `name` is its path inside the folder.
    void AddFile(const std::string& name, const std::string& content) const {
        std::filesystem::create_directories((*this / name).parent_path());
        WriteWholeFile(*this / name, content);
    }
    void AddSample(const std::string& name, const VoChannels& sound, int sampleRate = 44100) const {
        std::filesystem::create_directories((*this / name).parent_path());
        VoWriteWaveFile(*this / name, {sound, sampleRate});
    }

private:
    const VoEnvironmentVariable data_{"XDG_DATA_HOME", GetPath()};
};

/// A note that a host plays. The destructor releases it.
class HostNote {
public:
    /// Starts a note. Ignores the stream handle in `request`, because the object uses its own.
    HostNote(VoHostPlugin& instrument, VoStreamRequest request) : instrument_(instrument) {
        request.stream = &stream_;
        isStarted_ = instrument.Call(kVoStartVoice, &request) == 0;
    }
    ~HostNote() { instrument_.Call(kVoEndVoice, &stream_); }
    HostNote(const HostNote&) = delete;
    HostNote& operator=(const HostNote&) = delete;

    /// Returns false if the instrument had nothing to play.
    bool IsStarted() const { return isStarted_; }
    /// Renders a block. Returns 0 if the note continues, 1 if it has ended, or 2 if it hasn't started.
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

/// Base class for the tests of an instrument. Each test loads the library and calls the instrument like a
/// host.
class InstrumentTest : public testing::Test {
protected:
    explicit InstrumentTest(const std::string& name)
        : entry(library.FindEntryFunction("Vo" + name + "AudioStreamPluginInterface")) {}

    /// Plays a note until it ends and returns the sound.
    VoSampleBuffer Play(const VoNote& options = {}) { return VoRenderNote(plugin, options).value(); }

    void Load(std::string_view settings) {
        VoXMLItem item = ParseXML(settings);
        plugin.Call(kVoLoadSettings, &item);
    }
    static std::string Save(VoHostPlugin& instrument) {
        VoXMLItem item("settings");
        instrument.Call(kVoSaveSettings, &item);
        return FormatXML(item);
    }

    const SoundFolder folder;
    VoHostLibrary library{VO_LIBRARY_PATH};
    const VoPluginEntryFunction entry;
    VoHostPlugin plugin{entry};
};
