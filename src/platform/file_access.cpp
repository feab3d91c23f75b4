#include "platform/file_access.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <grp.h>
#include <linux/posix_acl.h>
#include <linux/posix_acl_xattr.h>
#include <pwd.h>
#include <span>
#include <sys/xattr.h>
#include <unistd.h>
#include <utility>
#include <vector>

namespace {

bool IsMember(uid_t user, gid_t group) {
    std::vector<char> buffer(16384);
    passwd record{};
    passwd* found = nullptr;
    ::getpwuid_r(user, &record, buffer.data(), buffer.size(), &found);
    std::array<gid_t, 1024> groups{};
    int count = groups.size();
    return found && ::getgrouplist(found->pw_name, found->pw_gid, groups.data(), &count) > 0 &&
           std::ranges::count(std::span(groups).first(static_cast<std::size_t>(count)), group) > 0;
}

/// The rights of a file's owner, of its group and of others, and of users and groups that are named beside them. Where
/// somebody is named, a mask limits these and the file's group.
class AccessList {
public:
    AccessList(const std::string& path, mode_t mode) {
        std::array<std::byte, 1 << 16> bytes; // as long as it may be
        const ssize_t size = ::getxattr(path.c_str(), kName, bytes.data(), bytes.size());
        if (size > ssize_t{sizeof kHeader}) {
            entries_.resize((static_cast<std::size_t>(size) - sizeof kHeader) / sizeof(Entry));
            std::memcpy(entries_.data(), bytes.data() + sizeof kHeader, entries_.size() * sizeof(Entry));
        } else { // the permissions say it all
            RightsOf(ACL_USER_OBJ) = mode >> 6 & kAll;
            RightsOf(ACL_GROUP_OBJ) = mode >> 3 & kAll;
            RightsOf(ACL_OTHER) = mode & kAll;
        }
    }

    /// Names those who would lose a right because the file doesn't belong to the old owner and group any more.
    void Follow(const struct stat& old, const struct stat& now) {
        const bool isGroupKept = now.st_gid == old.st_gid;
        const std::uint16_t mask = GetMask();
        for (Entry& entry : entries_)
            if (IsMasked(entry))
                entry.e_perm &= mask;
        const std::uint16_t owner = RightsOf(ACL_USER_OBJ), group = RightsOf(ACL_GROUP_OBJ),
                            others = RightsOf(ACL_OTHER);
        if (!isGroupKept && group != others) {
            RightsOf(ACL_GROUP, old.st_gid) = group;
            RightsOf(ACL_GROUP_OBJ) = others; // whoever is in the new group was one of them
        }
        const int left = isGroupKept && IsMember(old.st_uid, old.st_gid) ? group : others;
        if (now.st_uid != old.st_uid && (NamesSomebody() || (owner & ~left) != 0))
            RightsOf(ACL_USER, old.st_uid) = owner;
        if (!NamesSomebody())
            return;
        std::uint16_t& newMask = RightsOf(ACL_MASK);
        for (const Entry& entry : entries_)
            if (IsMasked(entry))
                newMask |= entry.e_perm;
    }

    void GiveTo(int file) {
        // Where the system keeps no such lists this is all, and gives nobody more: who was named may be any of the others.
        int common = GetMask();
        for (const Entry& entry : entries_)
            if ((entry.e_tag & (ACL_USER | ACL_GROUP)) != 0)
                common &= entry.e_perm;
        const int group = RightsOf(ACL_GROUP_OBJ) & common, others = RightsOf(ACL_OTHER) & common;
        const int permissions = RightsOf(ACL_USER_OBJ) << 6 | group << 3 | others;
        [[maybe_unused]] const int mode = ::fchmod(file, static_cast<mode_t>(permissions));
        std::ranges::sort(entries_, {},
                          [](const Entry& entry) { return std::pair(entry.e_tag, entry.e_id); });
        std::vector<std::byte> bytes(sizeof kHeader + entries_.size() * sizeof(Entry));
        std::memcpy(bytes.data(), &kHeader, sizeof kHeader);
        std::memcpy(bytes.data() + sizeof kHeader, entries_.data(), entries_.size() * sizeof(Entry));
        [[maybe_unused]] const int list = ::fsetxattr(file, kName, bytes.data(), bytes.size(), 0);
    }

private:
    using Entry = posix_acl_xattr_entry;

    static constexpr const char* kName = "system.posix_acl_access";
    static constexpr posix_acl_xattr_header kHeader{POSIX_ACL_XATTR_VERSION};
    static constexpr int kAll = 7;

    static bool IsMasked(const Entry& entry) {
        return (entry.e_tag & (ACL_USER | ACL_GROUP_OBJ | ACL_GROUP)) != 0;
    }
    bool NamesSomebody() const { return entries_.size() > 3; }
    std::uint16_t GetMask() { return NamesSomebody() ? RightsOf(ACL_MASK) : kAll; }
    std::uint16_t& RightsOf(int tag, std::uint32_t id = ACL_UNDEFINED_ID) {
        const auto known = std::ranges::find_if(
            entries_, [&](const Entry& entry) { return entry.e_tag == tag && entry.e_id == id; });
        if (known != entries_.end())
            return known->e_perm;
        entries_.push_back({static_cast<std::uint16_t>(tag), 0, id});
        return entries_.back().e_perm;
    }

    std::vector<Entry> entries_;
};

} // namespace

void VoKeepAccess(const std::string& path, const struct stat& old, const VoSystemFile& newVersion) {
    const int file = newVersion.GetDescriptor();
    AccessList list(path, old.st_mode);
    if (::fchown(file, old.st_uid, old.st_gid) != 0) {
        [[maybe_unused]] const int group = ::fchown(file, static_cast<uid_t>(-1), old.st_gid);
        struct stat now {};
        ::fstat(file, &now);
        list.Follow(old, now);
    }
    list.GiveTo(file);
}
