#pragma once

#include "core/memory/memory_hooks.h"
#include "core/thread/thread.h"

#include <memory>

/// An object that destroys sounds on its own thread when they aren't used any more. The last user of a sound
/// may be the audio thread, which must not free large blocks of memory or wait for a thread that is still
/// loading the sound.
///
/// If such a loader thread is waiting for a slow disk, other sounds are destroyed in the meantime.
class VoDisposer {
public:
    /// Ends the thread. Objects that are still in use are destroyed later, by their last owner.
    ~VoDisposer();

    /// Creates a shared object from the result of `make`. The disposer destroys the object when it isn't used
    /// any more.
    template <class Object, class Make>
    std::shared_ptr<Object> MakeShared(Make&& make) {
        Start();
        auto* item = new ObjectItem<Object>(make);
        return {&item->object, [queue = queue_, item](Object*) { queue->Add(item); }};
    }
    /// Waits until all objects that aren't used any more have been destroyed. Doesn't wait for objects whose
    /// loader thread takes long to stop.
    void WaitUntilDestroyed();

private:
    struct Item : VoObject {
        /// Stops the object's loader thread, if it has one. Returns false if the thread is still running
        /// after `timeout` milliseconds.
        virtual bool StopWork(std::uint32_t timeout) = 0;
        Item* next = nullptr;
    };
    template <class Object>
    struct ObjectItem final : Item {
        template <class Make>
        explicit ObjectItem(Make& make) : object(make()) {}
        bool StopWork([[maybe_unused]] std::uint32_t timeout) override {
            if constexpr (requires { object.StopLoading(timeout); })
                return object.StopLoading(timeout);
            return true;
        }
        Object object;
    };
    /// A list of objects to destroy. It outlives the disposer if objects are still in use.
    struct Queue {
        void Add(Item* item) noexcept;

        std::mutex mutex;
        // Only the disposer's thread waits for `hasWork`. If other threads also waited for it, older versions
        // of glibc could block the audio thread in `notify_one` until the threads that were woken before have
        // run.
        std::condition_variable hasWork;
        std::condition_variable itemsDestroyed;
        Item* first = nullptr;
        std::uint64_t addedCount = 0;
        std::uint64_t destroyedCount = 0;
        bool isClosed = false;
    };

    void Start();
    std::uint32_t Run();

    std::shared_ptr<Queue> queue_ = std::make_shared<Queue>();
    VoThread thread_{[this](VoThread&) { return Run(); }};
};
