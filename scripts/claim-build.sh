#!/usr/bin/env bash
# Makes the folder for what is built, and says what helps where this user can't write all of it.
set -euo pipefail
build=$(dirname "$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")")/build
mkdir -p "$build"
# Files of one's own may vanish meanwhile, since another ./run builds.
if [ ! -w "$build" ] || [ -n "$(find "$build" ! -user "$(id -u)" ! -writable -print -quit 2>/dev/null)" ]; then
    echo "You may not write everywhere in $build. After \"sudo ./run\", this helps:" >&2
    printf '    sudo chown -R %s %q\n' "$(id -un 2>/dev/null)" "$build" >&2
    exit 1
fi
