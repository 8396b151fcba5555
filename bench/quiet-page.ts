// Drives a window of the application through its developer port, without following its events. Libraries that drive
// browsers follow a page's network traffic, and the browser copies all of it for them.

import { once } from 'node:events';
import { WebSocket } from 'ws';

export interface QuietPage {
  call(method: string, params?: object): Promise<unknown>;
  /** Runs an expression in the page, or a function whose text stands alone, and gives what comes of it. */
  run<Result, Args extends unknown[]>(
    script: string | ((...args: Args) => Result),
    ...args: Args
  ): Promise<Awaited<Result>>;
  /** Settles when the expression holds. */
  until<Args extends unknown[]>(script: (...args: Args) => unknown, ...args: Args): Promise<void>;
  end(): void;
}

interface Answer {
  readonly id: number;
  readonly result?: { result?: { value?: unknown }; exceptionDetails?: object };
  readonly error?: { message: string };
}

/** Takes the first page whose address begins so. */
export async function connectQuietly(developerAddress: string, pageAddress: string): Promise<QuietPage> {
  const pages = (await (await fetch(`${developerAddress}/json`)).json()) as {
    url: string;
    webSocketDebuggerUrl: string;
  }[];
  const found = pages.find(({ url }) => url.startsWith(pageAddress));
  if (!found) throw new Error(`No window shows ${pageAddress}.`);
  const socket = new WebSocket(found.webSocketDebuggerUrl);
  await once(socket, 'open');
  const waiting = new Map<number, (answer: Answer) => void>();
  socket.on('message', (text) => {
    const answer = JSON.parse(String(text)) as Answer;
    waiting.get(answer.id)?.(answer);
    waiting.delete(answer.id);
  });
  let lastId = 0;

  const call = async (method: string, params: object = {}) => {
    const id = ++lastId;
    const answered = new Promise<Answer>((resolve) => waiting.set(id, resolve));
    socket.send(JSON.stringify({ id, method, params }));
    const { result, error } = await answered;
    if (error) throw new Error(`${method}: ${error.message}`);
    if (result?.exceptionDetails) throw new Error(JSON.stringify(result.exceptionDetails));
    return result;
  };
  const run: QuietPage['run'] = async (script, ...args) => {
    const expression =
      typeof script === 'string'
        ? script
        : `(${script})(${args.map((argument) => JSON.stringify(argument)).join()})`;
    const params = { expression, awaitPromise: true, returnByValue: true };
    const { result } = (await call('Runtime.evaluate', params)) as NonNullable<Answer['result']>;
    return result?.value as never;
  };
  return {
    call,
    run,
    async until(script, ...args) {
      // A page that is reloading doesn't answer, or fails.
      while (!(await run(script, ...args).catch(() => false))) {
        await new Promise((resolve) => setTimeout(resolve, 50));
      }
    },
    end: () => socket.terminate(),
  };
}
