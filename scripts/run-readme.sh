#!/usr/bin/env bash
# Runs the commands of README.md like a new user: in a temporary folder with links to the needed parts of the
# project, and with an empty home folder. Code blocks marked "sh" are executed. If the line before a block
# ends with a file name ("`name`:"), the block is written to this file.
set -euo pipefail
root=$(dirname "$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")")
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
mkdir "$folder/build"
ln -s "$root"/{run,examples} "$folder"
ln -s "$root"/build/{run,demonstration} "$folder/build"

awk '
    /^```/ && inside { if (inside == "file") print "END OF FILE"; inside = ""; next }
    /^```/ {
        if (match(above, /`[^`]+`:$/)) {
            inside = "file"
            file = substr(above, RSTART + 1, RLENGTH - 3)
            print "mkdir -p $(dirname " file ") && cat >" file " <<\"END OF FILE\""
        } else
            inside = $0 == "```sh" ? "sh" : "text"
        next
    }
    inside == "sh" || inside == "file" { print }
    NF { above = $0 }
' "$root/README.md" >"$folder/commands"

cd "$folder"
if ! env -u XDG_DATA_HOME -u XDG_CONFIG_HOME -u CDPATH HOME="$folder" bash -euxo pipefail commands >log 2>&1; then
    cat log >&2
    exit 1
fi
