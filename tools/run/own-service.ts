// The service that `npm start` runs on this machine for its application. Several of them may run at once, for the same
// data as well: one has the service, and when it ends another one takes over, at the same address.

import { once } from 'node:events';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { createServer } from 'node:net';
import { join, resolve } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { isPortOfAnotherUser } from '../local-service/src/frame/connection-owner.ts';
import type { LocalService } from '../local-service/src/local-service.ts';
import { outlastFailures } from '../local-service/src/outlast-failures.ts';
import { inTurn, ROOT } from './steps.ts';

const USUAL_PORT = 9400;
const PAUSE_MS = 500;

export interface ServicePlace {
  readonly port: number;
  readonly dataFile: string;
  /** Holds the port for the next start: the application knows its sessions by the service's address. */
  readonly portFile: string;
}

/** An application with a folder of its own gets a service of its own too, beside the usual ones. */
export function servicePlace(args: readonly string[]): Promise<ServicePlace> {
  const option = args.findIndex((argument) => argument.startsWith('--user-data-dir'));
  const own = option === -1 ? undefined : (args[option]?.split('=')[1] ?? args[option + 1]);
  const folder = own ? resolve(own) : join(ROOT, '.local');
  // It holds the service's accounts and the files of its pods.
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const portFile = join(folder, 'service-port');
  return inTurn(async () => {
    const remembered = existsSync(portFile) ? Number(readFileSync(portFile, 'utf8')) : 0;
    const wanted = remembered || (own ? 0 : USUAL_PORT);
    const port = await portNear(wanted);
    // No session can depend on another one yet, and a second start may follow before the service listens.
    if (!wanted) keepPort(portFile, port);
    return { port, dataFile: join(folder, 'service.db'), portFile };
  });
}

/**
 * Runs the service whenever no other one has its port or its data. Settles when `ended` is aborted and the service has
 * stopped; rejects when it can't run.
 */
export async function runServiceUntil(ended: AbortSignal, place: ServicePlace): Promise<void> {
  let hasWaited = false;
  while (!ended.aborted) {
    const service = (await isLocalService(place.port)) ? undefined : await startService(place);
    if (service) {
      keepPort(place.portFile, place.port);
      if (!ended.aborted) await once(ended, 'abort');
      return service.stop();
    }
    if (!hasWaited) {
      console.log(
        `The local service answers at http://127.0.0.1:${place.port}, where it was started before.`,
      );
    }
    hasWaited = true;
    await delay(PAUSE_MS, undefined, { signal: ended }).catch(() => {});
  }
}

/** Gives nothing while another service has the port or the data. */
async function startService({ port, dataFile }: ServicePlace): Promise<LocalService | undefined> {
  // The service's data is readable for its owner alone, in whatever folder it lies. The application, which runs by now,
  // sets the permissions of its own files.
  process.umask(0o077);
  const { startLocalService } = await import('../local-service/src/local-service.ts');
  try {
    const service = await startLocalService({
      port,
      dataFile,
      podStartMs: 1500,
      agentPaceMs: 25,
      demoPassword: process.env.CORVANTILE_DEMO_PASSWORD || undefined,
    });
    outlastFailures();
    console.log(
      `The local service answers at ${service.address} (in a browser, it shows the mails it would send)`,
    );
    console.log(`Sign in as ${service.signIn.email} / ${service.signIn.password}`);
    return service;
  } catch (failure) {
    const { code = '' } = failure as NodeJS.ErrnoException;
    if (code === 'EADDRINUSE' && (await isPortOfAnotherUser(port))) {
      throw new Error(
        `another user's program has just taken port ${port}. The next start takes another port.`,
      );
    }
    if (['EADDRINUSE', 'EBUSY'].includes(code)) return undefined;
    throw failure;
  }
}

/**
 * Recognises a local service by its front page. One that is just starting takes a while to answer. Another user's gets
 * no session: any program can show such a page.
 */
async function isLocalService(port: number): Promise<boolean> {
  if (await isPortOfAnotherUser(port)) return false;
  try {
    const page = await fetch(`http://127.0.0.1:${port}/`, { signal: AbortSignal.timeout(10_000) });
    return (await page.text()).includes('local service');
  } catch {
    return false;
  }
}

/** This port if it is free or a local service has it, else any free one. */
async function portNear(wanted: number): Promise<number> {
  // A service that is ending no longer answers, but may have its port for another moment.
  for (let attempt = 0; attempt < 10; attempt++) {
    const free = await freePort(wanted).catch(() => undefined);
    if (free !== undefined) return free;
    if (await isLocalService(wanted)) return wanted;
    await delay(100);
  }
  return freePort(0);
}

/** This port if nothing else uses it; any free one for 0. */
function freePort(wanted: number): Promise<number> {
  return new Promise((resolvePort, reject) => {
    const server = createServer().once('error', reject);
    server.listen(wanted, '127.0.0.1', () => {
      const { port } = server.address() as AddressInfo;
      server.close(() => resolvePort(port));
    });
  });
}

const keepPort = (file: string, port: number) => writeFileSync(file, `${port}`, { mode: 0o600 });
