#!/bin/sh
# The runner program of a local service: registers this machine, keeps it online, and runs as a service of the system.
# The pods of such a runner run inside the local service itself, which is on this machine anyway.
set -eu
version='@VERSION@'
server='@SERVER@'
folder="$HOME/.corvantile"
config="$folder/config.yaml"
newline='
'

fail() {
  echo "corvantile-runner: $1" >&2
  exit 1
}

usage() {
  cat >&2 <<'USAGE'
Usage: corvantile-runner COMMAND
  register --server URL --token TOKEN   register this machine with a token from the application
  login [--server URL]                  register it by signing in with a browser
  run                                   keep it online until it is ended
  service install | start | stop | status | uninstall
                                        run in the background, also after the next sign-in
  --version
USAGE
  exit 2
}

configured() { sed -n "s/^$1: *//p" "$config" 2>/dev/null || true; }

# Sends the JSON text $2 to the path $1. Secrets travel over standard input, where no list of processes shows them.
# Sets $status ("000" without an answer) and $body.
ask() {
  reply=$(printf '%s' "$2" | curl -s --noproxy '*' --max-time 30 -w '\n%{http_code}' \
    -H 'Content-Type: application/json' --data-binary @- "$server$1") || true
  status=${reply##*"$newline"}
  body=${reply%"$newline"*}
}

complaint() {
  if [ "$status" = 000 ]; then
    echo "Nothing answers at $server"
  else
    said=$(printf '%s' "$body" | sed -n 's/.*"message":"\([^"]*\)".*/\1/p')
    echo "${said:-The service answered with status $status}"
  fi
}

machine() {
  system=$(uname -s | tr '[:upper:]' '[:lower:]')
  case "$(uname -m)" in
    x86_64) processor=amd64 ;;
    aarch64 | arm64) processor=arm64 ;;
    *) processor=$(uname -m | tr -cd '[:alnum:]_') ;;
  esac
  if [ "$system" = darwin ]; then
    memory=$(sysctl -n hw.memsize)
  else
    memory=$(awk '/^MemTotal:/ { printf "%.0f", $2 * 1024 }' /proc/meminfo)
  fi
  printf '"nodeId":"%s","version":"%s","host":{"os":"%s","arch":"%s","cpu_cores":%s,"memory":%s}' \
    "$(uname -n | tr -c '[:alnum:]._\n-' '-')" "$version" "$system" "$processor" \
    "$(getconf _NPROCESSORS_ONLN)" "${memory:-0}"
}

# What the service answers is this machine's configuration.
keep_registration() {
  mkdir -p "$folder"
  (umask 077 && printf '%s\n' "$body" >"$config.new")
  mv "$config.new" "$config"
  echo "This machine is the runner $(configured node_id) of $(configured org_slug)."
}

register() {
  case "$token" in
    '' | *[!A-Za-z0-9_-]*) fail 'Give the registration token that the application shows: --token TOKEN' ;;
  esac
  ask /api/v1/runners/register "{\"token\":\"$token\",$(machine)}"
  [ "$status" = 200 ] || fail "$(complaint)"
  keep_registration
}

login() {
  ask /api/v1/runners/login "{$(machine)}"
  [ "$status" = 200 ] || fail "$(complaint)"
  key=$(printf '%s' "$body" | sed -n 's/.*"authKey":"\([^"]*\)".*/\1/p')
  echo 'Let this runner in with the application or a browser, at'
  echo "  $server$(printf '%s' "$body" | sed -n 's/.*"route":"\([^"]*\)".*/\1/p')"
  while :; do
    ask /api/v1/runners/login/result "{\"authKey\":\"$key\"}"
    case "$status" in
      200) break ;;
      202 | 000 | 5??) sleep 2 ;;
      *) fail "$(complaint)" ;;
    esac
  done
  keep_registration
}

report() { ask /api/v1/runners/presence "{\"key\":\"$(configured key)\",\"online\":$1}"; }

run() {
  [ -f "$config" ] || fail 'This machine is not registered yet: see corvantile-runner register'
  server=$(configured server)
  pause=''
  trap 'trap "" TERM INT HUP; [ -z "$pause" ] || kill "$pause" 2>/dev/null || true; report false; exit 0' TERM INT HUP
  was=''
  while :; do
    report true
    case "$status" in
      2??) now="Runner $(configured node_id) is online. Its pods run inside the local service." ;;
      401) fail "$(complaint)" ;;
      *) now="$(complaint). Trying again." ;;
    esac
    [ "$now" = "$was" ] || echo "$now"
    was=$now
    sleep 5 &
    pause=$!
    wait "$pause" || true
  done
}

program() {
  case "$0" in
    /*) echo "$0" ;;
    */*) echo "$(pwd)/$0" ;;
    *) command -v -- "$0" ;;
  esac
}

# A user unit of systemd, or an agent of launchd, as the application itself sets them up.
unit=corvantile-runner.service
unit_file="$HOME/.config/systemd/user/$unit"
agent=com.corvantile.runner
agent_file="$HOME/Library/LaunchAgents/$agent.plist"

on_linux() {
  command -v systemctl >/dev/null || fail 'There is no systemd here. Use corvantile-runner run instead.'
  case "$1" in
    install)
      quoted=$(program | sed 's/["\\]/\\&/g; s/%/%%/g; s/\$/$$/g')
      mkdir -p "$(dirname "$unit_file")"
      cat >"$unit_file" <<UNIT
[Unit]
Description=Corvantile runner
After=network-online.target

[Service]
ExecStart="$quoted" run
Environment="PATH=$(printf '%s' "$PATH" | sed 's/["\\]/\\&/g; s/%/%%/g')"
Restart=always
RestartSec=5

[Install]
WantedBy=default.target
UNIT
      systemctl --user daemon-reload
      systemctl --user enable "$unit"
      ;;
    start) systemctl --user restart "$unit" ;;
    stop) systemctl --user stop "$unit" ;;
    status) systemctl --user --no-pager status "$unit" ;;
    uninstall)
      systemctl --user disable --now "$unit"
      rm -f "$unit_file"
      systemctl --user daemon-reload
      ;;
  esac
}

on_darwin() {
  domain="gui/$(id -u)"
  case "$1" in
    install)
      escape() { sed 's/&/\&amp;/g; s/</\&lt;/g; s/>/\&gt;/g'; }
      log=$(printf '%s' "$HOME/Library/Logs/corvantile-runner.log" | escape)
      mkdir -p "$(dirname "$agent_file")"
      cat >"$agent_file" <<AGENT
<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0"><dict>
  <key>Label</key><string>$agent</string>
  <key>ProgramArguments</key><array><string>$(program | escape)</string><string>run</string></array>
  <key>EnvironmentVariables</key><dict><key>PATH</key><string>$(printf '%s' "$PATH" | escape)</string></dict>
  <key>RunAtLoad</key><true/>
  <key>KeepAlive</key><true/>
  <key>StandardOutPath</key><string>$log</string>
  <key>StandardErrorPath</key><string>$log</string>
</dict></plist>
AGENT
      ;;
    start)
      launchctl kickstart -k "$domain/$agent" 2>/dev/null || launchctl bootstrap "$domain" "$agent_file"
      ;;
    stop) launchctl bootout "$domain/$agent" ;;
    status) launchctl print "$domain/$agent" ;;
    uninstall)
      launchctl bootout "$domain/$agent" 2>/dev/null || true
      rm -f "$agent_file"
      ;;
  esac
}

command=${1:-}
[ $# -gt 0 ] && shift
case "$command" in
  --version) echo "corvantile-runner $version" ;;
  register | login)
    token=''
    while [ $# -gt 0 ]; do
      [ $# -gt 1 ] || usage
      case "$1" in
        --server) server=${2%/} ;;
        --token) token=$2 ;;
        *) usage ;;
      esac
      shift 2
    done
    [ -n "$server" ] || fail 'Give the address of the service: --server URL'
    "$command"
    ;;
  run) run ;;
  service)
    case "${1:-}" in install | start | stop | status | uninstall) ;; *) usage ;; esac
    case "$(uname -s)" in
      Linux) on_linux "$1" ;;
      Darwin) on_darwin "$1" ;;
      *) fail 'This system is not known here. Use corvantile-runner run instead.' ;;
    esac
    [ "$1" = status ] || echo "Done: service $1"
    ;;
  *) usage ;;
esac
