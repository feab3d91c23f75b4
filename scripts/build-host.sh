#!/usr/bin/env bash
# Builds the host for ./run, and installs what this machine lacks for it.
set -euo pipefail
cd "$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")/.."

scripts/install-packages.sh "build and run" || true # all may be there without packages
scripts/configure.sh run
echo "$PWD" >build/run/built.new # what is edited meanwhile is newer
cmake --build build/run --target vohost 2>&1 | scripts/show-progress.sh "Building VoAudioPlugins"
mv build/run/built.new build/run/built
