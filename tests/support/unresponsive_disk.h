#pragma once

#include "platform/file.h"

#include <fcntl.h>
#include <string>
#include <sys/mount.h>
#include <unistd.h>

/// A mounted disk that never responds, like a network disk whose server is switched off. A program that
/// accesses the disk waits forever, so the test is ended after two minutes.
class UnresponsiveDisk {
public:
    /// Mounts the disk at an existing folder. Only the root user can do this.
    explicit UnresponsiveDisk(std::string folder) : folder_(std::move(folder)) {
        const std::string options =
            "fd=" + std::to_string(server_.GetDescriptor()) + ",rootmode=40000,user_id=0,group_id=0";
        isMounted_ = ::mount("disk", folder_.c_str(), "fuse", 0, options.c_str()) == 0;
        ::alarm(120);
    }
    UnresponsiveDisk(const UnresponsiveDisk&) = delete;
    UnresponsiveDisk& operator=(const UnresponsiveDisk&) = delete;
    ~UnresponsiveDisk() {
        ::alarm(0);
        if (isMounted_)
            ::umount2(folder_.c_str(), MNT_DETACH);
    }
    bool IsMounted() const { return isMounted_; }

private:
    const std::string folder_;
    const VoSystemFile server_{::open("/dev/fuse", O_RDWR | O_CLOEXEC)}; ///< receives requests; never replies
    bool isMounted_;
};
