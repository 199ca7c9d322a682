# Shared by play, test and CI: installs the packages that are missing, then builds one preset.
# Usage: . tools/setup.sh; install_missing_packages; build_game PRESET [TARGET...]

# Prints what packages.txt names and isn't installed. In place of version 19 of the compiler, a later one that is the
# system's own will do.
list_missing_packages() {
    local wanted known own="" names package missing
    wanted=$(grep -v '^#' packages.txt)
    known=$(dpkg-query -W -f='${db:Status-Status} ${Package} ${Version}\n' $wanted ${wanted//-19/} 2>/dev/null || true)
    known=$'\n'$known
    if [[ $known =~ $'\n'"installed clang "[0-9]+:([0-9]+) ]] && [ "${BASH_REMATCH[1]}" -ge 19 ]; then
        own=${wanted//-19/}
    fi
    for names in "$wanted" ${own:+"$own"}; do
        missing=""
        for package in $names; do
            [[ $known == *$'\n'"installed $package "* ]] || missing+=" $package"
        done
        [ -n "$missing" ] || break
    done
    echo "$missing"
}

# Prints the packages given under the names that they have here: later systems know no version 19 of the compiler.
name_packages() {
    local own
    own=$(apt-cache show --no-all-versions clang 2>/dev/null | sed -n 's/^Version: [0-9]*:\([0-9]*\).*/\1/p')
    if [ "${own:-0}" -lt 19 ] || apt-cache show clang-19 >/dev/null 2>&1; then echo "$1"; else echo "${1//-19/}"; fi
}

install_missing_packages() {
    local missing="" asroot=""
    if ! command -v apt-get >/dev/null; then
        command -v clang++-19 clang++ >/dev/null || missing+=" clang++ (19 or later)"
        command -v cmake >/dev/null || missing+=" cmake"
        command -v ninja >/dev/null || missing+=" ninja"
        [ -z "$missing" ] && return
        echo "These programs are missing:$missing." >&2
        echo "This system has no apt-get, so they can't be installed from here. Install them and what else packages.txt" >&2
        echo "lists, under the names that your system gives it, and start this again." >&2
        exit 1
    fi
    missing=$(list_missing_packages)
    [ -z "$missing" ] && return
    missing=$(name_packages "$missing")
    if [ "$(id -u)" -ne 0 ]; then
        if ! command -v sudo >/dev/null; then
            echo "Installing needs administrator rights, and there is no sudo here. As root, run: apt-get install" $missing >&2
            exit 1
        fi
        asroot=sudo
    fi
    echo "These packages are missing and will be installed:" $missing
    [ -z "$asroot" ] || echo "Installing them needs administrator rights."
    $asroot apt-get update
    $asroot env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends $(name_packages "$missing")
}

# Anew, too, when this folder was moved or copied, or the compiler is another one: a build folder holds the path that it
# was made in, and what was precompiled by one version of the compiler is of no use to another.
configure_game() {
    local folder=build/$1 cache
    cache=$(cat "$folder/CMakeCache.txt" 2>/dev/null || true)
    [ -f "$folder/build.ninja" ] && [[ $cache == *$'\n'"CMAKE_HOME_DIRECTORY:INTERNAL=$PWD"$'\n'* ]] &&
        [[ $cache =~ $'\n'CMAKE_CXX_COMPILER:[A-Z]+=([^$'\n']+) ]] &&
        [ "$("${BASH_REMATCH[1]}" --version 2>/dev/null)" = "$(<"$folder/compiler.txt")" ] && return
    mkdir -p build
    rm -f "$folder/build.ninja"  # without it, the next start tries again
    cmake --fresh --preset "$1" >build/configure.log 2>&1 || { cat build/configure.log; exit 1; }
}

# One at a time: two that are started together would write the same files.
build_game() {
    local preset=$1
    shift
    install_missing_packages
    mkdir -p build
    (
        flock -n 9 || { echo "Waiting for another build in this folder."; flock 9; }
        configure_game "$preset"
        cmake --build --preset "$preset" ${1:+--target "$@"} 9>&-
    ) 9>build/lock
}
