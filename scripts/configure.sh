#!/usr/bin/env bash
# Configures a preset. If the project was moved or the previous attempt failed, starts with an empty cache.
# Reports missing programs.
# Usage: configure.sh PRESET [OPTION...]
set -euo pipefail
cd "$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")/.."
build=build/$1

missing=
need() { # need NAME COMMAND...: at least one of the commands must exist
    command -v "${@:2}" >/dev/null || missing+="    $1"$'\n'
}
need "CMake (cmake)" cmake
need "Ninja (ninja-build)" ninja ninja-build samu
need "a C++ compiler (g++)" ${CXX:-c++ g++ clang++}
if [ -n "$missing" ]; then
    printf 'These programs are missing (Debian packages in parentheses):\n%s' "$missing" >&2
    echo "README.md lists all programs and libraries that are needed." >&2
    exit 1
fi

fresh=
grep -qsxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$build/CMakeCache.txt" && [ -f "$build/build.ninja" ] || fresh=--fresh
cmake $fresh --preset "$@" >/dev/null
