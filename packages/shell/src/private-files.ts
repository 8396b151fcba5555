// What the application writes is its user's alone: the browser's files too, and also in a folder that others may read.

let usual: number | undefined;

/** Holds from here on, for this process and whatever it starts. */
export function keepFilesPrivate(): void {
  usual ??= process.umask(0o077);
}

/** The command for a program that the person goes on with by themselves: its files get the rights that are usual here. */
export function withUsualRights(
  program: string,
  args: readonly string[],
): { program: string; args: readonly string[] } {
  if (usual === undefined || process.platform === 'win32') return { program, args };
  return { program: '/bin/sh', args: ['-c', 'umask "$0"; exec "$@"', usual.toString(8), program, ...args] };
}
