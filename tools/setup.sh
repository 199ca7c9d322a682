# Shared by play, test and CI: installs the packages that are missing, then builds one preset.
# Usage: . tools/setup.sh; install_missing_packages; build_game PRESET [TARGET...]

install_missing_packages() {
    local wanted missing asroot=""
    wanted=$(grep -v '^#' packages.txt)
    if ! command -v apt-get >/dev/null; then
        command -v clang++-19 >/dev/null && command -v cmake >/dev/null && command -v ninja >/dev/null && return
        echo "This system has no apt-get, so packages can't be installed from here. Install what packages.txt lists," >&2
        echo "under the names that your system gives it, and start this again. It was tried on Debian 12." >&2
        exit 1
    fi
    missing=$(comm -23 <(sort <<<"$wanted") \
        <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' $wanted 2>/dev/null | sed -n 's/^installed //p' | sort -u))
    [ -z "$missing" ] && return
    echo "These packages are missing and will be installed:" $missing
    if [ "$(id -u)" -ne 0 ]; then
        if ! command -v sudo >/dev/null; then
            echo "Installing needs administrator rights, and there is no sudo here. As root, run: apt-get install" $missing >&2
            exit 1
        fi
        echo "Installing them needs administrator rights."
        asroot=sudo
    fi
    $asroot apt-get update
    $asroot env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends $missing
}

# Anew, too, when this folder was moved or copied: a build folder holds the path that it was made in.
configure_game() {
    local folder=build/$1
    [ -f "$folder/build.ninja" ] && grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$folder/CMakeCache.txt" && return
    mkdir -p build
    cmake --fresh --preset "$1" >build/configure.log 2>&1 || { cat build/configure.log; exit 1; }
}

# What was precompiled by one version of the compiler is of no use to another, and dates of files don't tell.
note_compiler() {
    local file=build/$1/compiler.txt version
    version=$(clang++-19 --version)
    [ "$version" = "$(cat "$file" 2>/dev/null)" ] || echo "$version" >"$file"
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
        note_compiler "$preset"
        cmake --build --preset "$preset" ${1:+--target "$@"} 9>&-
    ) 9>build/lock
}
