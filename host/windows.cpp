#include "host/windows.h"

bool VoHostGuiLock::TryTake(VoLockMode mode) {
    const std::thread::id self = std::this_thread::get_id();
    if (writes_ > 0 && writer_ != self)
        return false;
    if (mode == VoLockMode::kShared) {
        ++readers_[self];
        return true;
    }
    const bool isReadByOthers = readers_.size() > readers_.count(self);
    if (isReadByOthers)
        return false;
    writer_ = self;
    ++writes_;
    return true;
}

bool VoHostGuiLock::GiveBack(VoLockMode mode) {
    if (mode == VoLockMode::kExclusive)
        --writes_;
    else if (const auto reader = readers_.find(std::this_thread::get_id()); --reader->second == 0)
        readers_.erase(reader);
    return waiting_ > 0;
}

VoHostWindows::VoHostWindows() {
    VoSetWindowsConfiguration(this);
    thread_.Start();
}

VoHostWindows::~VoHostWindows() {
    VoSetWindowsConfiguration(nullptr);
    thread_.RequestStop();
    WakeUp();
    thread_.Wait();
    StopReceiving();
}

std::uint32_t VoHostWindows::Deliver(VoThread& thread) {
    while (!thread.IsStopRequested()) {
        wake_.Lock();
        while (VoGuarded("VoHostWindows::Deliver", true, [this] { return DeliverNext(); })) {
        }
    }
    return 0;
}
