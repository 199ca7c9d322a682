#!/usr/bin/env bash
# Prints how many instructions a race and the page of all widgets take, beside those noted in
# tests/benchmarks/instructions.txt. Counts don't depend on how busy the machine is. With --note they are noted anew.
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."
. tools/setup.sh
build_game play benchmarks

export SDL_VIDEODRIVER=offscreen SDL_AUDIODRIVER=dummy ALSOFT_DRIVERS=none
noted=tests/benchmarks/instructions.txt
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
# valgrind can't read this compiler's debug information.
objcopy --strip-debug build/play/benchmarks "$folder/benchmarks"

count() { # NAME BENCHMARK [OPTION OF CALLGRIND]
    local before now
    now=$(valgrind --tool=callgrind --callgrind-out-file=/dev/null ${3-} "$folder/benchmarks" --benchmark_filter="^$2" \
        --benchmark_min_time=0 2>&1 | sed -n 's/.*Collected : //p')
    before=$([ ! -f "$noted" ] || awk -v name="$1" '$1 == name { print $2 }' "$noted")
    echo "$1 $((now / 1000000))" >>"$folder/counts"
    awk -v name="$1" -v now="$((now / 1000000))" -v before="${before:-0}" 'BEGIN {
        printf "%-8s %7d million instructions", name, now
        if (before > 0) printf ", noted %d: %+.1f %%", before, (now / before - 1) * 100
        print "" }'
}

count race 'DriveAWholeRace/isReal:0$'
# Without what happens once: how many pictures helpers have decoded in time is another matter each time.
count widgets 'OpenAndDrawTheWidgetPage' '--toggle-collect=*OpenAndDraw(*'
[ "${1-}" != --note ] || cp "$folder/counts" "$noted"
