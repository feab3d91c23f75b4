#!/usr/bin/env bash
# Installs the packages of packages.txt that this machine lacks, and says so.
set -euo pipefail
root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)

mapfile -t wanted < <(grep -vE '^(#|$)' "$root/packages.txt")
installed=$(dpkg-query -W -f '${Package} ${db:Status-Status}\n' "${wanted[@]}" 2>/dev/null | sed -n 's/ installed$//p' || true)
missing=$(comm -23 <(printf '%s\n' "${wanted[@]}" | sort) <(sort <<<"$installed"))
[ -n "$missing" ] || exit 0

echo "Installing" $missing >&2
as_root=()
[ "$(id -u)" = 0 ] || as_root=(sudo)
"${as_root[@]}" apt-get update -qq >&2
# shellcheck disable=SC2086 # one word a package
DEBIAN_FRONTEND=noninteractive "${as_root[@]}" apt-get install -y -qq --no-install-recommends $missing >&2
