#pragma once

#include "core/clipboard/clipboard.h"

#include <algorithm>
#include <string>
#include <vector>

/// A clipboard that gives its formats their numbers itself. It takes nothing from the host's heap, since it may
/// outlive the library's module.
class VoNumberedClipboard : public VoHostClipboard {
public:
    std::uint32_t RegisterFormat(const VoString& name) final {
        const auto known = std::find(names_.begin(), names_.end(), name.ToUTF8());
        const auto index = static_cast<std::uint32_t>(known - names_.begin());
        if (known == names_.end())
            names_.push_back(name.ToUTF8());
        return kFirst + index;
    }

protected:
    ~VoNumberedClipboard() = default;

    /// The format must be registered.
    const std::string& GetName(std::uint32_t format) const { return names_.at(format - kFirst); }

private:
    static constexpr std::uint32_t kFirst = 0xC000;

    std::vector<std::string> names_;
};
