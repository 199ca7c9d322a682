#!/usr/bin/env bash
# What a newcomer does: sets up a fresh release of Debian in a folder of its own, with nothing but git, and there starts
# the game and runs all tests. Takes what is committed here. Needs root and debootstrap; ends with 77 where such a system
# can't be set up. Usage: tools/try_system.sh trixie
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."

release=${1:?Name a release, as in: tools/try_system.sh trixie}
root=$(mktemp -d -p /var/tmp)
chmod 755 "$root"
trap 'rm -rf --one-file-system "$root"' EXIT

# Runs commands with mounts and processes of their own, which end with them. The shell stays to hear Ctrl+C.
inside() {
    unshare --mount --pid --fork --kill-child bash -c '
        mount -t proc proc "$0/proc" && mount --rbind /dev "$0/dev" &&
        exec chroot "$0" env -i HOME=/root PATH=/usr/sbin:/usr/bin:/sbin:/bin LANG=C.UTF-8 bash -c "$1; exit"' "$root" "$1"
}

set_up() {
    debootstrap --variant=minbase --include=git,ca-certificates "$release" "$root" || return
    # Packages are fetched as this machine does it.
    apt-config dump Acquire::http::Proxy Acquire::Check-Valid-Until >"$root/etc/apt/apt.conf.d/host" || true
    inside "apt-get update"
}

if ! log=$(set_up 2>&1); then
    tail -n 5 <<<"$log" >&2
    echo "A fresh system named $release can't be set up here, so the game wasn't tried on it." >&2
    exit 77
fi
git clone -q . "$root/game"
inside "cd game && tools/try_game.sh && ./test"
