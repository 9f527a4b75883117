# Sourced by ./play, ./test, ./bench and ./fuzz: installs what is missing and builds, saying what it does.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

say() { printf '\033[1m== %s\033[0m\n' "$*"; }
fail() { printf '\033[31m%s\033[0m\n' "$1" >&2; [ $# -lt 2 ] || printf '%s\n' "$2" >&2; exit 1; }

clang=""
with_tests=ON  # OFF for ./play, which needs a third fewer packages without the tests

# Fills `clang` with the newest version from 16 on that goes with the system's libraries: one that is installed, or else
# one that is offered.
choose_clang() {
    newest() {
        local rapidjson most=99
        rapidjson=$(apt-cache policy rapidjson-dev 2>/dev/null | sed -n 's/^  Candidate: //p')
        # Before this version, as in Debian 12 and Ubuntu 24.04, a line in it is an error for clang 19 and later.
        dpkg --compare-versions "${rapidjson/(none)/0}" ge 1.1.0+dfsg2-7.3 || most=18
        grep -oE '[0-9]+$' | awk -v most="$most" '$1 >= 16 && $1 <= most' | sort -n | tail -n 1
    }
    clang=$(compgen -c clang++- | newest) || true
    [ -z "$clang" ] || return 0
    update_lists
    clang=$({ compgen -c clang++-; apt-cache search --names-only '^clang-[0-9]+$' | cut -d' ' -f1; } | newest) || true
    [ -n "$clang" ] || fail "This system offers no clang of version 16 or newer that goes with its libraries." \
        "Debian 12 and 13 and Ubuntu 24.04 do. With another system, install one yourself, so that \"clang++-16\" or the like is found."
}

# Runs the command as root, with sudo if necessary.
as_root() {
    [ "$(id -u)" != 0 ] || { "$@"; return; }
    { command -v sudo && sudo -l "$1"; } >/dev/null ||
        fail "Some packages are missing, and only root can install them." "Run this command once as root, or as somebody who may use sudo."
    sudo "$@"
}

lists_are_new=""
update_lists() {
    [ -z "$lists_are_new" ] || return 0
    say "Asking for the lists of packages"
    as_root apt-get update -q || fail "The package lists could not be read." "Check the network and /etc/apt/sources.list."
    lists_are_new=yes
}

# install_missing PACKAGE...: installs those of the packages that are missing.
install_missing() {
    local installed missing
    # One question for all of them: asking for each alone takes half a second at every start.
    installed=$(dpkg-query -W -f '${Package} ${Status}\n' "$@" 2>/dev/null | sed -n 's/ install ok installed$//p') || true
    # A program that came from elsewhere will do; its package might not go together with it.
    missing=$(for package in $(comm -23 <(printf '%s\n' "$@" | sort) <(sort <<<"$installed")); do
        command -v "$package" >/dev/null || echo "$package"
    done)
    [ -n "$missing" ] || return 0
    update_lists
    say "Installing $(echo "$missing" | wc -l) packages: $(echo $missing)"
    as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -q --no-install-recommends $missing ||
        fail "The packages could not be installed." "The lines above say why."
}

install_packages() {
    local lists=(tools/packages.txt)
    [ "$with_tests" = OFF ] || lists+=(tools/packages-tests.txt)
    choose_clang
    install_missing $(grep -hvE '^(#|$)' "${lists[@]}" | sed "s/CLANG/$clang/")
}

# A compile job takes up to so many megabytes. More jobs than fit into the free memory would make the system swap.
MEGABYTES_A_JOB=700
limit_jobs() {
    local free jobs wanted=${CMAKE_BUILD_PARALLEL_LEVEL:-$(($(nproc) + 2))}
    free=$(awk '/^MemAvailable:/ {print int($2 / 1024)}' /proc/meminfo)
    jobs=$((free / MEGABYTES_A_JOB))
    [ "$jobs" -lt "$wanted" ] || return 0
    export CMAKE_BUILD_PARALLEL_LEVEL=$((jobs > 0 ? jobs : 1))
    [ "$jobs" -ge "$(nproc)" ] ||
        say "$free MB of memory are free: enough for $CMAKE_BUILD_PARALLEL_LEVEL at once of $wanted compile jobs, so the build takes longer"
}

# build PRESET [TARGET...]
build() {
    local preset=$1 compiler output
    shift
    limit_jobs
    compiler=$(sed -n 's/^CMAKE_CXX_COMPILER:.*=//p' "build/$preset/CMakeCache.txt" 2>/dev/null) || true
    # After an upgrade of the system, another compiler begins anew.
    [ -z "$compiler" ] || command -v "$compiler" >/dev/null || rm -r "build/$preset"/CMake{Cache.txt,Files} "build/$preset/build.ninja"
    if [ ! -f "build/$preset/build.ninja" ] ||
        { [ "$with_tests" = ON ] && grep -q '^GAME_TESTS:BOOL=OFF' "build/$preset/CMakeCache.txt"; }; then
        say "Preparing the build ($preset)"
        output=$(mktemp)  # others could guess any other name, and put a link there
        cmake --preset "$preset" -DGAME_TESTS="$with_tests" ${clang:+-DGAME_CLANG="$clang"} >"$output" 2>&1 || { cat "$output"; fail "The build could not be prepared."; }
        rm -f "$output"
    fi
    say "Building ($preset)"
    cmake --build --preset "$preset" ${1:+--target "$@"} || fail "The build failed." "The first error above says where."
}

# Installs and builds what ./play needs. The package manager and the build tools take a second to answer, so they are
# asked only if something has changed: what the build reads, what it wrote, or the installed packages. This compares the
# times at which files changed (ctime), because a copied file may have an older date.
prepare_game() {
    local folder=build/development with_tests=OFF
    if ! game_is_ready "$folder"; then
        install_packages
        mkdir -p "$folder"
        touch "$folder/started.$$"  # later changes may not be part of this build
        build development citygame gameserver gamedata
        mv "$folder/started.$$" "$folder/read"
        touch "$folder/written"
    fi
}
game_is_ready() {
    local changed
    changed=$(find CMakeLists.txt CMakePresets.json cmake src tools data /var/lib/dpkg/status -cnewer "$1/read" -print -quit 2>/dev/null) &&
        [ -z "$changed" ] &&
        changed=$(find "$1/citygame" "$1/tools/gameserver/gameserver" "$1/data" -cnewer "$1/written" -print -quit 2>/dev/null) &&
        [ -z "$changed" ]
}
