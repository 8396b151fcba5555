import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { WebSocket } from 'ws';
import { LoopbackService } from '../testing/loopback-service.ts';
import type { RelayEndpoint } from './pod-relay.ts';
import { RelayConnections } from './relay-connections.ts';
import { frame } from './relay-frames.ts';

let service: LoopbackService;
let relays: RelayConnections;
/** Answers when the relay failed: a fresh endpoint, or nothing when the pod is gone. */
let renew: (failed: RelayEndpoint, refused: boolean) => Promise<RelayEndpoint | undefined>;

beforeEach(async () => {
  service = await LoopbackService.start();
  renew = async () => undefined;
  // Looks `renew` up at each failure, so a test can replace it after the connections were made.
  // The default answers with nothing, which means that the pod is gone.
  relays = new RelayConnections((_podKey, ...failure) => renew(...failure));
});
afterEach(async () => {
  relays.dispose();
  await service.stop();
});

/** A relay that keeps the whole output of its pod, and every client that is connected. What it is may change. */
function standInRelay(
  options: { remembers?: boolean; stream?: string; sendsSnapshots?: boolean; cols?: number } = {},
) {
  const output: Buffer[] = [];
  const clients = new Set<WebSocket>();
  const received: Buffer[] = [];
  let connections = 0;
  const all = () => Buffer.concat(output);
  const snapshot = (socket: WebSocket) => {
    if (options.sendsSnapshots ?? true) socket.send(frame(MsgType.Snapshot, all()));
  };
  // Runs for each new connection and reads `options` then, so a test that changes the object
  // changes what the next connection finds.
  service.onRelay = (socket, url) => {
    connections++;
    const position = Number(url.searchParams.get('position'));
    const { remembers = true, stream = 'one', cols = 80 } = options;
    const resumed = remembers && url.searchParams.get('stream') === stream;
    // Input and agent commands are counted over all connections, sizes are not. From this number
    // the client can tell which of its frames were lost: if it sent three and the relay took one,
    // the last two have to go out again.
    const taken = received.filter(([type]) => type === MsgType.Input || type === MsgType.AcpCommand).length;
    const attached = {
      type: 'attached',
      stream,
      position: all().length,
      resumed,
      taken,
      cols,
      rows: 24,
    };
    // The attached message comes first; then follows either what was printed after the client's
    // position or the whole output. With 10 bytes printed and position 4, a resumed client gets
    // the last 6.
    socket.send(frame(MsgType.Control, JSON.stringify(attached)));
    if (resumed) socket.send(frame(MsgType.Output, all().subarray(position)));
    else snapshot(socket);
    clients.add(socket);
    socket.on('close', () => clients.delete(socket));
    socket.on('message', (data: Buffer) => {
      // Resync and Ping are answered and not kept, so that `received` holds the input, sizes and
      // commands that the tests count. 0x0c is the type byte of an agent command.
      if (data[0] === MsgType.Resync) {
        snapshot(socket);
        const commands = received.map(String).filter((text) => text.startsWith('\x0c'));
        socket.send(frame(MsgType.AcpSnapshot, JSON.stringify({ commands })));
      } else if (data[0] === MsgType.Ping) socket.send(frame(MsgType.Pong, data.subarray(1)));
      else received.push(data);
    });
  };
  return {
    clients,
    received,
    print(text: string | Buffer) {
      // Kept even while no client is connected; a later connection gets it from its position on,
      // or in a snapshot.
      output.push(Buffer.from(text));
      for (const socket of clients) socket.send(frame(MsgType.Output, Buffer.from(text)));
    },
    send(type: number, payload = '') {
      for (const socket of clients) socket.send(frame(type, payload));
    },
    text: () => all().toString(),
    connections: () => connections,
  };
}

function subscriber(id = 'a', podKey = 'pod', url = service.url) {
  const chunks: Buffer[] = [];
  const statuses: { status: string; runnerDisconnected: boolean; revision: number }[] = [];
  const agent: string[] = [];
  relays.subscribe(podKey, id, { url, token: 't' }, (_error, bytes) => void chunks.push(Buffer.from(bytes)), {
    leaseId: 'lease',
    onStatus: (_error, json) => statuses.push(JSON.parse(json)),
    onAcp: (_error, json) => agent.push(json),
  });
  return { chunks, statuses, agent, text: () => Buffer.concat(chunks).toString() };
}

/** Shows its first output, and stands still at the second until `readOn`. */
function stallingSubscriber() {
  const shown: string[] = [];
  const { promise, resolve: readOn } = Promise.withResolvers<void>();
  relays.subscribe(
    'pod',
    'still',
    { url: service.url, token: 't' },
    (_error, bytes) => {
      shown.push(Buffer.from(bytes).toString());
      // The second chunk and those after it give the same promise, so one `readOn` releases them
      // all, and chunks that come later no longer wait.
      return shown.length > 1 ? promise : undefined;
    },
    { leaseId: 'l', onStatus: () => {}, onAcp: () => {} },
  );
  return { shown, readOn };
}

describe('output', () => {
  it('reaches every subscriber once, whenever it came', async () => {
    const relay = standInRelay();
    relay.print('hello ');
    const first = subscriber('a');
    await expect.poll(() => first.text()).toBe('hello ');
    const second = subscriber('b');
    relay.print('world');
    await expect.poll(() => second.text()).toBe('hello world');
    expect(first.text()).toBe('hello world');
    expect(relay.clients.size).toBe(1);
  });

  it('goes on after broken connections without a lost or doubled byte', async () => {
    const relay = standInRelay();
    const terminal = subscriber();
    await expect.poll(() => terminal.chunks.length).toBe(1);
    for (let line = 0; line < 300; line++) {
      relay.print(`${line}\n`);
      if (line % 100 === 50) {
        service.cutAll();
        relay.print('printed while no client was connected\n');
        relays.nudge();
      }
      // Lets the sockets' events in between the lines; the nudge after it also helps when the one
      // right after the cut came before the client had noticed.
      await new Promise(setImmediate);
      relays.nudge();
    }
    await expect.poll(() => terminal.text()).toBe(relay.text());
    expect(relay.connections()).toBe(4);
  });

  it('starts again on an empty terminal when the relay no longer has the missed output', async () => {
    const relay = standInRelay({ remembers: false });
    relay.print('one');
    const terminal = subscriber();
    await expect.poll(() => terminal.text()).toBe('one');
    service.cutAll();
    // ESC c resets a terminal, so what was shown is wiped before the snapshot shows it again.
    await expect.poll(() => terminal.text()).toBe('one\x1bcone');
  });

  it('asks again for a snapshot that was lost with its connection', async () => {
    const options = { remembers: false, sendsSnapshots: true };
    const relay = standInRelay(options);
    relay.print('one ');
    const terminal = subscriber();
    await expect.poll(() => terminal.text()).toBe('one ');
    const cut = async () => {
      service.cutAll();
      await expect.poll(() => relays.status('pod')).toBe('disconnected');
      relay.print('two ');
      relays.nudge();
      await expect.poll(() => relays.status('pod')).toBe('connected');
    };
    // The first cut brings a connection without its snapshot, the second one a relay that could
    // resume. Resuming from there would leave out the first `two `, so the client has to get the
    // whole output, after a single reset.
    options.sendsSnapshots = false;
    await cut();
    Object.assign(options, { remembers: true, sendsSnapshots: true });
    await cut();
    await expect.poll(() => terminal.text()).toBe('one \x1bcone two two ');
  });

  it('waits for a subscriber that is behind, while other pods go on', async () => {
    const relay = standInRelay();
    let caughtUp = () => {};
    let taken = 0;
    const listeners = { leaseId: 'l', onStatus: () => {}, onAcp: () => {} };
    relays.subscribe(
      'slow',
      'a',
      { url: service.url, token: 't' },
      (_error, bytes) => {
        taken += bytes.byteLength;
        // The prints are 65,536 bytes each, so the limit is passed once sixteen of them (1,048,576
        // bytes) have arrived. What was already on its way may still come, hence the wider bound
        // of 2,500,000 below.
        return taken > 1_000_000 ? new Promise((resolve) => (caughtUp = resolve)) : undefined;
      },
      listeners,
    );
    const other = subscriber('a', 'quick');
    await expect.poll(() => relay.clients.size).toBe(2);
    const total = 8 * 1024 * 1024;
    for (let sent = 0; sent < total; sent += 65536) relay.print(Buffer.alloc(65536));
    await expect.poll(() => other.chunks.reduce((sum, chunk) => sum + chunk.length, 0)).toBe(total);
    expect(taken).toBeLessThan(2_500_000);
    caughtUp();
  });

  it('stops waiting for a subscriber that stands still, and gives it a snapshot once it reads again', async () => {
    const relay = standInRelay();
    const { shown, readOn } = stallingSubscriber();
    const other = subscriber('b');
    await expect.poll(() => [shown.length, other.chunks.length]).toEqual([1, 1]);
    relay.print('one ');
    relay.print('two ');
    await expect.poll(() => other.text()).toBe('one two ');
    // 300,000 bytes, printed ten times over. The subscriber that stands still skips them, and
    // after `readOn` gets a reset and the whole output as one chunk.
    const flood = 'three '.repeat(50_000);
    for (let times = 0; times < 10; times++) relay.print(flood);
    await expect.poll(() => other.text()).toBe(relay.text());
    expect(shown).not.toContain(flood);
    readOn();
    await expect.poll(() => shown.slice(-2)).toEqual(['\x1bc', relay.text()]);
    expect(other.text()).toBe(relay.text());
  });

  it('continues without a snapshot for a subscriber that stood still while little output came', async () => {
    const relay = standInRelay();
    const { shown, readOn } = stallingSubscriber();
    await expect.poll(() => shown.length).toBe(1);
    relay.print('one ');
    await expect.poll(() => shown.length).toBe(2);
    // A new subscriber's snapshot is read only once the stalled one no longer holds the connection.
    const other = subscriber('b');
    await expect.poll(() => other.text(), { timeout: 10_000 }).toBe('one ');
    relay.print('two ');
    await expect.poll(() => other.text()).toBe('one two ');
    readOn();
    // Lets the released subscriber take `two ` before `three` is printed, so that they stay
    // separate chunks.
    await new Promise(setImmediate);
    relay.print('three');
    await expect.poll(() => other.text()).toBe('one two three');
    expect(shown).toEqual(['', 'one ', 'two ', 'three']);
  });
});

it('sends what was typed while the connection was being made, and the size that was asked for', async () => {
  const relay = standInRelay();
  subscriber();
  relays.input('pod', 'ls');
  relays.resize('pod', 100, 30, false);
  await expect.poll(() => relay.received.length).toBe(2);
  relays.input('pod', [13]);
  relays.resize('pod', 80, 24, false);
  relays.resize('pod', 80, 24, true);
  // Type byte 4, then columns and rows as two big-endian bytes each: 100 is 0x0064 and 30 is
  // 0x001e. The size goes ahead of the keys typed before it, and the two requests for 80 by 24
  // give one frame.
  await expect
    .poll(() => relay.received.map((data) => data.toString('latin1')))
    .toEqual(['\x04\x00\x64\x00\x1e', '\x03ls', '\x03\r', '\x04\x00\x50\x00\x18']);
  expect(() => relays.resize('pod', 0, 24, true)).toThrow('0 columns');
});

it.each([
  ['once more when it was lost with the connection', { isReported: false }, [100, 100]],
  ['once more when the program was started anew', { isReported: true, stream: 'two' }, [100, 100]],
  ['no more when the pod has it', { isReported: true, cols: 100 }, [100]],
  ['no more when another machine has changed it meanwhile', { isReported: true, cols: 60 }, [100]],
])('asks for its size %s', async (_when, { isReported, ...then }, asked) => {
  const options = {};
  const relay = standInRelay(options);
  const { statuses } = subscriber();
  const isConnected = () => expect.poll(() => statuses.at(-1)?.status).toBe('connected');
  await isConnected();
  relays.resize('pod', 100, 24, true);
  if (isReported) relay.send(MsgType.Control, '{"type":"size","cols":100,"rows":24}');
  await expect
    .poll(() => [relay.received.length, relays.size('pod')?.[0]])
    .toEqual([1, isReported ? 100 : 80]);
  // The next connection attaches with these values. A size that was never reported, or was
  // reported by the former program, is asked for again; once the same program has reported it, 60
  // columns mean a later change by another machine, which stands.
  Object.assign(options, then);
  service.cutAll();
  await expect.poll(() => statuses.at(-1)?.status).toBe('disconnected');
  relays.nudge();
  await isConnected();
  // The size goes out before waiting keys, so once `a` has arrived no further size request should
  // still be on its way.
  relays.input('pod', 'a');
  await expect.poll(() => relay.received.at(-1)?.toString()).toBe('\x03a');
  expect(relay.received.slice(0, -1).map((data) => data.readUInt16BE(1))).toEqual(asked);
});

it('connects at the next key, unless the service is still being asked for the relay', async () => {
  // The next attempt by itself would be minutes away.
  const random = vi.spyOn(Math, 'random').mockReturnValue(1000);
  standInRelay();
  let status: number | undefined = 401;
  service.refuse = () => status;
  const answer = Promise.withResolvers<RelayEndpoint>();
  const ask = vi.fn(() => answer.promise);
  renew = ask;
  subscriber();
  await expect.poll(() => ask.mock.calls.length).toBe(1);
  relays.input('pod', 'l');
  await new Promise((resolve) => setTimeout(resolve, 50));
  // The key came while `renew` was unanswered, and didn't cause a second question.
  expect(ask).toHaveBeenCalledOnce();
  status = 503;
  answer.resolve({ url: service.url, token: 'new' });
  await expect.poll(() => ask.mock.calls.length).toBe(2);
  status = undefined;
  // Types at each poll, because it takes a key to bring about the next attempt while the timer is
  // minutes away.
  const type = () => {
    relays.input('pod', 's');
    return relays.status('pod');
  };
  await expect.poll(type).toBe('connected');
  random.mockRestore();
});

it('does not try to connect at every key', async () => {
  // As this clock stands still, the fifty keys seem to come at one moment, though about 5 ms pass
  // between them. Each attempt is refused, and `renew` gives the same endpoint back, so the pod
  // isn't given up meanwhile.
  const now = vi.spyOn(performance, 'now').mockReturnValue(0);
  let attempts = 0;
  service.refuse = () => {
    attempts++;
    return 503;
  };
  renew = async (failed) => failed;
  subscriber();
  for (let key = 0; key < 50; key++) {
    // Input that waits gives a promise, which may reject when the connections are disposed of;
    // unhandled, that would fail the run.
    relays.input('pod', 'x')?.catch(() => {});
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
  expect(attempts).toBeLessThan(10);
  now.mockRestore();
});

it('takes nothing that follows refused input before the connection is back', async () => {
  const relay = standInRelay();
  const { statuses } = subscriber();
  await expect.poll(() => statuses.at(-1)?.status).toBe('connected');
  service.cutAll();
  await expect.poll(() => statuses.at(-1)?.status).toBe('disconnected');
  relays.input('pod', 'sudo ');
  expect(() => relays.input('pod', 'x'.repeat(100_000))).toThrow('was not sent');
  // Enter alone would fit, but it would run `sudo ` without the text that was refused in between,
  // so it is refused too.
  expect(() => relays.input('pod', '\r')).toThrow('was not sent');
  relays.nudge();
  await expect.poll(() => statuses.at(-1)?.status).toBe('connected');
  relays.input('pod', 'ls');
  await expect.poll(() => relay.received.map(String)).toEqual(['\x03sudo ', '\x03ls']);
});

it('keeps what was typed without a connection while the user looks at something else', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const relay = standInRelay();
  service.refuse = () => 503;
  renew = async (failed) => failed;
  subscriber();
  relays.input('pod', 'cd build && ');
  relays.unsubscribe('pod', 'a');
  // Runs the timers of a whole minute without any subscriber. `Date` isn't faked, so the typed
  // text doesn't grow old by it.
  vi.advanceTimersByTime(60_000);
  subscriber('b');
  relays.input('pod', 'make\r');
  service.refuse = () => undefined;
  relays.nudge();
  vi.useRealTimers();
  await expect.poll(() => Buffer.concat(relay.received).toString()).toBe('\x03cd build && \x03make\r');
});

it('types nothing into a program that was started meanwhile, nor the rest of what was begun for the last one', async () => {
  const options = { stream: 'one' };
  const relay = standInRelay(options);
  const { statuses } = subscriber();
  await expect.poll(() => statuses.at(-1)?.status).toBe('connected');
  service.cutAll();
  options.stream = 'two';
  // Lost with the connection, which this end still takes for open.
  relays.input('pod', 'cd build && ');
  await expect.poll(() => statuses.at(-1)?.status).toBe('disconnected');
  const late = relays.input('pod', 'rm -rf ');
  relays.nudge();
  await expect(late).rejects.toThrow('started anew');
  expect(relays.status('pod')).toBe('connected');
  // Right after the loss, `*` and Enter still belong to the dropped `rm -rf `, so they are
  // refused. 5 seconds later by `Date.now` typing counts as new, and `ls` is all that the program
  // gets.
  expect(() => relays.input('pod', '*\r')).toThrow('was not sent');
  const now = Date.now();
  vi.spyOn(Date, 'now').mockImplementation(() => now + 5000);
  relays.input('pod', 'ls');
  await expect.poll(() => relay.received.map(String)).toEqual(['\x03ls']);
  vi.restoreAllMocks();
});

it('drops what waits a minute after its last key, with the rest of it, and loses or repeats nothing further', async () => {
  const relay = standInRelay();
  const { statuses } = subscriber();
  const isConnected = () => expect.poll(() => statuses.at(-1)?.status).toBe('connected');
  const isDisconnected = () => expect.poll(() => statuses.at(-1)?.status).toBe('disconnected');
  await isConnected();
  service.cutAll();
  // Lost with the connection, which this end still takes for open.
  relays.input('pod', 'rm -rf ');
  relays.agentCommand('pod', '{"type":"prompt"}');
  await isDisconnected();
  const late = relays.input('pod', 'build\r');
  const now = Date.now();
  // Moves the clock past the minute that typed keys may wait. The new keys are refused along with
  // the old ones, since they would otherwise arrive without their beginning.
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now + 70_000);
  expect(() => relays.input('pod', '/old\r')).toThrow('was not sent');
  await expect(late).rejects.toThrow('too long');
  clock.mockImplementation(() => now + 75_000);
  relays.nudge();
  await isConnected();
  expect(statuses).toContainEqual(expect.objectContaining({ inputLost: true }));
  relays.input('pod', 'ls');
  await expect.poll(() => relay.received.length).toBe(2);
  service.cutAll();
  // The relay has counted the command and `ls` as two. The client's own count must leave out the
  // dropped keys, or it would repeat `ls` or lose this Enter.
  relays.input('pod', '\r');
  await isDisconnected();
  relays.nudge();
  await expect.poll(() => relay.received.map(String)).toEqual(['\x0c{"type":"prompt"}', '\x03ls', '\x03\r']);
  vi.restoreAllMocks();
});

it('drops keys that are typed into a pod that has ended', async () => {
  const relay = standInRelay();
  const { statuses } = subscriber();
  await expect.poll(() => statuses.at(-1)?.status).toBe('connected');
  for (const socket of relay.clients) socket.close(4410);
  await expect.poll(() => statuses.at(-1)?.status).toBe('disconnected');
  expect(() => relays.input('pod', 'ls')).not.toThrow();
});

it('sends again what was lost with the connection, once and in order', async () => {
  const relay = standInRelay();
  const { statuses, agent } = subscriber();
  await expect.poll(() => statuses.at(-1)?.status).toBe('connected');
  relays.input('pod', 'a');
  await expect.poll(() => relay.received.length).toBe(1);
  service.cutAll();
  // The connection is gone, which this end has not noticed yet.
  expect(relays.status('pod')).toBe('connected');
  const pasted = 'b'.repeat(300_000);
  relays.input('pod', pasted);
  relays.agentCommand('pod', '{"type":"prompt"}');
  await expect.poll(() => statuses.at(-1)?.status).toBe('disconnected');
  relays.input('pod', 'c');
  relays.nudge();
  // The relay counted one frame, `a`, before the cut. So the new connection begins with the
  // second, the pasted text, followed by the command and then the `c` typed while disconnected.
  await expect
    .poll(() => relay.received.map(String))
    .toEqual(['\x03a', `\x03${pasted}`, '\x0c{"type":"prompt"}', '\x03c']);
  // The agent's state is sent again, now that it has got the prompt.
  await expect.poll(() => agent.at(-1)).toContain('prompt');
});

it('reports whether a command has arrived or may be lost', async () => {
  const relay = standInRelay();
  const { statuses } = subscriber();
  const isConnected = () => expect.poll(() => statuses.at(-1)?.status).toBe('connected');
  await isConnected();
  await relays.deliverAgentCommand('pod', 'one');
  expect(relay.received.map(String)).toEqual(['\x0cone']);

  // The connection is broken, which this end has not noticed yet.
  service.cutAll();
  // Stays pending through the cut and settles when the command has arrived over the next
  // connection.
  const late = relays.deliverAgentCommand('pod', 'two');
  await expect.poll(() => statuses.at(-1)?.status).toBe('disconnected');
  expect(relay.received).toHaveLength(1);
  relays.nudge();
  await late;
  expect(relay.received.map(String)).toEqual(['\x0cone', '\x0ctwo']);

  service.cutAll();
  const lost = relays.deliverAgentCommand('pod', 'three');
  // With no further connection it can't be known whether `three` arrived, so the promise rejects
  // instead of staying open.
  relays.disconnect('pod');
  await expect(lost).rejects.toThrow('may not have got');
});

describe('status', () => {
  it('reports the state of connection and runner, in growing revisions', async () => {
    const relay = standInRelay();
    const { statuses } = subscriber();
    await expect.poll(() => statuses.at(-1)?.status).toBe('connected');
    relay.send(MsgType.RunnerDisconnected);
    await expect.poll(() => statuses.at(-1)).toMatchObject({ status: 'connected', runnerDisconnected: true });
    service.cutAll();
    await expect.poll(() => statuses.at(-1)?.status).toBe('disconnected');
    expect(statuses.every((status, i) => i === 0 || status.revision > statuses[i - 1]!.revision)).toBe(true);
  });

  it('asks for a fresh token when the relay refuses, and gives up when the pod is gone', async () => {
    standInRelay();
    // The first token is `t`, which gets 401; the endpoint from `renew` carries `fresh` and is let
    // in.
    service.refuse = (url) => (url.searchParams.get('token') === 'fresh' ? undefined : 401);
    renew = async (refused) => ({ ...refused, token: 'fresh' });
    const terminal = subscriber();
    await expect.poll(() => terminal.statuses.at(-1)?.status).toBe('connected');

    service.refuse = () => 404;
    renew = async () => undefined;
    const gone = subscriber('a', 'gone');
    await expect.poll(() => gone.statuses.at(-1)?.status).toBe('error');
  });

  it('finds the relay that has replaced one that no longer answers', async () => {
    standInRelay();
    const asked: unknown[] = [];
    renew = async (failed, refused) => {
      asked.push([failed.url, refused]);
      return { url: service.url, token: 'new' };
    };
    // Nothing is expected to listen on port 1: the attempt fails without an answer, so `renew` is
    // given false for `refused`.
    const { statuses } = subscriber('a', 'pod', 'http://127.0.0.1:1');
    await expect.poll(() => statuses.at(-1)?.status).toBe('connected');
    expect(asked).toEqual([['http://127.0.0.1:1', false]]);
  });

  it('is that of the present connection, also when the former one fails late', async () => {
    standInRelay();
    const answer = Promise.withResolvers<undefined>();
    const asked = Promise.withResolvers<void>();
    renew = () => {
      asked.resolve();
      return answer.promise;
    };
    service.refuse = () => 403;
    const { statuses } = subscriber('a');
    // Waits until the refusal of the first connection has led to the question; the second
    // subscriber's connection then succeeds while the question is open. Its late answer, nothing,
    // would mean a pod that is gone, and must not touch the new connection.
    await asked.promise;
    service.refuse = () => undefined;
    subscriber('b');
    await expect.poll(() => relays.status('pod')).toBe('connected');
    answer.resolve(undefined);
    await new Promise(setImmediate);
    expect(relays.status('pod')).toBe('connected');
    expect(statuses.map(({ status }) => status)).not.toContain('error');
  });

  it('reports the end of an unused connection, and only of that one', async () => {
    standInRelay();
    subscriber();
    subscriber('a', 'other');
    const both = () => [relays.status('pod'), relays.status('other')];
    await expect.poll(both).toEqual(['connected', 'connected']);
    const ended: string[] = [];
    relays.onPodDisconnected((_error, json) => ended.push(json));
    relays.disconnect('pod');
    expect(ended).toEqual(['{"podKey":"pod","generation":1}']);
    expect(both()).toEqual(['none', 'connected']);
  });
});

it('hands agent traffic on with its type, and drops what is no JSON object', async () => {
  const relay = standInRelay();
  const { agent } = subscriber();
  await expect.poll(() => relay.clients.size).toBe(1);
  relay.send(MsgType.AcpSnapshot, '{"state":"idle"}');
  // Two pieces that are no JSON by themselves. Put as text into the envelope, the second would
  // read `"payload":1,"generation":99`, which parses and replaces the generation, so a payload has
  // to be parsed before it is passed on.
  relay.send(MsgType.AcpEvent, '{"type":');
  relay.send(MsgType.AcpEvent, '1,"generation":99');
  relay.send(MsgType.AcpEvent, '{"type":"log"}');
  await expect
    .poll(() => agent)
    .toEqual([
      '{"generation":1,"msgType":13,"payload":{"state":"idle"}}',
      '{"generation":1,"msgType":11,"payload":{"type":"log"}}',
    ]);
  relays.agentCommand('pod', '{"type":"interrupt"}');
  await expect.poll(() => relay.received[0]?.toString()).toBe('\x0c{"type":"interrupt"}');
});

it.each([
  ['windows', 'connected', { text: '"'.repeat(13_000_000) }],
  ['the connection', 'error', { text: 'x'.repeat(65 * 2 ** 20) }],
])(
  'says that a message of the agent is too large for %s, and asks for it no more',
  async (_for, status, snapshot) => {
    const relay = standInRelay();
    const { agent } = subscriber();
    await expect.poll(() => relay.clients.size).toBe(1);
    // Each quote takes two characters as JSON, so 13,000,000 of them make about 26 million bytes:
    // the connection takes them and stays connected. The text of 65 MiB is too large for the
    // connection itself and ends it.
    relay.send(MsgType.AcpSnapshot, JSON.stringify(snapshot));
    await expect
      .poll(() => agent, { timeout: 10_000 })
      .toEqual(['{"generation":1,"msgType":11,"payload":{"type":"messageTooLarge"}}']);
    await expect.poll(() => relays.status('pod')).toBe(status);
    expect(relay.connections()).toBe(1);
  },
);

it('survives any frame', async () => {
  const relay = standInRelay();
  const terminal = subscriber();
  await expect.poll(() => relay.clients.size).toBe(1);
  // Always the same "random" frames.
  let seed = 1;
  const random = (below: number) => {
    // The product stays below 2^53 (under 2^31 times 48271), so the numbers are exact and the same
    // on each run.
    seed = (seed * 48271) % 0x7fffffff;
    return seed % below;
  };
  const pieces = [
    '{"type":"attached"',
    '"stream":"x","position":-1',
    '}',
    '[]',
    'null',
    '\0',
    '\xff',
    '{"type":"size","cols":1e9}',
  ];
  const [socket] = relay.clients;
  for (let i = 0; i < 3000; i++) {
    const type = random(16);
    // A real snapshot or output would change what the terminal shows.
    if (type === MsgType.Snapshot || type === MsgType.Output) continue;
    const payload = Array.from({ length: random(4) }, () => pieces[random(pieces.length)]).join('');
    // About one message in fifty goes out as text without a type byte, the others as frames of a
    // type from 0 to 15.
    socket?.send(i % 50 === 0 ? payload : frame(type, payload));
  }
  socket?.send(Buffer.alloc(0));
  relay.print('still here');
  // Equality shows two things: no frame has printed or reset anything, and the connection still
  // carries output after them.
  await expect.poll(() => terminal.text()).toBe('still here');
});
