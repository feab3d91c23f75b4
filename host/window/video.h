#pragma once

/// Access to the computer's screens. The constructor throws if there is no X server. The host needs X,
/// because other window systems don't let a program choose the positions of its windows.
class VoHostVideo {
public:
    VoHostVideo();
    ~VoHostVideo();
    VoHostVideo(const VoHostVideo&) = delete;
    VoHostVideo& operator=(const VoHostVideo&) = delete;

    /// Returns the scale factor for the user interface: 1, or on high-resolution monitors 1.5, 2 and so on.
    double GetScale() const;
};
