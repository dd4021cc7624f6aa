# Sourced by the commands at the root: installs what is missing and builds.
# The network is only touched when a package of packages.txt is missing.

install_packages() {
    local wanted missing=() package as_root=
    wanted=$(sed 's/#.*//' packages.txt "$@")
    for package in $wanted; do
        dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    if [ "$(id -u)" -ne 0 ]; then
        as_root=$(command -v sudo) || {
            echo "These packages are missing: ${missing[*]}"
            echo "Install them as root, and start again: apt-get install --no-install-recommends ${missing[*]}"
            exit 1
        } >&2
    fi
    echo "Installing ${missing[*]}"
    $as_root apt-get update -qq
    $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}"
}

# build FOLDER TARGET [CMAKE OPTION ...]
# Two builds in one folder would destroy each other's files, so the second one waits. The lock ends with the subshell.
build() (
    folder=build/$1 target=$2 fresh=()
    shift 2
    mkdir -p "$folder"
    exec {lock}>"$folder/lock"
    flock --nonblock "$lock" || { echo "Waiting for another build in $folder" >&2 && flock "$lock"; }
    from=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$folder/CMakeCache.txt" 2>/dev/null) || true
    [ -z "$from" ] || [ "$from" -ef . ] || fresh=(--fresh) # the folder was copied from another checkout
    cmake "${fresh[@]}" -S . -B "$folder" -G Ninja "$@" >/dev/null &&
        cmake --build "$folder" --target "$target"
)
