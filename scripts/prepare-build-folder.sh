#!/usr/bin/env bash
# Creates the build folder. If it contains files that this user can't write, explains how to fix it.
set -euo pipefail
build=$(dirname "$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")")/build
mkdir -p "$build"
# `find` may report errors, because another ./run may be building and deleting files.
if [ ! -w "$build" ] || [ -n "$(find "$build" ! -user "$(id -u)" ! -writable -print -quit 2>/dev/null)" ]; then
    echo "Some files in $build belong to another user, for example after \"sudo ./run\". To fix this:" >&2
    printf '    sudo chown -R %s %q\n' "$(id -un 2>/dev/null)" "$build" >&2
    exit 1
fi
