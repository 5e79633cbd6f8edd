# Sourced by run and test: installs what packages.txt names and is missing, and builds.

cd "$(dirname "${BASH_SOURCE[0]}")/.." || exit 1

install_packages() { # names...
    local missing
    missing=$(dpkg-query -W -f='${Package} ${db:Status-Status}\n' "$@" 2>/dev/null |
        awk '$2 == "installed" {print $1}' | sort | comm -13 - <(printf '%s\n' "$@" | sort))
    [ -z "$missing" ] && return
    echo "Installing" $missing
    local sudo=""
    [ "$(id -u)" = 0 ] || sudo="sudo"
    { $sudo apt-get update -q && $sudo env DEBIAN_FRONTEND=noninteractive \
        apt-get install -q -y --no-install-recommends $missing; } >/tmp/install.$$ 2>&1 ||
        { cat /tmp/install.$$; rm -f /tmp/install.$$; exit 1; }
    rm -f /tmp/install.$$
}

build() { # preset, targets (everything without them)
    local folder=build
    [ "$1" = default ] || folder=build/$1
    [ -f "$folder/build.ninja" ] || cmake --preset "$1" >/dev/null || exit 1
    cmake --build "$folder" -- --quiet "${@:2}" | grep -v "no work to do"
    [ "${PIPESTATUS[0]}" = 0 ] || exit 1
}

install_packages $(grep -v '^#' packages.txt)
