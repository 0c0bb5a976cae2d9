# Sourced by run, test and bench/run: what they share. They start it from the top folder of the checkout.

# install_packages LIST...: installs what these files name and this Debian machine lacks.
install_packages() {
    local wanted missing as_root=
    command -v dpkg-query >/dev/null || return 0
    wanted=$(grep -hv '^#' "$@")
    missing=$(comm -23 <(sort -u <<<"$wanted" | grep .) \
        <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' $wanted 2>/dev/null | sed -n 's/^installed //p' | sort -u))
    [ -n "$missing" ] || return 0
    echo "Installing Debian packages:" $missing
    [ "$(id -u)" = 0 ] || as_root=sudo
    $as_root apt-get update -qq
    $as_root env DEBIAN_FRONTEND=noninteractive \
        apt-get install -y -qq --no-install-recommends -o DPkg::Lock::Timeout=600 $missing >/dev/null
}

# compile PRESET [TARGET...]: builds into build/PRESET, which is configured.
compile() {
    local preset=$1 targets=() quiet=()
    shift
    [ $# = 0 ] || targets=(--target "$@")
    [ -t 1 ] || quiet=(-- --quiet)
    echo "Building build/$preset"
    cmake --build "build/$preset" "${targets[@]}" "${quiet[@]}"
}

is_configured() { [ "build/$1/build.ninja" -nt CMakePresets.json ]; }

# Builds the program alone, which takes none of the tests' packages.
build_program() {
    install_packages cmake/packages.txt
    is_configured release || cmake --preset release -DTARVOMI_TESTS=OFF >/dev/null
    compile release tarvomi
}

# build PRESET [TARGET...]: builds with tests and measurements, also where the program alone was built before.
build() {
    install_packages cmake/packages.txt cmake/test_packages.txt
    if ! is_configured "$1" || ! grep -qx 'TARVOMI_TESTS:BOOL=ON' "build/$1/CMakeCache.txt"; then
        cmake --preset "$1" -DTARVOMI_TESTS=ON >/dev/null
    fi
    compile "$@"
}
