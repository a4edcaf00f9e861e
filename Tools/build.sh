# For ./play, ./test and .ci/run: installs missing packages, configures and builds.
# JOBS sets how many files are compiled, or tests run, at once. Without it there is one job a core, but at most one more
# than the free memory has 800 MB for: few files need that much. A container has nothing beyond its limit, which stands
# in one of two files, in bytes: there each job has 1.1 GB.
[ -n "${JOBS:-}" ] || JOBS=$(
    { cat /proc/meminfo /sys/fs/cgroup/memory{.max,/memory.limit_in_bytes} 2>/dev/null || true; } |
        awk -v jobs="$(nproc)" '
            $1 == "MemAvailable:" { room = int($2 / 800000) + 1 }
            /^[0-9]+$/ { room = int($1 / 1024 / 1100000); if (!room) room = 1 }
            room && room < jobs { jobs = room }
            END { print jobs }')

also=() # packages that a script needs besides those of Tools/packages.txt

# install_packages [LIST]: who has no right to install goes on without those that the list gives a reason for.
install_packages()
{
    local list missing needed sudo=
    list=$(cat "${1:-Tools/packages.txt}" && printf '%s\n' "${also[@]}")
    missing=$(comm -23 <(sed 's/ *#.*//; /^$/d' <<<"$list" | sort) \
        <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' 2>/dev/null | sed -n 's/^installed //p' | sort -u))
    [ -n "$missing" ] || return 0
    needed=$(grep -xF "$missing" <<<"$list" || true)
    if ! type apt-get >/dev/null 2>&1; then
        echo "There is no apt here. The build needs what these packages of Debian hold:" $missing >&2
        return 0
    fi
    [ "$(id -u)" = 0 ] || sudo=sudo
    if [ -z "$needed" ] && ! ${sudo:+sudo -n} true 2>/dev/null; then # they are worth no password
        echo "The game runs without these packages, which an administrator can install:" $missing
        return 0
    fi
    echo "Installing" $missing
    if type ${sudo:-apt-get} >/dev/null 2>&1 && $sudo apt-get update -qq &&
        $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >/dev/null ||
        [ -z "$needed" ]
    then
        return 0
    fi
    type sudo >/dev/null 2>&1 || sudo=
    cat >&2 <<END
They could not be installed. An administrator has to run this command; then $0 goes on:

    ${sudo:+sudo }apt-get update && ${sudo:+sudo }apt-get install --no-install-recommends ${missing//$'\n'/ }

END
    exit 1
}

has_display() { [ -n "${DISPLAY:-}${WAYLAND_DISPLAY:-}${SDL_VIDEODRIVER:-}" ]; }

need_display()
{
    if ! has_display; then
        echo "The game needs a display: neither DISPLAY nor WAYLAND_DISPLAY is set." >&2
        exit 1
    fi
}

# in_turn WORK COMMAND ...: two commands that do the same work here at once would break each other.
in_turn()
{
    mkdir -p build
    # Where root was the first to build, a plain user can't open the lock; with a build/ of his own he can replace it.
    [ ! -e "build/$1.lock" ] || [ -w "build/$1.lock" ] || rm -f "build/$1.lock"
    {
        flock -w 1 9 || { echo "Another command builds here already; this one waits for it"; flock 9 || true; }
        "${@:2}"
    } 9>"build/$1.lock"
}

# build PRESET [TARGET ...]
build()
{
    in_turn packages install_packages
    in_turn "$1" build_preset "$@"
}

build_preset()
{
    local preset=$1 log
    shift
    # In a clone that was moved or copied, it would fail, or build the sources at the old place.
    if [ -e "build/$preset/CMakeCache.txt" ] &&
        [ ! "$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$preset/CMakeCache.txt")" -ef . ]
    then
        rm -rf "build/$preset"
    fi
    if [ ! -e "build/$preset/build.ninja" ] || [ -n "${CI:-}" ]; then
        log=build/configure-$preset.log
        cmake --preset "$preset" ${CI:+-DPWAR_WERROR=ON} >"$log" || { cat "$log"; return 1; }
    fi
    cmake --build "build/$preset" -j "$JOBS" ${1:+--target "$@"}
}
