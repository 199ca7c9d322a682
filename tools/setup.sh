# Shared by play and test: installs the packages that are missing, then builds one preset.
# Usage: . tools/setup.sh; build_game PRESET [TARGET...]

install_missing_packages() {
    local wanted missing asroot=""
    wanted=$(grep -v '^#' packages.txt)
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
    $asroot apt-get update -qq
    $asroot env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >/dev/null
}

build_game() {
    local preset=$1
    shift
    install_missing_packages
    if [ ! -f "build/$preset/build.ninja" ]; then
        mkdir -p build
        cmake --preset "$preset" >build/configure.log 2>&1 || { cat build/configure.log; exit 1; }
    fi
    cmake --build --preset "$preset" ${1:+--target "$@"}
}
