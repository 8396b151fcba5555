// The whole service in this process: starts it, says where it listens, ends it.
import { chmodSync, existsSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { hashNewPassword } from './accounts/registration.ts';
import type { Backend } from './backend.ts';
import { Access } from './frame/access.ts';
import { EventHub } from './frame/event-hub.ts';
import { Failures } from './frame/failures.ts';
import { HttpServer, type SocketWelcome } from './frame/http-server.ts';
import { Mailbox } from './frame/mailbox.ts';
import { OneTimeTokens } from './frame/one-time-tokens.ts';
import { RememberedAnswers } from './frame/remembered-answers.ts';
import { Sessions } from './frame/sessions.ts';
import { Store } from './frame/store.ts';
import { Timers } from './frame/timers.ts';
import { PodHost } from './pods/pod-host.ts';
import { Relay } from './pods/relay.ts';
import { users } from './records/accounts.ts';
import { buildDemoWorld, DEMO_EMAIL } from './seed/demo-world.ts';
import { SERVICES } from './service-table.ts';

export interface LocalServiceOptions {
  /** 0, the default, takes a free port. */
  port?: number;
  /** The data file; without one the data lives as long as the process. */
  dataFile?: string;
  /** Forget what the data file holds and seed it anew. */
  fresh?: boolean;
  /** Password of every seeded account. */
  demoPassword?: string;
  /** Seconds until an access token ends; an hour unless given. */
  accessTokenSeconds?: number;
  /** How long a new pod takes to start; 0 unless given. */
  podStartMs?: number;
  /** Pause between two words of an agent; 1 unless given. */
  agentPaceMs?: number;
  /** Takes one line a request; silent without it. */
  log?: (line: string) => void;
}

export interface LocalService {
  /** "http://127.0.0.1:<port>": the service URL to give to the application. */
  readonly address: string;
  readonly signIn: { email: string; password: string };
  /** The internals, for tests that inspect records or trigger events. */
  readonly backend: Backend;
  /** Ends every connection and shell, and closes the data file. */
  stop(): Promise<void>;
}

export const DEMO_PASSWORD = 'corvantile-demo';

export async function startLocalService(options: LocalServiceOptions = {}): Promise<LocalService> {
  const { dataFile, demoPassword = DEMO_PASSWORD, log = () => {} } = options;
  const failures = new Failures();
  const server = new HttpServer({ failures, log });
  // The port first: when another service has it, this one leaves the data file alone.
  await server.listen(options.port ?? 0);

  // Ended from the last to the first. What the others need to the end stands before the server.
  const ends: (() => void | Promise<void>)[] = [() => server.dispose()];
  let stopped: Promise<void> | undefined;
  const stop = () => {
    stopped ??= (async () => {
      for (const end of ends.reverse()) await end();
    })();
    return stopped;
  };
  try {
    if (dataFile && options.fresh) forget(dataFile);
    const store = new Store(dataFile ?? ':memory:');
    ends.unshift(() => store.dispose());
    const folder = dataFile ? resolve(`${dataFile}-pods`) : mkdtempSync(join(tmpdir(), 'corvantile-pods-'));
    if (dataFile) closeToOthers(dataFile, folder);
    // On Windows the shells that have just been ended still hold their folders.
    const removeFolder = () => rm(folder, { recursive: true, force: true, maxRetries: 10 });
    if (!dataFile) ends.unshift(removeFolder);

    const events = new EventHub();
    const timers = new Timers(log);
    ends.push(() => timers.dispose());
    const pods = new PodHost({
      store,
      events,
      timers,
      folder,
      startMs: options.podStartMs ?? 0,
      agentPaceMs: options.agentPaceMs ?? 1,
    });
    ends.push(() => pods.dispose());
    const sessions = new Sessions(store, options.accessTokenSeconds ?? 3600);
    const backend: Backend = {
      address: server.address,
      store,
      sessions,
      tokens: new OneTimeTokens(store),
      access: new Access(store, sessions),
      events,
      failures,
      timers,
      mails: new Mailbox(store),
      pods,
      relay: new Relay(pods, store),
      log,
    };

    register(server, backend);
    if (users(store).all().length === 0) await seed(backend, demoPassword);
    pods.resumeAll();
    for (const service of SERVICES) if (service.start) ends.push(service.start(backend));
    server.open(new RememberedAnswers(store, sessions, timers));
    return {
      address: server.address,
      signIn: { email: DEMO_EMAIL, password: demoPassword },
      backend,
      stop,
    };
  } catch (error) {
    await stop();
    throw error;
  }
}

function register(server: HttpServer, backend: Backend): void {
  for (const service of SERVICES) {
    server.connect((router) => service.routes?.(router, backend));
    server.web(service.web?.(backend) ?? []);
  }
  server.webSocket('/api/v1/events', (url, request) =>
    welcomeListener(backend, url, request.headers.authorization),
  );
  for (const relay of ['/relay', '/local-relay']) {
    server.webSocket(`${relay}/browser/relay`, (url) => backend.relay.welcome(url));
  }
}

async function seed(backend: Backend, password: string): Promise<void> {
  // All accounts share one password, so it is hashed once: a service that starts for a test should be there at once.
  const passwordHash = await hashNewPassword(password);
  backend.store.together(() => {
    const world = buildDemoWorld(backend, passwordHash);
    for (const service of SERVICES) service.seed?.(backend, world);
  });
}

function welcomeListener(
  { sessions, access, events }: Backend,
  url: URL,
  authorization?: string,
): SocketWelcome {
  try {
    const user = sessions.userOfHeader(authorization);
    try {
      const { org } = access.memberOf(user, url.searchParams.get('org') ?? '');
      return (socket) => events.attach(socket, org.id, user.id);
    } catch {
      return { refuse: 403 };
    }
  } catch {
    return { refuse: 401 };
  }
}

/**
 * Makes accounts and the files of pods readable for their owner alone, also those that were created with the usual
 * permissions.
 */
function closeToOthers(dataFile: string, podFolder: string): void {
  for (const ending of ['', '-wal', '-shm']) {
    if (existsSync(dataFile + ending)) chmodSync(dataFile + ending, 0o600);
  }
  mkdirSync(podFolder, { recursive: true });
  chmodSync(podFolder, 0o700);
}

function forget(dataFile: string): void {
  for (const ending of ['', '-wal', '-shm', '-pods'])
    rmSync(dataFile + ending, { recursive: true, force: true });
}
