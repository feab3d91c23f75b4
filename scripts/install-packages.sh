#!/usr/bin/env bash
# Installs the missing packages of some sections of packages.txt and shows the progress. Packages that can't
# be installed are listed at the end. Does nothing if the system has no apt. Then CMake reports missing
# libraries.
# Usage: install-packages.sh SECTION...
set -euo pipefail
root=$(dirname "$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")")

for tool in apt-get apt-cache dpkg-query; do
    command -v $tool >/dev/null || exit 0
done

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

echo "Missing packages: ${missing[*]}" >&2
as_root=()
if [ "$(id -u)" != 0 ]; then
    as_root=(sudo)
    if ! command -v sudo >/dev/null || ! sudo true; then
        echo "An administrator can install them:" >&2
        echo "    apt-get install --no-install-recommends ${missing[*]}" >&2
        exit 1
    fi
fi

log=$(mktemp)
trap 'rm -f "$log"' EXIT
# Ctrl+C ends this script and ./run before apt's errors about the interruption are shown.
trap 'trap - INT; kill -INT $$' INT
# If another program is installing packages, as many systems do after they start, waits up to 10 minutes for
# it. Shows only the first errors of apt, because the others are usually consequences.
patience=$((SECONDS + 600))
apt() {
    local title=$1 status=0 waits=
    shift
    while
        status=0
        "${as_root[@]}" env LC_ALL=C.UTF-8 DEBIAN_FRONTEND=noninteractive apt-get -y -qq -o APT::Status-Fd=1 "$@" 2>"$log" |
            sed -nu '/^[dp].status:/p' | "$root/scripts/show-progress.sh" "$title" || status=$?
        ((status != 0 && SECONDS < patience)) && grep -q 'Could not get lock' "$log"
    do
        [ -n "$waits" ] || echo "$title: waiting for another program that installs packages" >&2
        waits=1
        sleep 2
    done
    grep -E '^[EW]: ' "$log" | awk '!seen[$0]++' | head -n 3 >&2 || true
    return "$status"
}
# Continue after errors: if one package source or package is unavailable, the others can still be installed.
apt "Package lists" update || true
mapfile -t known < <(apt-cache --no-all-versions show "${missing[@]}" 2>/dev/null | sed -n 's/^Package: //p')
if [ ${#known[@]} != 0 ]; then
    apt "Installing" install --no-install-recommends --fix-missing "${known[@]}" || true
fi
find_missing
if [ ${#missing[@]} != 0 ]; then
    echo "These packages couldn't be installed: ${missing[*]}" >&2
    echo "Check the network connection and the package sources in /etc/apt." >&2
    exit 1
fi
