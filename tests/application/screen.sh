# . screen.sh FOLDER: goes there and starts an X server, which ends with the script and all its jobs.
cd "$1" || exit 1
trap 'kill $(jobs -p) 2>/dev/null; wait' EXIT

wait_for() {
    local end=$((SECONDS + 90))
    while ((SECONDS < end)); do
        "$@" 2>/dev/null && return
        sleep 0.1
    done
    echo "never: $*"
    exit 1
}
screenshot() { xwdtopnm -quiet Xvfb_screen0 | pnmdepth -quiet 255 | pamcut "$@"; }

Xvfb -displayfd 3 -screen 0 1280x1024x24 -fbdir . -nolisten tcp -noreset 3>display 2>/dev/null &
wait_for test -s display
export DISPLAY=:$(cat display) NO_AT_BRIDGE=1 GSETTINGS_BACKEND=memory GTK_IM_MODULE=simple HOME=$PWD
export ASAN_OPTIONS=detect_leaks=0 # the toolkit keeps what it has loaded
