#!/usr/bin/env bash
# Installs what this machine lacks of the given sections of packages.txt, and shows how far it is.
# Usage: install-packages.sh SECTION...
set -euo pipefail
root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)

wanted=()
for section in "$@"; do
    mapfile -t -O "${#wanted[@]}" wanted < <(
        sed -n "/^\[$section\]/,/^\[/p" "$root/packages.txt" | grep -vE '^(#|\[|$)')
done
installed=$(dpkg-query -W -f '${Package} ${db:Status-Status}\n' "${wanted[@]}" 2>/dev/null | sed -n 's/ installed$//p' || true)
mapfile -t missing < <(comm -23 <(printf '%s\n' "${wanted[@]}" | sort) <(sort <<<"$installed"))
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
apt() {
    local title=$1
    shift
    if ! "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get -y -qq -o APT::Status-Fd=1 "$@" 2>"$log" |
        sed -nu '/^[dp].status:/p' | "$root/scripts/show-progress.sh" "$title"; then
        cat "$log" >&2
        exit 1
    fi
}
apt "Package lists" update
apt "Downloading" install --no-install-recommends --download-only "${missing[@]}"
apt "Installing" install --no-install-recommends "${missing[@]}"
