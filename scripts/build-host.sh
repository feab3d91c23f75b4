#!/usr/bin/env bash
# Builds the host for ./run, and installs missing packages.
set -euo pipefail
cd "$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")/.."

scripts/install-packages.sh "build and run" || true # the libraries may be installed in another way
scripts/configure.sh run
# ./run builds again if a source is newer than this file. So write the file before the build. Otherwise,
# changes of sources during the build would go unnoticed.
echo "$PWD" >build/run/built.new
cmake --build build/run --target vohost 2>&1 | scripts/show-progress.sh "Building VoAudioPlugins"
mv build/run/built.new build/run/built
