import { createHash } from 'node:crypto';
import * as net from 'node:net';
import { expect, it } from 'vitest';
import { ReconnectingSocket, type SocketState } from './reconnecting-socket.ts';

it('survives a service that closes at any byte of its greeting, and connects once it behaves', async () => {
  let length = 0;
  let whole = 1;
  const server = net.createServer((client) => {
    client.on('error', () => {});
    client.once('data', (request) => {
      const key = /sec-websocket-key: (\S+)/i.exec(request.toString())?.[1];
      const accept = createHash('sha1').update(`${key}258EAFA5-E914-47DA-95CA-C5AB0DC85B11`).digest('base64');
      // After the greeting comes a frame that says "hi".
      const greeting = Buffer.concat([
        Buffer.from('HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n'),
        Buffer.from(`Sec-WebSocket-Accept: ${accept}\r\n\r\n`),
        Buffer.from([0x81, 2, 0x68, 0x69]),
      ]);
      whole = greeting.length;
      if (length < whole) client.end(greeting.subarray(0, length++));
      else client.write(greeting);
    });
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const { port } = server.address() as net.AddressInfo;
  const received: string[] = [];
  const socket: ReconnectingSocket = new ReconnectingSocket({
    log: () => {},
    address: () => ({ url: `ws://127.0.0.1:${port}` }),
    // What resume and focus do, as often as they can.
    stateChanged: (state: SocketState) => void (state === 'waiting' && setImmediate(() => socket.nudge())),
    received: (data) => received.push(data.toString()),
    refused: () => 'later',
    closed: () => 'later',
  });
  socket.start();
  await expect.poll(() => received).toEqual(['hi']);
  expect([length, socket.state]).toEqual([whole, 'connected']);
  socket.stop();
  server.close();
});
