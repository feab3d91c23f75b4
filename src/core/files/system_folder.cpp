#include "core/files/system_folder.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/table_row.h"
#include "platform/file_system.h"

namespace {

struct FolderLocation {
    const char* keyword;
    const char* environmentVariable; ///< the variable that contains the path, or an empty string
    /// The path if the variable isn't set to an absolute path. May be relative to the user's home folder.
    const char* defaultPath;
    const char* subfolder = "";
};

constexpr FolderLocation kFolderLocations[] = {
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
    return VoString::FromLiteral(VoGetTableRow(kFolderLocations, folder).keyword);
}

VoString VoGetSystemPath(VoSystemFolder folder) {
    const FolderLocation& location = VoGetTableRow(kFolderLocations, folder);
    VoString base = VoDecodePath(VoGetEnvironment(location.environmentVariable));
    if (base[0] != u'/')
        base = VoString::FromLiteral(location.defaultPath);
    if (base[0] != u'/') {
        const std::string home = VoGetHomeFolder();
        if (home.empty())
            VoThrow(VoTranslate("Could not retrieve system path."));
        base = VoJoinPath(VoDecodePath(home), base);
    }
    const VoString path = VoGetAbsolutePath(VoJoinPath(base, VoString::FromLiteral(location.subfolder)));
    try {
        VoCreatePath(path);
    } catch (const VoException&) {
        // Ignore the error here. Code that writes to the folder reports it, and code that reads from the
        // folder finds no files.
    }
    return path;
}
