#!/bin/sh
# Installs what is missing, builds and runs all tests: the folders with sanitizers, whole runs with the release.
set -e
ordner=$(cd "$(dirname "$0")" && pwd)
cd "$ordner"
./pakete.sh bau pruefung
cmake -S . -B build -G Ninja
cmake -S . -B build/pruefung -G Ninja -DKORVEX_PRUEFBAU=ON
cmake --build build --target KORVEX test_laeufe
cmake --build build/pruefung --target tests
# Nothing here may lean on threads of the BLAS library.
export OPENBLAS_NUM_THREADS=1
ctest --test-dir build/pruefung --output-on-failure -j 8
ctest --test-dir build --output-on-failure -R laeufe
