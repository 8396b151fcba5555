#!/bin/sh
# Stands in for `systemctl --user` where there is no systemd: it really runs the program of the unit.
set -eu
shift
folder="$HOME/.config/systemd/user"
pid_file="$folder/pid"
is_running() { [ -f "$pid_file" ] && kill -0 "$(cat "$pid_file")" 2>/dev/null; }
stop() {
  is_running && kill "$(cat "$pid_file")"
  rm -f "$pid_file"
}
case "$1" in
  restart | start)
    stop || true
    program=$(sed -n 's/^ExecStart="\(.*\)" run$/\1/p' "$folder/$2")
    "$program" run >"$folder/log" 2>&1 </dev/null &
    echo $! >"$pid_file"
    ;;
  stop) stop || true ;;
  disable) stop || true ;;
  is-active)
    if is_running; then echo active; else
      # A unit with Restart=always that ends at once.
      echo activating
      exit 3
    fi
    ;;
esac
