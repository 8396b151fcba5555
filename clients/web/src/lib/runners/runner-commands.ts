// What people type on a machine that is to become a runner.

/** `server` is the service's address as the window has it; it may have been typed with a slash at its end. */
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
