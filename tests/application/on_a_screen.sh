#!/bin/bash
# on_a_screen.sh SHOW FOLDER: works two forms on an X server of its own and prints what they report.
show=$1
. "$(dirname "$0")/screen.sh" "$2"

shows() { screenshot 540 462 200 100 | cmp -s - "$1"; }
is_red() { screenshot 640 512 1 1 | cmp -s - <(ppmmake red 1 1); }
lacks_focus() { [ "$(xdotool getwindowfocus)" != "$1" ]; }
has_popup() { [ "$(xdotool search --onlyvisible --name '' | wc -l)" -gt "$1" ]; }

setxkbmap es # with a dead key of its own, which xdotool need not borrow
xdotool mousemove 0 0

mkdir -p bin/nicedit/demos
cat >bin/nicedit/demos/editorVT.html <<'PAGE'
<script>
function SETHTML(text) { html = text; document.body.style.background = "red"; }
function GETHTML() { return "<b>" + html + "</b>"; }
</script><body></body>
PAGE

open_form() {
    echo "$2" >$1.txt
    "$show" form $1.txt --size 200x100 --out $1.png >/dev/null
    pngtopnm $1.png >$1.ppm
    "$show" form $1.txt --size 200x100 --display >>$1.out 2>$1.err &
    wait_for shows $1.ppm
}

open_form first "1 10:E B,'Uno'"
xdotool key dead_acute a apostrophe shift+Home ctrl+c Tab
wait_for test -s first.out

open_form second "1 20:ESM1 B,'Dos'"
xdotool key ctrl+v Tab
wait_for test -s second.out
cat first.out second.out

: >second.out
windows=$(xdotool search --onlyvisible --name '' | wc -l)
xdotool mousemove 560 470 click 3
wait_for has_popup "$windows"
xdotool key Up Up Up Return
wait_for is_red
xdotool key F1
wait_for test -s second.out
cat second.out

# A disabled window that gets the focus hands its keys to the dialog in front of it.
: >second.out
form=$(xdotool getwindowfocus)
xdotool key ctrl+F9
wait_for lacks_focus "$form"
xdotool windowfocus --sync "$form" key b F1
wait_for test -s second.out
cat second.out
