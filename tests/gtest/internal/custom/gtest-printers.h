#pragma once

// GoogleTest includes this file automatically. The operators print values in failure messages. Without them,
// GoogleTest would print the bytes of the objects.

#include "core/text/string.h"
#include "graphics/geometry.h"

#include <ostream>

inline std::ostream& operator<<(std::ostream& out, const VoString& text) {
    return out << '"' << text.ToUTF8() << '"';
}
inline std::ostream& operator<<(std::ostream& out, const VoPoint& p) {
    return out << p.x << "," << p.y;
}
inline std::ostream& operator<<(std::ostream& out, const VoRect& r) {
    return out << r.left << "," << r.top << "," << r.right << "," << r.bottom;
}
