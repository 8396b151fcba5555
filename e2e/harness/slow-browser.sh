#!/bin/sh
# The browser as on a busy machine: the process that is to show the windows starts later than others that follow it.
case "$*" in *--remote-debugging-pipe*) sleep 0.5 ;; esac
exec "$REAL_BROWSER" "$@"
