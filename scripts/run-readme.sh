#!/usr/bin/env bash
# Does what README.md says, line by line as it stands, like someone who has just come: in a folder of its own that
# sees what it names of the project, with nothing in the home folder and nothing that an earlier run left. Blocks
# marked "sh" are run, and a block below a line that ends with a file's name ("`name`:") is written into that file
# first.
set -euo pipefail
root=$(dirname "$(dirname "$(readlink -f "${BASH_SOURCE[0]}")")")
place=$(mktemp -d)
trap 'rm -rf "$place"' EXIT
mkdir "$place/build"
ln -s "$root"/{run,examples} "$place"
ln -s "$root"/build/{run,demonstration} "$place/build"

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
' "$root/README.md" >"$place/commands"

cd "$place"
if ! env -u XDG_DATA_HOME -u XDG_CONFIG_HOME -u CDPATH HOME="$place" bash -euxo pipefail commands >log 2>&1; then
    cat log >&2
    exit 1
fi
