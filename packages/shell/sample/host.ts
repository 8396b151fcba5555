// The smallest application on the shell, for its tests and measurements: `node sample/host.ts --headless --devtools-port 0
// --user-data-dir DIR`. It writes what happens to it as lines of JSON.

import { createHash } from 'node:crypto';
import { setTimeout as delay } from 'node:timers/promises';
import { createDesktopApp } from '../src/desktop-app.ts';

/**
 * One line for each event: JSON escapes line breaks, and an undefined detail is left out, so
 * `say('ready')` prints {"event":"ready"}.
 */
const say = (event: string, detail?: unknown) => console.log(JSON.stringify({ event, detail }));

const app = createDesktopApp({
  name: 'Shell Sample',
  version: '1.0.0',
  origin: 'https://sample.example.internal',
  pages: new URL('./', import.meta.url),
  bridge: new URL('./bridge.ts', import.meta.url),
  contentPolicy:
    "default-src 'self'; style-src 'unsafe-inline'; frame-src *; connect-src * ws:; worker-src blob:",
  byteChannels: ['bytes', 'upload'],
  onOutsideAddress: (url, how) => say('outside', [how, url]),
  log: (level, message) => say(`log-${level}`, message),
});

app.on('second-instance', (args) => say('second-instance', args));
app.on('window-all-closed', () => {
  say('all-closed');
  app.quit();
});
app.on('quit', () => say('quit'));
// The test that started this process holds the other end: when it closes, the test has ended.
process.stdin.on('end', () => app.exit(1)).resume();

if (!(await app.acquireSingleInstance())) app.exit(0);

let reads = 0;
// The count runs across all windows, and the bridge reads it at each start of a page, so a page
// that loads again gets a higher number.
app.handleSync('settings', (caller) => ({ window: caller.id, reads: ++reads }));
app.handle('echo', (_caller, ...args) => args);
// The digest lets the caller compare the bytes that arrived with those it sent, without having
// them sent back.
app.handle('upload', (_caller, bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex'));
app.handle('who', (caller) => caller.id);
app.handle('memory', () => {
  // Only with --expose-gc; without it the figure holds what is about to go, too.
  globalThis.gc?.();
  // Resident memory in MiB: 209,715,200 bytes give 200.
  return process.memoryUsage().rss / 2 ** 20;
});
app.handle('much', () => new Uint8Array(80 * 2 ** 20 - 100));
// `void` makes the answer undefined; the 83,886,080 characters go out as a push alone.
app.handle('push-much', (caller) => void caller.send('news', 'x'.repeat(80 * 2 ** 20)));
app.handle('fail', () => {
  throw new Error('This always fails.');
});
// The answer comes after the pause and the call to close, but doesn't wait for the window's
// `closed` event.
app.handle('open-briefly', async (_caller, ms: number) => {
  const window = open(640, 480);
  await delay(ms);
  window.close();
  return window.id;
});
app.handle('open', (_caller, width: number, height: number) => open(width, height).id);
app.handle('push', (caller, payload, times = 1) => {
  for (let i = 0; i < times; i++) caller.send('news', payload);
});
app.handle('flood', (caller, megabytes: number, channel = 'flood') => {
  const chunk = new Uint8Array(64 * 1024).fill(65);
  // Sixteen chunks of 64 KiB make one MiB, so 3 megabytes are 48 sends.
  for (let i = 0; i < megabytes * 16; i++) caller.send(channel, { terminal: 'one', data: chunk });
  // Sent last on the same channel, this tells the listener that no more chunks follow.
  caller.send(channel, 'end');
});
app.setMenu([
  {
    label: 'File',
    items: [
      { label: 'New Window', accelerator: 'CmdOrCtrl+N', run: () => say('menu', 'new') },
      'separator',
      'quit',
    ],
  },
  'edit',
  'view',
  'window',
  { label: 'Help', items: [{ label: 'Open Logs', run: () => say('menu', 'logs') }] },
]);

function open(width: number, height: number) {
  const window = app.createWindow({
    width,
    height,
    minWidth: 400,
    minHeight: 300,
    title: 'Sample',
    startArguments: ['--kind=sample'],
  });
  window.on('finished-loading', () => say('loaded', window.id));
  window.on('closed', () => say('closed', window.id));
  return window;
}

// The handlers are registered before the first window opens, since its bridge reads `settings` at
// the start.
await app.whenReady();
say('ready');
open(1000, 700);
