#include "core/files/system_folder.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/row_of.h"
#include "platform/file_system.h"

namespace {

struct Place {
    const char* keyword;
    const char* variable; ///< of the environment; counts when it holds an absolute path
    const char* fallback; ///< in the user's own folder unless it is absolute
    const char* part = "";
};

constexpr Place kPlaces[] = {
    {"data", "XDG_DATA_HOME", ".local/share"},
    {"userdata", "XDG_CONFIG_HOME", ".config"},
    {"documents", "XDG_DOCUMENTS_DIR", "Documents"},
    {"userdocuments", "XDG_DOCUMENTS_DIR", "Documents"},
    {"programfiles", "", ".local/bin"},
    {"components", "", ".local/lib"},
    {"startmenu", "XDG_DATA_HOME", ".local/share", "applications"},
    {"userstartmenu", "XDG_DATA_HOME", ".local/share", "applications"},
    {"startmenuprograms", "XDG_DATA_HOME", ".local/share", "applications"},
    {"userstartmenuprograms", "XDG_DATA_HOME", ".local/share", "applications"},
    {"desktop", "XDG_DESKTOP_DIR", "Desktop"},
    {"userdesktop", "XDG_DESKTOP_DIR", "Desktop"},
    {"system", "", "/usr"},
    {"fonts", "XDG_DATA_HOME", ".local/share", "fonts"},
    {"temp", "TMPDIR", "/tmp"},
};

} // namespace

VoString VoGetSystemFolderKeyword(VoSystemFolder folder) {
    return VoString::FromLiteral(VoRowOf(kPlaces, folder).keyword);
}

VoString VoGetSystemPath(VoSystemFolder folder) {
    const Place& place = VoRowOf(kPlaces, folder);
    VoString base = VoGetPathText(VoGetEnvironment(place.variable));
    if (base[0] != u'/')
        base = VoString::FromLiteral(place.fallback);
    if (base[0] != u'/') {
        const std::string home = VoGetHomeFolder();
        if (home.empty())
            VoThrow(VoTranslate("Could not retrieve system path."));
        base = VoJoinPath(VoGetPathText(home), base);
    }
    const VoString path = VoGetAbsolutePath(VoJoinPath(base, VoString::FromLiteral(place.part)));
    try {
        VoCreatePath(path);
    } catch (const VoException&) {
        // Whoever writes there learns why it is missing; reading finds nothing.
    }
    return path;
}
