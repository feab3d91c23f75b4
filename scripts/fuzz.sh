#!/usr/bin/env bash
# Runs a fuzz target for some seconds and prints one line. If it fails, prints the end of the log and the
# input.
# Usage: fuzz.sh TARGET SECONDS FOLDER
set -euo pipefail
target=$1 seconds=$2 folder=$3
name=$(basename "$target")
mkdir -p "$folder/$name"
export XDG_DATA_HOME=$folder XDG_CONFIG_HOME=$folder
if ! "$target" -max_total_time="$seconds" -len_control=0 -rss_limit_mb=2048 -timeout=60 \
    -artifact_prefix="$folder/$name-" "$folder/$name" >"$folder/$name.log" 2>&1; then
    exec >&2
    tail -n 60 "$folder/$name.log"
    for found in "$folder/$name"-*; do
        echo "$name fails on this input (base64):"
        base64 "$found" | head -n 20
    done
    exit 255
fi
echo "$name: $(grep -oE 'Done [0-9]+ runs' "$folder/$name.log")"
