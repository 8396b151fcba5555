/*
 * Drives the Connect transport over real loopback connections, since what it must get right is how
 * connections fail. Most tests set answers by method on a `LoopbackService`, started anew for each
 * test, and then look at the calls that it recorded. Where the connection itself has to be reset,
 * stall or end early, a bare TCP server writes the HTTP reply by hand. Whether a method's name
 * starts with `Get` or `List` matters throughout, as it decides on second attempts.
 */
import * as diagnosticsChannel from 'node:diagnostics_channel';
import * as net from 'node:net';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { callConnect, changesAnswered, connectFetch } from './connect-transport.ts';
import { type Answer, LoopbackService } from './testing/loopback-service.ts';

let service: LoopbackService;
beforeEach(async () => {
  service = await LoopbackService.start();
});
afterEach(() => service.stop());

const call = (method: string, token = 'tok') =>
  callConnect({ apiUrl: service.url, token }, 'proto.x.v1.XService', method, Uint8Array.of(1, 2));
/**
 * Gives the payload that a failed call carries as JSON in its error's message. If the call
 * succeeds, `unreachable` throws, and the second handler does not catch that, so the test fails.
 */
const failureOf = (work: Promise<unknown>) =>
  work.then(
    () => expect.unreachable('it succeeded'),
    (error: Error) => JSON.parse(error.message),
  );

describe('a call', () => {
  it('posts the bytes with the token and gives the reply', async () => {
    service.methods.set('Echo', ({ body }) => body);
    expect([...(await call('Echo'))]).toEqual([1, 2]);
    expect(service.calls[0]).toMatchObject({ path: '/proto.x.v1.XService/Echo', token: 'tok' });
  });

  it('joins an address that ends in a slash with one slash', async () => {
    service.methods.set('Echo', ({ body }) => body);
    await callConnect(
      { apiUrl: `${service.url}/`, token: '' },
      'proto.x.v1.XService',
      'Echo',
      Uint8Array.of(1),
    );
    expect(service.calls[0]?.path).toBe('/proto.x.v1.XService/Echo');
  });

  const errors: [name: string, answer: Answer, payload: object][] = [
    ['plain text', { status: 404, body: 'gone' }, { kind: 'http', status: 404, message: 'gone' }],
    ['an empty body', { status: 500 }, { kind: 'http', status: 500, message: 'Internal Server Error' }],
    [
      'a Connect error',
      { status: 401, body: '{"code":"unauthenticated","message":"no"}' },
      { kind: 'http', status: 401, code: 'unauthenticated', message: 'no' },
    ],
    [
      'a long message',
      { status: 400, body: JSON.stringify({ message: 'x'.repeat(600) }) },
      { kind: 'http', status: 400, message: 'x'.repeat(500) },
    ],
    [
      'a redirection, which is not followed',
      { status: 307, headers: { Location: 'http://127.0.0.1:1/steal' } },
      { kind: 'http', status: 307, message: 'Temporary Redirect' },
    ],
  ];
  it.each(errors)('reports %s as a service error', async (_name, answer, payload) => {
    service.methods.set('Fail', () => answer);
    expect(await failureOf(call('Fail'))).toEqual(payload);
  });
});

describe('a second attempt', () => {
  /** A service that resets so many connections after reading the request. */
  async function resetting(
    times: number,
  ): Promise<{ url: string; attempts: () => number; close: () => void }> {
    let attempts = 0;
    const server = net.createServer((socket) => {
      // A socket's error without a listener would be thrown and end the test run.
      socket.on('error', () => {});
      socket.once('data', () => {
        // With `times` at 1, the first connection is reset and the second gets the reply.
        if (++attempts <= times) socket.resetAndDestroy();
        else socket.end('HTTP/1.1 200 OK\r\nContent-Length: 2\r\nConnection: close\r\n\r\nok');
      });
    });
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    const { port } = server.address() as net.AddressInfo;
    return { url: `http://127.0.0.1:${port}`, attempts: () => attempts, close: () => server.close() };
  }

  it('is made after a reset for methods that only read, and never for others', async () => {
    const target = await resetting(1);
    const reading = connectFetch(`${target.url}/s/ListTickets`, { headers: {}, body: '' });
    expect(await (await reading).text()).toBe('ok');
    expect(target.attempts()).toBe(2);
    target.close();

    const other = await resetting(1);
    await expect(
      connectFetch(`${other.url}/s/SendChannelMessage`, { headers: {}, body: '' }),
    ).rejects.toThrow();
    expect(other.attempts()).toBe(1);
    other.close();
  });

  it('is not made for a message that had arrived when the network went away', async () => {
    const connections: net.Socket[] = [];
    // Node announces each new client socket on this channel, which gives the test the transport's
    // own end of the connection.
    const note = (message: unknown) => void connections.push((message as { socket: net.Socket }).socket);
    diagnosticsChannel.subscribe('net.client.socket', note);
    service.methods.set('Send', ({ body }) => {
      // The error that macOS reports for an open connection in this case.
      const failure = { code: 'ENETDOWN', syscall: 'read' };
      // `ENETDOWN` alone would count as a failure to connect and be tried again. The `read` in
      // `syscall` marks a connection that was already open, so the message may have arrived.
      connections.at(-1)?.destroy(Object.assign(new Error('read ENETDOWN'), failure));
      return body;
    });
    expect(await failureOf(call('Send'))).toMatchObject({ kind: 'network' });
    diagnosticsChannel.unsubscribe('net.client.socket', note);
    expect(service.callsOf('Send')).toHaveLength(1);
  });

  it('is made for every method when nothing listened', async () => {
    const { port } = service;
    await service.stop();
    const sending = callConnect(
      { apiUrl: `http://127.0.0.1:${port}`, token: '' },
      's',
      'Send',
      Uint8Array.of(7),
    );
    // The first attempt is refused at once and the second follows 300 ms later, so the service has
    // to be back on the same port in between.
    await new Promise((resolve) => setTimeout(resolve, 100));
    service = await LoopbackService.start(port);
    service.methods.set('Send', ({ body }) => body);
    expect([...(await sending)]).toEqual([7]);
  });
});

it('gives up on a service that does not answer, but lets a slow body arrive', async () => {
  service.methods.set('Create', () => new Promise(() => {}));
  const waiting = connectFetch(`${service.url}/s/Create`, { headers: {}, body: '' }, 50);
  await expect(waiting).rejects.toThrow('did not answer');

  const slow = net.createServer((socket) => {
    socket.write('HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nsl');
    // Later than the limit of 1000 ms given below, which ends once the head has arrived.
    setTimeout(() => socket.end('ow'), 1500);
  });
  await new Promise<void>((resolve) => slow.listen(0, '127.0.0.1', resolve));
  const { port } = slow.address() as net.AddressInfo;
  const response = await connectFetch(`http://127.0.0.1:${port}/s/Create`, { headers: {}, body: '' }, 1000);
  expect(await response.text()).toBe('slow');
  slow.close();
});

it('reports a service that closes at any byte of its reply, and goes on', async () => {
  const reply = 'HTTP/1.1 200 OK\r\nContent-Type: application/proto\r\nContent-Length: 5\r\n\r\nhello';
  let length = 0;
  const server = net.createServer((socket) => {
    socket.on('error', () => {});
    // Reads `length` when the request arrives, so the loop must await each call before it moves
    // on. After the loop `length` covers the whole reply, and the same server answers in full.
    socket.once('data', () => socket.end(reply.slice(0, length)));
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const apiUrl = `http://127.0.0.1:${(server.address() as net.AddressInfo).port}`;
  for (length = 0; length < reply.length; length++) {
    const cut = callConnect({ apiUrl, token: '' }, 's', 'Send', new Uint8Array());
    await expect(cut, `cut after ${length} bytes`).rejects.toThrow(/./);
  }
  const whole = await callConnect({ apiUrl, token: '' }, 's', 'Send', new Uint8Array());
  expect(Buffer.from(whole).toString()).toBe('hello');
  server.close();
});

it('tells when all requests that change something have been answered, and does not wait for those that only read', async () => {
  const answers = new Map<string, () => void>();
  for (const [method, status] of Object.entries({ UpdateX: 200, DeleteX: 503, GetX: 200 })) {
    // Holds each answer back until the test releases it. An entry in `answers` also shows that the
    // request has arrived.
    service.methods.set(
      method,
      () => new Promise((resolve) => answers.set(method, () => resolve({ status }))),
    );
  }
  const calls = Promise.allSettled(['UpdateX', 'DeleteX', 'GetX'].map((method) => call(method)));
  await expect.poll(() => answers.size).toBe(3);
  let isAnswered = false;
  // Waits for the calls under way at this moment only, so it has to come after they were made.
  const all = changesAnswered().then(() => {
    isAnswered = true;
  });
  answers.get('UpdateX')?.();
  // A full round trip, which gives a wait that ends too early the time to show. This call began
  // later and is not among those waited for.
  await call('Missing').catch(() => {});
  expect(isAnswered).toBe(false);
  // A 503 is an answer too. `GetX` is still open when `all` settles.
  answers.get('DeleteX')?.();
  await all;
  answers.get('GetX')?.();
  await calls;
});
