#pragma once

#include "core/clipboard/clipboard.h"

#include <algorithm>
#include <string>
#include <vector>

/// Base class of clipboards that assign numbers to the names of formats. The list of names uses the standard
/// allocator instead of the host's heap, because a static clipboard may be destroyed after the library's
/// module.
class VoNumberedClipboard : public VoHostClipboard {
public:
    std::uint32_t RegisterFormat(const VoString& name) final {
        const auto known = std::find(names_.begin(), names_.end(), name.ToUTF8());
        const auto index = static_cast<std::uint32_t>(known - names_.begin());
        if (known == names_.end())
            names_.push_back(name.ToUTF8());
        return kFirstFormat + index;
    }

protected:
    ~VoNumberedClipboard() = default;

    /// Returns the name of a registered format.
    const std::string& GetName(std::uint32_t format) const { return names_.at(format - kFirstFormat); }

private:
    static constexpr std::uint32_t kFirstFormat = 0xC000;

    std::vector<std::string> names_;
};
