#pragma once

#include <memory>
#include <vector>

/// Makes what blocks use, and frees it when they don't any more: so no block ever frees memory.
template <class T>
class VoSharedObjects {
public:
    template <class... Arguments>
    std::shared_ptr<const T> Make(Arguments&&... arguments) {
        std::erase_if(objects_, [](const auto& object) { return object.use_count() == 1; });
        return objects_.emplace_back(std::make_shared<const T>(std::forward<Arguments>(arguments)...));
    }

private:
    std::vector<std::shared_ptr<const T>> objects_;
};
