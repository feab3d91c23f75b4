#pragma once

#include "core/memory/memory_hooks.h"
#include "core/thread/thread.h"

#include <memory>

/// Destroys shared objects on a thread of its own. The last to let go of a sound may be the audio thread,
/// which has no time to give back a lot of memory or to wait for a loader to end. While that waits for a slow disk,
/// others are destroyed.
class VoDisposer {
public:
    /// What is shared beyond this is destroyed by its last holder.
    ~VoDisposer();

    /// Shares the object that `make` returns.
    template <class Object, class Make>
    std::shared_ptr<Object> Share(Make&& make) {
        Start();
        auto* item = new ItemWith<Object>(make);
        return {&item->object, [queue = queue_, item](Object*) { queue->Add(item); }};
    }
    /// Waits until everything that nobody shares now is destroyed, except for what takes long to end.
    void Finish();

private:
    struct Item : VoObject {
        /// False when the object is still at work after so many milliseconds.
        virtual bool End(std::uint32_t timeout) = 0;
        Item* next = nullptr;
    };
    template <class Object>
    struct ItemWith final : Item {
        template <class Make>
        explicit ItemWith(Make& make) : object(make()) {}
        bool End([[maybe_unused]] std::uint32_t timeout) override {
            if constexpr (requires { object.StopLoading(timeout); })
                return object.StopLoading(timeout);
            return true;
        }
        Object object;
    };
    /// Outlives the disposer for those who still share something.
    struct Queue {
        void Add(Item* item) noexcept;

        std::mutex mutex;
        // Two, because waking waits for those whom the same one woke before, until they have run.
        std::condition_variable hasWork;
        std::condition_variable isDone;
        Item* first = nullptr;
        std::uint64_t added = 0;
        std::uint64_t destroyed = 0;
        bool isClosed = false;
    };

    void Start();
    std::uint32_t Run();

    std::shared_ptr<Queue> queue_ = std::make_shared<Queue>();
    VoThread thread_{[this](VoThread&) { return Run(); }};
};
