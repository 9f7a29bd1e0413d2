#!/bin/sh
# pakete.sh GROUP...: installs the Debian packages of these groups of pakete.txt that are missing.
set -e
liste=$(dirname "$0")/pakete.txt
fehlend=
for gruppe in "$@"; do
  for paket in $(awk -v g="[$gruppe]" '/^\[/ { an = $0 == g; next } an && !/^#/' "$liste"); do
    dpkg-query -W -f '${Status}' "$paket" 2>/dev/null | grep -q 'ok installed' || fehlend="$fehlend $paket"
  done
done
[ -z "$fehlend" ] && exit 0
sudo=
[ "$(id -u)" -eq 0 ] || sudo=sudo
$sudo apt-get update
$sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends $fehlend
