import { createServer, type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, expect, test } from 'vitest';
import { StandInApp } from '../stand-ins/stand-in-app.ts';
import { StandInCore } from '../stand-ins/stand-in-core.ts';
import { ChannelGroup } from './channel-group.ts';
import { registerConnectCall } from './connect-proxy.ts';

const endings: (() => void)[] = [];
afterEach(() => {
  // `splice(0)` empties the list while handing it over, so no server is closed again after a later
  // test.
  for (const end of endings.splice(0)) end();
});

/** A service that answers every call alike, and a window that calls it. */
async function serviceAnswering(status: number, body: string | Uint8Array, statusText?: string) {
  const seen: { url?: string; headers: IncomingHttpHeaders; body: number[] }[] = [];
  const server = createServer(async (request, response) => {
    const chunks: Buffer[] = [];
    // The body arrives in pieces and is recorded only once it is complete.
    for await (const chunk of request) chunks.push(chunk);
    seen.push({ url: request.url, headers: request.headers, body: [...Buffer.concat(chunks)] });
    response.writeHead(status, statusText).end(body);
  });
  // Port 0 lets the system choose a free one, which can be read only after listening has begun.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  // `close` alone would leave connections open that the client keeps alive for further calls.
  endings.push(() => server.close().closeAllConnections());
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return { address, seen, server };
}

/**
 * An empty token stands for being signed out.
 */
function windowCalling(apiUrl: string, token = '') {
  const app = new StandInApp();
  const core = new StandInCore(apiUrl);
  core.session.token = token;
  registerConnectCall({ core, apiUrl }, new ChannelGroup(app));
  const window = app.createWindow({ width: 1, height: 1, minWidth: 1, minHeight: 1, title: '' });
  return (...args: unknown[]) => app.request(window, 'connectCall', ...args);
}

/** What the window can read from a rejection. */
const payloadOf = (call: Promise<unknown>) =>
  call.then(
    () => 'no failure',
    (failure: Error) => JSON.parse(failure.message),
  );

test('a call carries the request and the token to the method, and the reply back as bytes', async () => {
  const { address, seen } = await serviceAnswering(200, new Uint8Array([0, 255]));
  // The address ends in a slash here, yet the recorded path must begin with just one.
  const reply = await windowCalling(`${address}/`, 'secret')(
    'proto.pod.v1.PodService',
    'ListPods',
    [1, 2, 250],
  );
  expect(reply).toEqual(new Uint8Array([0, 255]));
  expect(seen).toEqual([
    {
      url: '/proto.pod.v1.PodService/ListPods',
      headers: expect.objectContaining({
        authorization: 'Bearer secret',
        'content-type': 'application/proto',
        'connect-protocol-version': '1',
      }),
      body: [1, 2, 250],
    },
  ]);
});

test('a draft that is sent again unchanged has the same key; changed content and other drafts have another', async () => {
  const { address, seen } = await serviceAnswering(200, '');
  const call = windowCalling(address, 'secret');
  // The first two differ only in how the bytes are held, as an array or a `Uint8Array`, and must
  // share a key. The third changes a byte, the fourth the draft, and the last has no draft at all.
  const drafts = [
    [[1, 2], 'draft'],
    [new Uint8Array([1, 2]), 'draft'],
    [[1, 3], 'draft'],
    [[1, 2], 'next'],
    [[1, 2]],
  ];
  for (const [body, ...draftId] of drafts) await call('proto.x.v1.X', 'CreateX', body, ...draftId);
  const [first, again, changed, next, without] = seen.map(({ headers }) => headers['idempotency-key']);
  expect(again).toBe(first);
  // Four different values, one of which is `undefined`, from the call without a draft.
  expect(new Set([first, changed, next, without]).size).toBe(4);
  expect(seen.at(-1)!.headers).not.toHaveProperty('idempotency-key');
});

test('signed out, a call carries no Authorization header, and an empty reply is an empty array', async () => {
  const { address, seen } = await serviceAnswering(200, '');
  expect(await windowCalling(address)('proto.x.v1.X', 'GetX', new Uint8Array())).toEqual(new Uint8Array());
  expect(seen[0]!.headers).not.toHaveProperty('authorization');
});

// The message is the body's text, or the status text if the body is empty. A JSON body gives its
// own code and message, and 600 characters are cut to 500.
test.each([
  [404, 'no such page', undefined, { kind: 'http', status: 404, message: 'no such page' }],
  [500, '', 'Out of order', { kind: 'http', status: 500, message: 'Out of order' }],
  [
    429,
    JSON.stringify({ code: 'RUNNER_QUOTA_EXCEEDED', message: 'm'.repeat(600) }),
    undefined,
    { kind: 'http', status: 429, code: 'RUNNER_QUOTA_EXCEEDED', message: 'm'.repeat(500) },
  ],
])('status %i becomes a service error', async (status, body, statusText, payload) => {
  const { address } = await serviceAnswering(status, body, statusText);
  expect(await payloadOf(windowCalling(address)('proto.x.v1.X', 'SendX', []))).toEqual(payload);
});

test('a service that can not be reached becomes a network error', async () => {
  const { address, server } = await serviceAnswering(200, '');
  // The server was started only to get a port; once it has closed, nothing listens there and the
  // connection is refused.
  await new Promise((resolve) => server.close(resolve));
  expect(await payloadOf(windowCalling(address)('proto.x.v1.X', 'SendX', []))).toEqual({
    kind: 'network',
    message: expect.stringContaining('ECONNREFUSED'),
  });
});

// Each list is wrapped once more because `test.each` spreads the outer array over the parameters.
// The cases are no arguments, a missing body, and a body that is text instead of bytes.
test.each([[[]], [['proto.x.v1.X', 'GetX']], [['proto.x.v1.X', 'GetX', 'text']]])(
  'a call with wrong arguments fails alone: %j',
  async (args) => {
    // The expected message is about the arguments, not the connection, so a network failure would
    // not pass for it.
    await expect(windowCalling('http://127.0.0.1:1')(...args)).rejects.toThrow('connectCall needs');
  },
);
