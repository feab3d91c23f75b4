#pragma once

#include "host/window/desktop.h"

#include <string>
#include <vector>

/// Something in a window that can be seen and pointed at: a control, a button in its caption, or a row of a
/// list, tree, menu or tab set.
struct VoHostListed {
    VoControl* window;
    VoControl* control;
    std::string path; ///< "VoDelay/parameters/feedback", "dialog/files#3"
    VoRect rectangle; ///< on the desktop
    std::string states = {};
    std::string text = {}; ///< as a reader sees it
    VoRect mouse = {};     ///< where a control answers to the mouse; of others the whole
};

/// All that the shown windows hold: windows from the bottom to the top, parents before their children.
std::vector<VoHostListed> VoListControls(VoHostDesktop& desktop);

/// A line for each, its fields separated by tabs. Rectangles of controls are those in their window.
std::string VoDescribeControls(VoHostDesktop& desktop);

/// The one that a script names: by name, by path or by its end, by its text in quotation marks, "list#3" for a
/// row and "#3" for one of the topmost menu. The topmost window is searched first. Null when there is none.
const VoHostListed* VoFindListed(const std::vector<VoHostListed>& listed, const std::string& name);
