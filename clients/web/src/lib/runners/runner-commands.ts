// The commands that make a machine a runner.

/** `server` is the service's address as the user has typed it, perhaps with a slash at its end. */
export function runnerCommands(server: string, token: string) {
  const site = server.replace(/\/+$/, '');
  return {
    installOnUnix: `curl -fsSL ${site}/install.sh | sh`,
    installOnWindows: `irm ${site}/install.ps1 | iex`,
    registerAndRun: `corvantile-runner register --server ${server} --token ${token}\ncorvantile-runner run`,
    signInAndRun: 'corvantile-runner login\ncorvantile-runner run',
    runAsService: 'corvantile-runner service install\ncorvantile-runner service start',
  };
}
