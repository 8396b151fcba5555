#!/bin/sh
# Installs the runner program of a local service, where the shell finds it if that needs no other user.
set -eu
find_folder() {
  for folder in "$HOME/.local/bin" "$HOME/bin" /usr/local/bin; do
    case ":$PATH:" in
      *":$folder:"*) mkdir -p "$folder" 2>/dev/null && [ -w "$folder" ] && echo "$folder" && return ;;
    esac
  done
  echo "$HOME/.local/bin"
}
target=${CORVANTILE_BIN:-$(find_folder)}
mkdir -p "$target"
cat >"$target/corvantile-runner.new" <<'END-OF-PROGRAM'
@PROGRAM@
END-OF-PROGRAM
chmod 755 "$target/corvantile-runner.new"
mv "$target/corvantile-runner.new" "$target/corvantile-runner"
echo "Installed $target/corvantile-runner"
case ":$PATH:" in
  *":$target:"*) ;;
  *)
    echo 'Your shell does not look there yet. Let it, here and in the file that it reads at its start, with'
    echo "  export PATH=\"$target:\$PATH\""
    ;;
esac
