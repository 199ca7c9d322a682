#!/usr/bin/env bash
# Starts the game as players get it, twice, as the same new player and without a display, and waits each time until his
# first race is being driven. Fails when the game ends earlier or two minutes go by.
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."
. tools/setup.sh
build_game play game

export SDL_VIDEODRIVER=offscreen SDL_AUDIODRIVER=dummy ALSOFT_DRIVERS=null XDG_DATA_HOME
XDG_DATA_HOME=$(mktemp -d)
trap 'kill %% 2>/dev/null || true; rm -rf "$XDG_DATA_HOME"' EXIT
events=$XDG_DATA_HOME/tavren/analytics/publisher.jsonl
count() { cat "$events" 2>/dev/null | grep -c "$1" || true; }

for start in 1 2; do
    before=$(count TrackLevelStarted)
    ./play &
    for ((second = 0; ; ++second)); do
        # The lesson of the first race begins when the cars do.
        [ "$(count 0010_CoreAutoPlay)" -ge "$start" ] && break
        kill -0 $! 2>/dev/null || { echo "The game ended by itself at start $start." >&2; exit 1; }
        [ "$second" -lt 120 ] || { echo "No race after two minutes at start $start." >&2; exit 1; }
        sleep 1
    done
    [ "$(count TrackLevelStarted)" -gt "$before" ] || { echo "Start $start began no race." >&2; exit 1; }
    kill $!
    wait $! || { echo "The game failed at its end, after start $start." >&2; exit 1; }
    echo "Start $start: in the first race after $second s."
done
