#!/usr/bin/env bash
# Configures a preset, anew where the project was moved or an earlier attempt failed. What this machine lacks is named.
# Usage: configure.sh PRESET [OPTION...]
set -euo pipefail
cd "$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")/.."
build=build/$1

missing=
need() { # NAME COMMAND...: one of them will do
    command -v "${@:2}" >/dev/null || missing+="    $1"$'\n'
}
need "CMake (cmake)" cmake
need "Ninja (ninja-build)" ninja ninja-build samu
need "a C++ compiler (g++)" ${CXX:-c++ g++ clang++}
if [ -n "$missing" ]; then
    printf 'These programs are missing (in brackets, Debian'\''s packages):\n%s' "$missing" >&2
    echo "README.md says what else is needed." >&2
    exit 1
fi

fresh=
grep -qsxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$build/CMakeCache.txt" && [ -f "$build/build.ninja" ] || fresh=--fresh
cmake $fresh --preset "$@" >/dev/null
