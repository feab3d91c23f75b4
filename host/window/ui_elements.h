#pragma once

#include "host/window/desktop.h"

#include <string>
#include <vector>

/// An element of a window that a script can point at: a control, a button in its caption, or a row of a list,
/// tree, menu or tab set.
struct VoUIElement {
    VoControl* window;
    VoControl* control;
    std::string path; ///< such as "VoDelay/parameters/feedback" or "dialog/files#3"
    VoRect rectangle; ///< in desktop coordinates
    std::string states = {};
    std::string text = {}; ///< displayed text in one line
    VoRect mouseArea = {}; ///< part of a control that reacts to the mouse; empty for caption buttons and rows
};

/// Returns the elements of all visible windows, from the bottom window to the top one. Parents come before
/// their children.
std::vector<VoUIElement> VoListUIElements(VoHostDesktop& desktop);

/// Describes each element in a line of text: its path, rectangle, states and text, separated by tabs.
/// Rectangles are relative to the window; only the window's own rectangle is in desktop coordinates.
std::string VoFormatUIElements(VoHostDesktop& desktop);

/// Finds the element that a script refers to. Searches the topmost window first. Returns null if no element
/// matches. `name` is one of these:
/// - a path or the end of a path, such as "feedback", or "list#3" for a row
/// - the element's text in quotation marks
/// - "#3" for a row of the topmost menu
const VoUIElement* VoFindUIElement(const std::vector<VoUIElement>& elements, const std::string& name);
