/*
 * Supplies the text names of the style metrics as a name table, built on request from one constant
 * array that is visible only here.
 */
#include "graphics/style_metric.h"

namespace {

// The array holds no enumerators, so a name is tied to its metric by position alone:
// "deflayoutspace" has index 0 and "alphaenabled" index 10. Inserting, removing or reordering an
// entry shifts the names after it, so the order must change together with `VoStyleMetric`.
constexpr const char* kStyleMetricNames[] = {"deflayoutspace",
                                             "scrollerlayoutspace",
                                             "xspaceinvocontent",
                                             "yspaceinvocontent",
                                             "xborderinvocontent",
                                             "yborderinvocontent",
                                             "defaultlistboxitemheight",
                                             "listboxitemcheckboxsize",
                                             "defaulttreeitemheight",
                                             "treeitemcheckboxsize",
                                             "alphaenabled",
                                             "alphadisabled",
                                             "tabsetleftsize",
                                             "tabsetrightsize",
                                             "tabsetoverlapsize",
                                             "menubarleftsize",
                                             "menubarrightsize",
                                             "menubaroverlapsize",
                                             "checkboxiconsize",
                                             "maxstdiconsizex",
                                             "maxstdiconsizey",
                                             "maxstdbitmapsizex",
                                             "maxstdbitmapsizey",
                                             "hsplittersize",
                                             "vsplittersize",
                                             "windowbordersizex",
                                             "windowbordersizey"};

} // namespace

// The parameter is unnamed because its value is ignored; its type alone selects this overload.
VoNameTable VoGetNameTable(VoStyleMetric) {
    // The array and its literals have static storage duration, so pointers to them stay valid
    // after the return.
    return VoMakeNameTable<VoStyleMetric>(kStyleMetricNames);
}
