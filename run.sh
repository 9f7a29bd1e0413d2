#!/bin/sh
# Installs what is missing, builds the release and starts KORVEX with the given keys. Without keys it computes the example
# and, where there is a screen, shows it.
set -e
ordner=$(cd "$(dirname "$0")" && pwd)
"$ordner/pakete.sh" bau
[ -x "$ordner/build/KORVEX" ] || echo "Building KORVEX. This takes a few minutes, once." >&2
{ cmake -S "$ordner" -B "$ordner/build" -G Ninja && cmake --build "$ordner/build" --target KORVEX; } >"$ordner/build.log" 2>&1 ||
  { cat "$ordner/build.log" >&2; exit 1; }
# The pages behind the help button. The program runs without them too.
[ -e "$ordner/build/onlinehilfe/deutsch/onlinehilfeKORVEX.pdf" ] ||
  cmake --build "$ordner/build" --target onlinehilfe >>"$ordner/build.log" 2>&1 || true
if [ $# -eq 0 ]; then
  cd "$ordner/examples"
  "$ordner/build/KORVEX" INPUT=kragarm.inp
  [ -n "$DISPLAY" ] || exit 0
  set -- GEOMETRIE=kragarm.inp ERGEBNIS=kragarm.bof
fi
exec "$ordner/build/KORVEX" "$@"
