# Sourced by run and test: installs what is missing of packages.txt, and builds.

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

packages_of() { # a section of packages.txt
    awk -v wanted="[$1]" '/^\[/ {section = $0; next} section == wanted && /^[a-z]/' packages.txt
}

# A folder that holds the service alone grows to the whole when tests are wanted, and stays so.
service_only=OFF
build() { # preset, targets (everything without them)
    local folder=build
    [ "$1" = default ] || folder=build/$1
    if ! grep -qsE "^SERVICE_ONLY:BOOL=(OFF|$service_only)$" "$folder/CMakeCache.txt" || [ ! -f "$folder/build.ninja" ]; then
        echo "Building, which takes some minutes the first time"
        cmake --preset "$1" -DSERVICE_ONLY=$service_only \
            -DCMAKE_COMPILE_WARNING_AS_ERROR=${warnings_are_errors:-OFF} >/dev/null || exit 1
    fi
    cmake --build "$folder" -- --quiet "${@:2}" | grep -v "no work to do"
    [ "${PIPESTATUS[0]}" = 0 ] || exit 1
}
