#!/usr/bin/env bash
# Draws the pictures in README.md.
set -euo pipefail
cd "$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")"
../run >/dev/null # creates the sound file
sound=../build/demonstration/Sampler.wav
script=$(mktemp)
trap 'rm "$script"' EXIT
echo "wait 1500" >"$script" # plays 1.5 seconds of the sound
../run panel Equalizer --load equalizer.xml --size 640x480 --picture equalizer.png
../run panel Analyzer --sound "$sound" --input "$script" --size 640x480 --picture analyzer.png
../run panel Synthesizer4NN --size 640x1060 --picture synthesizer.png
