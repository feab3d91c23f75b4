#pragma once

#include "core/text/string.h"

#include <functional>
#include <initializer_list>

class VoControl;
class VoLayout;

/// False for what can't be the name of a file, or would lead to another folder.
bool VoIsFileName(const VoString& name);
/// Raises a `VoException` when a typed name is none.
void VoCheckFileName(const VoString& name);
/// Whether a name has that ending already, in whatever letter case. The dot belongs to it, and something stands before.
bool VoHasEnding(const VoString& name, const VoString& ending);

/// Where a person changes something on the disk.
struct VoFilePlace {
    VoString root; ///< nothing outside of it is changed, not even where a link leads there
    VoString folder;
};

// These ask what there is to ask, and do it. What can't be done is told in an error box, changes nothing, and can
// be typed anew. Any control may have ended meanwhile, the owner included.

/// Answers the name of the new folder; empty when there is none.
VoString VoCreateDirectoryByHand(const VoFilePlace& place, VoControl& owner);
/// `shownName` may lack an extension, which the new name gets then unless it is typed. Answers the new name; empty when
/// there is none.
VoString VoRenameByHand(const VoFilePlace& place, const VoString& name, const VoString& shownName,
                        VoControl& owner);
enum class VoDeletion { kNone, kInPart, kWhole };
/// A folder goes with all that is in it. Where something of that can't go, others may have gone before.
VoDeletion VoDeleteByHand(const VoFilePlace& place, const VoString& name, const VoString& shownName,
                          VoControl& owner);

struct VoFileButton {
    const char* name;
    const char* text;
    std::function<void()> act;
};
/// Gives a control buttons in a layout, or else in one along its lower edge.
void VoAddFileButtons(VoControl& owner, VoLayout* layout, bool isFlat,
                      std::initializer_list<VoFileButton> buttons);
