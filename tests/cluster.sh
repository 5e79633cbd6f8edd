#!/usr/bin/env bash
# Starts a Galera cluster of three nodes on the loopback address, with a host on each, and lets many clients
# write at once, also while nodes are killed, hang and come back. Takes some minutes.
set -u
. "$(dirname "$0")/../scripts/setup.sh"
install_packages $(packages_of service) $(packages_of "everything else") galera-4 mariadb-server mariadb-backup rsync
build default cluster_tests
exec build/tests/cluster_tests "$@"
