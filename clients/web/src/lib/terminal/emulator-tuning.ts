// Makes the emulator do once a frame, or at once, what it would do for every line, or later. It offers no way to ask for
// this, so its inner parts are reached for; where a later version has others, it simply works as it does by itself.

import type { Terminal } from '@xterm/xterm';

interface InnerParts {
  readonly _writeBuffer?: { handleUserInput?(): void };
  readonly _viewport?: InnerViewport;
  readonly _renderService?: { addRefreshCallback?(callback: () => void): unknown };
}

interface InnerViewport {
  _sync?(): void;
  scrollLines?(lines: number): void;
  scrollToLine?(line: number, disableSmoothScroll?: boolean): void;
}

function innerParts(emulator: object): InnerParts {
  return (emulator as { _core?: InnerParts })._core ?? {};
}

/**
 * The emulator reads its next write at once, as it does with the answer to a key, and not some time later: only so does
 * whoever writes know what it costs.
 */
export function readAtOnce(emulator: Pick<Terminal, 'write'>): void {
  innerParts(emulator)._writeBuffer?.handleUserInput?.();
}

/** Moves the scroll bar once a frame. It would follow every single line, which takes longer than the line itself. */
export function followOutputOnceAFrame(emulator: Terminal): void {
  const { _viewport: viewport, _renderService: rendering } = innerParts(emulator);
  if (!viewport?._sync || !viewport.scrollLines || !viewport.scrollToLine || !rendering?.addRefreshCallback) {
    return;
  }
  const sync = viewport._sync.bind(viewport);
  const scrollLines = viewport.scrollLines.bind(viewport);
  const scrollToLine = viewport.scrollToLine.bind(viewport);
  let isBehind = false;
  const catchUp = () => {
    if (isBehind) sync();
    isBehind = false;
  };
  viewport._sync = () => {
    if (!isBehind) rendering.addRefreshCallback?.(catchUp);
    isBehind = true;
  };
  // They start from where the scroll bar stands.
  viewport.scrollLines = (lines) => {
    catchUp();
    scrollLines(lines);
  };
  viewport.scrollToLine = (...to) => {
    catchUp();
    scrollToLine(...to);
  };
}
