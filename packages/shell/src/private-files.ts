// Files that the application and its browser write are readable for their user alone, even in a folder that other users
// may read.

let usual: number | undefined;

/** Applies from now on to this process and to those that it starts. */
export function keepFilesPrivate(): void {
  usual ??= process.umask(0o077);
}

/** The command for a program that the user goes on working with: its files get the usual permissions. */
export function withUsualRights(
  program: string,
  args: readonly string[],
): { program: string; args: readonly string[] } {
  if (usual === undefined || process.platform === 'win32') return { program, args };
  return { program: '/bin/sh', args: ['-c', 'umask "$0"; exec "$@"', usual.toString(8), program, ...args] };
}
