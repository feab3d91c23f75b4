#!/usr/bin/env bash
# Draws the pictures of README.md anew.
set -euo pipefail
cd "$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")"
../run >/dev/null # for the sound, and the synthesizer's settings
sound=../build/demonstration/Sampler.wav
script=$(mktemp)
trap 'rm "$script"' EXIT
echo "wait 1500" >"$script" # the sound goes on
../run panel Equalizer --load equalizer.xml --size 640x480 --picture equalizer.png
../run panel Analyzer --sound "$sound" --input "$script" --size 640x480 --picture analyzer.png
../run panel Synthesizer4NN --size 640x1060 --picture synthesizer.png
