# Sourced by run, test and bench/run: what they share. They start it from the top folder of the checkout.

# Installs what packages.txt lists and this Debian machine lacks.
install_packages() {
    local wanted missing as_root=
    command -v dpkg-query >/dev/null || return 0
    wanted=$(grep -v '^#' cmake/packages.txt)
    missing=$(comm -23 <(sort -u <<<"$wanted" | grep .) \
        <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' $wanted 2>/dev/null | sed -n 's/^installed //p' | sort -u))
    [ -n "$missing" ] || return 0
    echo "Installing Debian packages:" $missing
    [ "$(id -u)" = 0 ] || as_root=sudo
    $as_root apt-get update -qq
    $as_root env DEBIAN_FRONTEND=noninteractive \
        apt-get install -y -qq --no-install-recommends -o DPkg::Lock::Timeout=600 $missing >/dev/null
}

# build PRESET [TARGET...]: configures where needed, then builds into build/PRESET.
build() {
    local preset=$1 targets=() quiet=()
    shift
    [ $# = 0 ] || targets=(--target "$@")
    [ -t 1 ] || quiet=(-- --quiet)
    install_packages
    echo "Building build/$preset"
    [ "build/$preset/build.ninja" -nt CMakePresets.json ] || cmake --preset "$preset" >/dev/null
    cmake --build "build/$preset" "${targets[@]}" "${quiet[@]}"
}
