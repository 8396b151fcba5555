#!/bin/sh
# Installs a runner program that is enough for a local service: it registers this machine. The pods of such a runner
# run inside the service's own process, so there is nothing more to do for it.
set -e
target="${CORVANTILE_BIN:-$HOME/.local/bin}"
mkdir -p "$target"
cat > "$target/corvantile-runner" <<'PROGRAM'
#!/bin/sh
set -e
server='@SERVER@' token=''
command="$1"
[ $# -gt 0 ] && shift
while [ $# -gt 0 ]; do
  case "$1" in
    --server) server="$2"; shift 2 ;;
    --token) token="$2"; shift 2 ;;
    *) echo "Unknown option $1" >&2; exit 2 ;;
  esac
done
node=$(uname -n)
post() { curl -fsS -X POST -H 'Content-Type: application/json' -d "$2" "$server$1" && echo; }
case "$command" in
  register)
    host=$(printf '{\\"os\\":\\"%s\\",\\"arch\\":\\"%s\\"}' "$(uname -s | tr 'A-Z' 'a-z')" "$(uname -m)")
    post /proto.runner_api.v1.RunnerService/RegisterRunner \
      "{\"token\":\"$token\",\"nodeId\":\"$node\",\"runnerVersion\":\"@VERSION@\",\"hostInfoJson\":\"$host\"}" ;;
  login)
    post /api/v1/runners/login "{\"nodeId\":\"$node\"}" ;;
  run)
    echo "The pods of this machine run inside the local service."
    exec sleep 2147483647 ;;
  *)
    echo "Usage: corvantile-runner register --server URL --token TOKEN | login | run" >&2
    exit 2 ;;
esac
PROGRAM
chmod +x "$target/corvantile-runner"
echo "Installed $target/corvantile-runner"
