#!/bin/bash
# exported_viewer.sh FOLDER: runs its "report.exe", of a red page and a blue one, and then a cut copy of it.
. "$(dirname "$0")/screen.sh" "$1"

shows() { screenshot 640 480 1 1 | cmp -s - <(ppmmake "$1" 1 1); }
has_window() { xdotool search --onlyvisible --name "$1" >/dev/null; }
close_it() {
    xdotool key Escape
    wait $!
    echo "ends with $?"
}

./report.exe &
wait_for shows red
xdotool key F1 # the key of "Siguiente"
wait_for shows blue
close_it

truncate -s -10 report.exe
./report.exe &
wait_for has_window ERROR
close_it
