// Which user's program is at the other end of a connection from this machine. Every user of the machine can reach a
// port; this service opens shells, so it answers its own user and root alone.
import { readFile } from 'node:fs/promises';
import type { Socket } from 'node:net';

const known = new WeakMap<Socket, Promise<boolean>>();

/** Only Linux tells the owner of a connection; elsewhere all users of the machine count as the service's own. */
export function isFromOwnUser(socket: Socket): Promise<boolean> {
  if (process.platform !== 'linux') return Promise.resolve(true);
  const answer = known.get(socket) ?? askSystem(socket);
  known.set(socket, answer);
  return answer;
}

async function askSystem({ localPort, remotePort }: Socket): Promise<boolean> {
  return isOwnersEnd(await readTables(), { from: remotePort, to: localPort }, process.getuid?.());
}

/** Whether a program of another user than this one and root listens at a port of this machine. */
export async function isPortOfAnotherUser(port: number): Promise<boolean> {
  if (process.platform !== 'linux') return false;
  return hasOtherListener(await readTables(), port, process.getuid?.());
}

async function readTables(): Promise<string> {
  const tables = await Promise.all([
    readFile('/proc/net/tcp', 'latin1'),
    // A program that speaks the newer protocol stands there, with the same ports. Some machines have none of it.
    readFile('/proc/net/tcp6', 'latin1').catch(() => ''),
  ]);
  return tables.join('\n');
}

/**
 * Reads the system's tables of connections. A connection that its program has closed already has no owner and no inode,
 * but is listed as root's.
 */
export function isOwnersEnd(
  tables: string,
  { from, to }: { from: number | undefined; to: number | undefined },
  ownUser: number | undefined,
): boolean {
  const owners = ownersOf(tables, from, to);
  return owners.length > 0 && owners.every((user) => user === 0 || user === ownUser);
}

export function hasOtherListener(tables: string, port: number, ownUser: number | undefined): boolean {
  // Nothing is at the other end of a program that listens.
  return ownersOf(tables, port, 0).some((user) => user !== 0 && user !== ownUser);
}

/** Without an inode there is no owner. */
function ownersOf(tables: string, from: number | undefined, to: number | undefined): (number | undefined)[] {
  return tables
    .split('\n')
    .map((line) => line.trim().split(/\s+/))
    .filter(([, local, remote]) => portOf(local) === from && portOf(remote) === to)
    .map(([, , , , , , , user, , inode]) => (inode === '0' ? undefined : Number(user)));
}

/** Of "0100007F:24B8". */
function portOf(end = ''): number {
  return Number.parseInt(end.slice(end.lastIndexOf(':') + 1), 16);
}
