#!/usr/bin/env bash
# Installs what this machine lacks of the given sections of packages.txt, and shows how far it is. What can't be
# installed is named in the end.
# Usage: install-packages.sh SECTION...
set -euo pipefail
root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)

wanted=()
for section in "$@"; do
    mapfile -t -O "${#wanted[@]}" wanted < <(
        sed -n "/^\[$section\]/,/^\[/p" "$root/packages.txt" | grep -vE '^(#|\[|$)')
done
find_missing() {
    local installed
    installed=$(dpkg-query -W -f '${Package} ${db:Status-Status}\n' "${wanted[@]}" 2>/dev/null | sed -n 's/ installed$//p' || true)
    mapfile -t missing < <(comm -23 <(printf '%s\n' "${wanted[@]}" | sort) <(sort <<<"$installed"))
}
find_missing
[ ${#missing[@]} != 0 ] || exit 0

as_root=()
if [ "$(id -u)" != 0 ]; then
    if ! command -v sudo >/dev/null; then
        echo "These packages are missing; let an administrator install them:" >&2
        echo "    apt-get install --no-install-recommends ${missing[*]}" >&2
        exit 1
    fi
    as_root=(sudo)
fi

echo "Missing packages: ${missing[*]}" >&2
log=$(mktemp)
trap 'rm -f "$log"' EXIT
trap 'trap - INT; kill -INT $$' INT # ends ./run as well, before it shows what apt says about an interruption
# Of what apt complains about, the first lines say enough.
apt() {
    local title=$1 status=0
    shift
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get -y -qq -o APT::Status-Fd=1 "$@" 2>"$log" |
        sed -nu '/^[dp].status:/p' | "$root/scripts/show-progress.sh" "$title" || status=$?
    grep -E '^[EW]: ' "$log" | awk '!seen[$0]++' | head -n 3 >&2 || true
    return "$status"
}
# A source that is gone doesn't keep the others from being used.
apt "Package lists" update || true
mapfile -t known < <(apt-cache policy "${missing[@]}" | awk '/^[^ ]/ { name = $1 } /Candidate: [^(]/ { sub(":$", "", name); print name }')
if [ ${#known[@]} != 0 ]; then
    apt "Downloading" install --no-install-recommends --download-only "${known[@]}" &&
        apt "Installing" install --no-install-recommends "${known[@]}" || true
fi
find_missing
if [ ${#missing[@]} != 0 ]; then
    echo "These packages couldn't be installed: ${missing[*]}" >&2
    echo "Is this machine online? Its package sources stand in /etc/apt." >&2
    exit 1
fi
