#!/usr/bin/env bash
# Reads the output of ninja, ctest or apt and shows the progress. In a terminal, it updates one line.
# Otherwise it prints a line for each 10 %. Errors and other important lines are printed unchanged.
# Usage: COMMAND | show-progress.sh TITLE
set -euo pipefail
title=$1
tenth=-1 is_open=

show() {
    local percent=$1 count=$2
    if [ -t 2 ]; then
        printf '\r%s: %s\e[K' "$title" "$count" >&2
        is_open=1
    elif ((percent / 10 != tenth)); then
        tenth=$((percent / 10))
        echo "$title: $count" >&2
    fi
}
pass() {
    [ -z "$is_open" ] || printf '\r\e[K' >&2
    is_open=
    printf '%s\n' "$1" >&2
}

while IFS= read -r line; do
    if [[ $line =~ ^\ *\[?([0-9]+)/([0-9]+)(\]|\ Test) ]]; then
        done=${BASH_REMATCH[1]} all=${BASH_REMATCH[2]}
        [[ $line != *'***'* ]] || pass "$line"
        [[ $line != *'Re-checking globbed'* ]] || continue
        show $((100 * done / all)) "$done of $all"
    elif [[ $line =~ ^(dl|pm)status:[^:]*:([0-9]+) ]]; then
        show "${BASH_REMATCH[2]}" "${BASH_REMATCH[2]} %"
    elif [[ -n $line && ! $line =~ ^(--\ |ninja:\ no\ work|Test\ project|Internal\ ctest|\ *Start\ ) ]]; then
        pass "$line"
    fi
done
[ -z "$is_open" ] || echo >&2
