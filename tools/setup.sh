# Sourced by ./play, ./test, ./bench and ./fuzz: installs what is missing and builds, saying what it does.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

say() { printf '\033[1m== %s\033[0m\n' "$*"; }
fail() { printf '\033[31m%s\033[0m\n' "$1" >&2; [ $# -lt 2 ] || printf '%s\n' "$2" >&2; exit 1; }

with_tests=ON  # ./play prepares none, nor does it install what only they need: a third of all

install_packages() {
    local wanted installed missing lists=(tools/packages.txt)
    [ "$with_tests" = OFF ] || lists+=(tools/packages-tests.txt)
    wanted=$(grep -hvE '^(#|$)' "${lists[@]}")
    # One question for all of them: asking for each alone takes half a second at every start.
    installed=$(dpkg-query -W -f '${Package} ${Status}\n' $wanted 2>/dev/null | sed -n 's/ install ok installed$//p') || true
    # A program that came from elsewhere will do; its package might not go together with it.
    missing=$(for package in $(comm -23 <(sort <<<"$wanted") <(sort <<<"$installed")); do
        command -v "$package" >/dev/null || echo "$package"
    done)
    [ -n "$missing" ] || return 0
    local sudo=()
    if [ "$(id -u)" != 0 ]; then
        command -v sudo >/dev/null || fail "These packages are missing: $missing" "Run this command as root, or install sudo."
        sudo=(sudo)
    fi
    say "Installing $(echo "$missing" | wc -l) packages: $(echo $missing)"
    "${sudo[@]}" apt-get update -q || fail "The package lists could not be read." "Check the network and /etc/apt/sources.list."
    "${sudo[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -q --no-install-recommends $missing ||
        fail "The packages could not be installed." "The lines above say why."
}

# build PRESET [TARGET...]
build() {
    local preset=$1
    shift
    if [ ! -f "build/$preset/build.ninja" ] ||
        { [ "$with_tests" = ON ] && grep -q '^GAME_TESTS:BOOL=OFF' "build/$preset/CMakeCache.txt"; }; then
        say "Preparing the build ($preset)"
        cmake --preset "$preset" -DGAME_TESTS="$with_tests" >"/tmp/configure.$$" 2>&1 || { cat "/tmp/configure.$$"; fail "The build could not be prepared."; }
        rm -f "/tmp/configure.$$"
    fi
    say "Building ($preset)"
    cmake --build --preset "$preset" ${1:+--target "$@"} || fail "The build failed." "The first error above says where."
}

# Installs and builds what ./play needs. Asking the package manager and the build tools takes a second, so it is left out
# while nothing has changed that they would look at: what the build reads, what it wrote, and the installed packages.
# It is the time of the change that counts, not the date that a file bears: that may come from an older copy.
prepare_game() {
    local folder=build/development with_tests=OFF
    if ! game_is_ready "$folder"; then
        install_packages
        mkdir -p "$folder"
        touch "$folder/started.$$"  # what changes from now on may be too late for this build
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
