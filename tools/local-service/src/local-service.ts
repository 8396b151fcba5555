// The whole service in this process: starts it, says where it listens, ends it.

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
  /** Takes one line a request; silent without it. */
  log?: (line: string) => void;
}

export interface LocalService {
  /** "http://127.0.0.1:<port>": the service URL to give to the application. */
  readonly address: string;
  readonly signIn: { email: string; password: string };
  /** Ends every connection and shell, and closes the data file. */
  stop(): Promise<void>;
}

export const DEMO_PASSWORD = 'corvantile-demo';

export async function startLocalService(_options: LocalServiceOptions = {}): Promise<LocalService> {
  throw new Error('The local service cannot start yet');
}
