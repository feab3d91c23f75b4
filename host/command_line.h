#pragma once

#include "core/text/string.h"

#include <optional>
#include <string>
#include <utility>
#include <vector>

/// What the user asks of the host.
struct VoCommandLine {
    std::string command;
    std::vector<std::string> names; ///< plug-in, files, library

    std::optional<std::string> load;
    std::optional<std::string> save;
    std::vector<std::pair<std::string, double>> numbers;
    std::vector<std::pair<std::string, std::string>> texts;
    int block = 512; ///< frames

    double tail = 0.0; ///< seconds

    int rate = 44100; ///< Hz
    int channels = 2;
    double gain = 1.0;
    double velocity = 1.0;
    double pitch = 1.0;
    int start = 0; ///< frames
    double seconds = 10.0;
};

/// Raises a message for the user when something is wrong.
VoCommandLine VoParseCommandLine(int count, const char* const* arguments);

extern const char* const kVoUsage;
