// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { showInputLost } from '@/lib/relay/not-connected.ts';
import { relayPool } from '@/lib/relay/relay-pool.ts';
import type { RelayStatus, RelaySubscriptionHandle } from '@/lib/relay/relay-types.ts';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { setupImagePaste } from './image-paste.ts';
import { setupTerminal } from './setup-terminal.ts';
import { setupConnection } from './terminal-connection.ts';
import { dropInput, keepInput } from './waiting-input.ts';

vi.mock('@/lib/relay/not-connected.ts', () => ({ showInputLost: vi.fn() }));
/**
 * Mocks move above the imports, so the function that they hand out has to be created there too.
 */
const upload = vi.hoisted(() => vi.fn());
vi.mock('@corvantile/desktop-adapter/service-registry.ts', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  getFileService: () => ({ upload_file: upload }),
}));

let ends: DisposableStack;
let subscribed: PromiseWithResolvers<RelaySubscriptionHandle>;
let report: (status: RelayStatus) => void;
const handle = { send: vi.fn(), unsubscribe: vi.fn() };
const sent = () => handle.send.mock.calls.map(([data]) => data);

beforeEach(() => {
  vi.clearAllMocks();
  ends = new DisposableStack();
  read = Promise.withResolvers();
  subscribed = Promise.withResolvers();
  vi.spyOn(relayPool, 'subscribe').mockReturnValue(subscribed.promise);
  // Only the status 'error' holds input back, so 'none' lets it through as soon as the connection
  // stands.
  vi.spyOn(relayPool, 'getStatus').mockReturnValue('none');
  vi.spyOn(relayPool, 'onStatusChange').mockImplementation((_podKey, listener) => {
    // The connection's listener ignores what it is handed and asks the pool again, so getStatus
    // has to give the new status before the listener runs.
    report = (status) => {
      vi.mocked(relayPool.getStatus).mockReturnValue(status);
      listener({ status, runnerDisconnected: false });
    };
    // The connection defers this function on its stack, which takes nothing but functions.
    return () => {};
  });
});
afterEach(() => {
  ends.dispose();
  vi.unstubAllGlobals();
});

const onError = vi.fn();
/** Settles when the terminal has read the snapshot. */
let read: PromiseWithResolvers<void>;
/**
 * A paste goes into the same mock as the keys, in angle brackets, so that one list shows the order
 * of both.
 */
const paste = (text: string) => void handle.send(`<${text}>`);
let marksPastes = true;
const connect = () =>
  setupConnection(
    'pod',
    { onOutput() {}, hasRead: () => read.promise, paste, marksPastes: () => marksPastes, onError },
    ends,
  );
/**
 * Lets the connection come about: the subscription succeeds and the snapshot counts as read. The
 * timer at the end gives the awaits inside connect time to finish, after which waiting input has
 * been sent.
 */
const stand = async () => {
  subscribed.resolve(handle);
  read.resolve();
  await new Promise((resolve) => setTimeout(resolve));
};

it('sends keys typed before the connection once, in order, ahead of later ones', async () => {
  const connection = connect();
  connection.send('l');
  connection.send('s');
  await stand();
  connection.send('\r');
  expect(sent()).toEqual(['l', 's', '\r']);
});

it('keeps what was typed before the connection for the next terminal of the pod', async () => {
  connect().send('cd build && ');
  // Disposing aborts the attempt while it is still pending. The handle that arrives later is given
  // back at once, which is the one unsubscribe below, and the input stays kept under the pod's
  // key.
  ends.dispose();
  await stand();
  expect(sent()).toEqual([]);
  expect(handle.unsubscribe).toHaveBeenCalledOnce();
  // A disposed stack throws when something more is deferred on it, so the second terminal needs a
  // new one.
  ends = new DisposableStack();
  connect().send('make\r');
  await stand();
  expect(sent()).toEqual(['cd build && ', 'make\r']);
});

it.each([
  ['sends a command that goes on within a minute', 50, ['cd build && ', 'make', '\r', 'ls\r'], 0],
  ['drops a command a minute after its last key, with what follows without a pause', 70, ['ls\r'], 1],
])('%s', async (_what, seconds, expected, messages) => {
  // The first input is 100 or 120 seconds old and the second 50, which leaves a gap of 50 or 70
  // seconds between them. After the longer gap, the Enter half a second behind 'make' has to go as
  // well, but 'ls', 9.5 seconds later, still arrives.
  const now = Date.now();
  keepInput('pod', 'cd build && ', now - (seconds + 50) * 1000);
  keepInput('pod', 'make', now - 50_000);
  keepInput('pod', '\r', now - 49_500);
  keepInput('pod', 'ls\r', now - 40_000);
  connect();
  await stand();
  expect(sent()).toEqual(expected);
  expect(showInputLost).toHaveBeenCalledTimes(messages);
});

it('drops what waits for a terminal that the user closes, here and in the core', async () => {
  const disconnect = vi.spyOn(relayPool, 'disconnect').mockReturnValue();
  connect().send('make\r');
  dropInput('pod');
  await stand();
  expect(sent()).toEqual([]);
  expect(disconnect).toHaveBeenCalledExactlyOnceWith('pod');
});

it('forgets what was typed when the user signs out', async () => {
  connect().send('secret');
  useAuthStore.setState({});
  await stand();
  expect(sent()).toEqual([]);
});

it('pastes only once it has read whether the program marks pastes, and types what follows behind it', async () => {
  const connection = connect();
  // The connection has its handle now but has not read the snapshot, so both the paste and the
  // Enter have to wait.
  subscribed.resolve(handle);
  await subscribed.promise;
  connection.send({ pasted: 'ls\nls' });
  connection.send('\r');
  expect(sent()).toEqual([]);
  await stand();
  expect(sent()).toEqual(['<ls\nls>', '\r']);
});

it('pastes into a starting shell once that marks pastes, and types what follows behind it', async () => {
  marksPastes = false;
  const connection = connect();
  await stand();
  // Keys pass while no paste waits. From the paste on everything is held, the Enter too, or it
  // would overtake the paste.
  connection.send('cat ');
  connection.send({ pasted: 'ls\nls' });
  connection.send('\r');
  expect(sent()).toEqual(['cat ']);
  // The connection looks again every 50 ms. waitFor gives up after one second by default, before
  // the two seconds after which a paste goes out unmarked, so it is this change that releases it.
  // It also restores the value for the tests that follow.
  marksPastes = true;
  await vi.waitFor(() => expect(sent()).toEqual(['cat ', '<ls\nls>', '\r']));
});

it('keeps what is typed after a failure for the connection that the user asks for', async () => {
  const connection = connect();
  subscribed.reject(new Error('the service is away'));
  await vi.waitFor(() => expect(onError).toHaveBeenCalledOnce());
  connection.send('make\r');
  // A rejected promise cannot settle again, so the new attempt needs its own, in place before
  // reconnect subscribes.
  subscribed = Promise.withResolvers();
  vi.mocked(relayPool.subscribe).mockReturnValue(subscribed.promise);
  connection.reconnect();
  await stand();
  expect(sent()).toEqual(['make\r']);
});

it('sends what waits as soon as another window has brought the connection back', async () => {
  const connection = connect();
  await stand();
  // The handle survives the error, but input is kept while the status says so. Any status other
  // than 'error' releases it, even 'connecting', because the listener tries to send at every
  // change.
  report('error');
  connection.send('make\r');
  expect(sent()).toEqual([]);
  report('connecting');
  expect(sent()).toEqual(['make\r']);
});

/**
 * Puts the clipboard's items on a plain event and returns it, so that a test can see whether the
 * paste was taken over. A text item without a file comes first, so an image is never the first
 * item.
 */
function pasteFiles(container: HTMLElement, files: File[]): Event {
  const items = [
    { type: 'text/plain', getAsFile: () => null },
    ...files.map((file) => ({ type: file.type, getAsFile: () => file })),
  ];
  const event = new Event('paste', { bubbles: true, cancelable: true });
  Object.assign(event, { clipboardData: { items } });
  container.dispatchEvent(event);
  return event;
}

it('types the address of a pasted image as it is, and leaves pasted text alone', async () => {
  const container = document.createElement('div');
  setupImagePaste(container, connect(), ends);
  await stand();
  expect(pasteFiles(container, []).defaultPrevented).toBe(false);
  upload.mockResolvedValue('https://files.test/1.png');
  const image = new File(['image'], '', { type: 'image/png' });
  // Gives five zero bytes whatever the file holds; the upload is compared with these.
  image.arrayBuffer = async () => new ArrayBuffer(5);
  expect(pasteFiles(container, [image]).defaultPrevented).toBe(true);
  await vi.waitFor(() => expect(sent()).toEqual(['https://files.test/1.png']));
  expect(upload).toHaveBeenCalledExactlyOnceWith(new Uint8Array(5), 'pasted-image.png', 'image/png');
});

/**
 * Opens a whole terminal with the real emulator, on the mocked subscription. The page lacks
 * matchMedia and locks, so simple ones take their place; this lock request resolves without
 * running its callback. The terminal ends with the test's own stack.
 */
async function openTerminal() {
  vi.stubGlobal('matchMedia', () => ({
    matches: false,
    addEventListener() {},
    removeEventListener() {},
    addListener() {},
    removeListener() {},
  }));
  Object.assign(navigator, { locks: { request: async () => {} } });
  const container = document.body.appendChild(document.createElement('div'));
  const { emulator, dispose } = setupTerminal(container, 'pod', 14, vi.fn());
  ends.defer(dispose);
  await stand();
  return { container, emulator };
}

it('pastes text without what would end the paste early or press keys', async () => {
  const { container, emulator } = await openTerminal();
  // Turns marked pastes on. The callback comes once the emulator has parsed the sequence, and only
  // then does the paste get its marks.
  await new Promise<void>((resolve) => emulator.write('\x1b[?2004h', resolve));
  const event = new Event('paste', { bubbles: true, cancelable: true });
  // Holds the mark that ends a paste, once with the two-character introducer and once with the
  // one-byte \x9b, and a Ctrl+C. Only the control characters go: the harmless rest, '[201~' and
  // '201~', stays as text, the line feed becomes a carriage return, and the tab is kept.
  const text = 'a\x1b[201~\x03b\tc\x9b201~\nd é';
  Object.assign(event, { clipboardData: { items: [], getData: () => text } });
  (emulator.textarea ?? container).dispatchEvent(event);
  expect(sent()).toEqual(['\x1b[200~a[201~b\tc201~\rd é\x1b[201~']);
});

it('sends composed text when it is done, however soon the next begins, and answers programs meanwhile', async () => {
  const { emulator } = await openTerminal();
  const textarea = emulator.textarea!;
  // Acts as the input method: the text grows in the textarea, the update event follows, and a
  // timer lets the emulator's own timers run before the test goes on.
  const compose = (text: string) => {
    textarea.value += text;
    textarea.dispatchEvent(new CompositionEvent('compositionupdate', { data: text }));
    return new Promise((resolve) => setTimeout(resolve));
  };
  textarea.dispatchEvent(new CompositionEvent('compositionstart'));
  await compose('한');
  // Asks for the cursor's position in the middle of a composition. The answer is not typed text
  // and must not wait for its end; slice(1) skips it further down.
  await new Promise<void>((resolve) => emulator.write('\x1b[6n', resolve));
  expect(sent()).toEqual(['\x1b[1;1R']);
  // The key that begins the next syllable ends this one.
  textarea.dispatchEvent(new CompositionEvent('compositionend'));
  // Begins in the same task in which the last one ended, so the emulator gets to the finished
  // syllable only when the next is already under way.
  textarea.dispatchEvent(new CompositionEvent('compositionstart'));
  await compose('국');
  expect(sent().slice(1)).toEqual(['한']);
  textarea.dispatchEvent(new CompositionEvent('compositionend'));
  await vi.waitFor(() => expect(sent().slice(1)).toEqual(['한', '국']));
});

it('tells a program of the focus and the mouse only while its pod is connected', async () => {
  const { emulator } = await openTerminal();
  await new Promise<void>((resolve) => emulator.write('\x1b[?1004h', resolve));
  const status = vi.mocked(relayPool.getStatus);
  // The focus and mouse reports are dropped now, since they would be out of date later. The 'x'
  // still goes out, because only 'error' holds keys back.
  status.mockReturnValue('disconnected');
  emulator.textarea!.dispatchEvent(new FocusEvent('focus'));
  emulator.input('\x1b[<0;1;1M');
  emulator.input('x');
  status.mockReturnValue('connected');
  emulator.textarea!.dispatchEvent(new FocusEvent('blur'));
  expect(sent()).toEqual(['x', '\x1b[O']);
});

// The pager and the editor use the alternate screen, which has no scrollback, so the wheel becomes
// arrow keys there; ?1h switches these to their application form. In a shell the wheel sends
// nothing.
it.each([
  ['in a pager', '\x1b[?1049h', ['\x1b[B\x1b[B\x1b[B', '\x1b[A']],
  ['in an editor', '\x1b[?1049h\x1b[?1h', ['\x1bOB\x1bOB\x1bOB', '\x1bOA']],
  ['in a shell', '', []],
])('types a key for each of three lines at a notch of the wheel %s', async (_where, modes, keys) => {
  const { emulator } = await openTerminal();
  await new Promise<void>((resolve) => emulator.write(modes, resolve));
  // A notch down; then a touchpad, which goes up by small steps.
  for (const wheelDeltaY of [-120, 15, 15, 15]) {
    // A notch of 120 makes three lines, so a line is 40. The three steps of 15 add up to 45 and
    // give a single key up. The event's constructor takes no wheelDeltaY, so it is assigned
    // afterwards.
    const event = new WheelEvent('wheel', { deltaY: -wheelDeltaY, bubbles: true, cancelable: true });
    emulator.element?.dispatchEvent(Object.assign(event, { wheelDeltaY }));
  }
  expect(sent()).toEqual(keys);
});
