// Gives the emulator the runner's character widths, and leaves to its own provider which characters belong together.

import { UnicodeGraphemesAddon } from '@xterm/addon-unicode-graphemes';
import type { ITerminalAddon, IUnicodeVersionProvider, Terminal } from '@xterm/xterm';
import { RUNEWIDTH_UNICODE_VERSION, runnerRuneWidth, standaloneRunnerWidth } from './rune-widths.ts';

const UPSTREAM_GRAPHEME_VERSION = '15-graphemes';
export const RUNNER_UNICODE_VERSION = `${UPSTREAM_GRAPHEME_VERSION}+runewidth-${RUNEWIDTH_UNICODE_VERSION}`;

// What the emulator knows about a character in its place, in one number: whether it joins the one before (1 bit), the
// width of the cluster so far (2 bits), then the provider's own state.
const JOINS = 1;
const WIDTH_BITS = 6;
const encodedWidth = (properties: number) => (properties >> 1) & 3;
/** A printable ASCII character that begins a cluster. */
const PLAIN = 1 << 1;

export class RunnerUnicodeGraphemeProvider implements IUnicodeVersionProvider {
  readonly version = RUNNER_UNICODE_VERSION;
  readonly wcwidth = runnerRuneWidth;
  readonly #graphemes: IUnicodeVersionProvider;

  constructor(graphemes: IUnicodeVersionProvider) {
    this.#graphemes = graphemes;
  }

  charProperties(codePoint: number, preceding: number): number {
    // Nearly all output: nothing joins across two plain characters.
    if (codePoint >= 0x20 && codePoint < 0x7f && preceding >> 3 === 0) return PLAIN;
    const properties = this.#graphemes.charProperties(codePoint, preceding);
    const width =
      properties & JOINS
        ? Math.max(encodedWidth(preceding), encodedWidth(properties), runnerRuneWidth(codePoint))
        : standaloneRunnerWidth(codePoint);
    return (properties & ~WIDTH_BITS) | (width << 1);
  }
}

/** Registers and activates the provider; disposed, it brings back the version that was active before. */
export class RunnerUnicodeGraphemesAddon implements ITerminalAddon {
  readonly #graphemes = new UnicodeGraphemesAddon();

  activate(terminal: Terminal): void {
    const registry = terminal.unicode;
    let isActivating = true;
    // The emulator's own addon registers and activates its provider here, and ours takes its place.
    const unicode = {
      get versions() {
        return registry.versions;
      },
      get activeVersion() {
        return registry.activeVersion;
      },
      set activeVersion(version: string) {
        const isOurs = isActivating && version === UPSTREAM_GRAPHEME_VERSION;
        registry.activeVersion = isOurs ? RUNNER_UNICODE_VERSION : version;
      },
      register(provider: IUnicodeVersionProvider) {
        const isGraphemes = provider.version === UPSTREAM_GRAPHEME_VERSION;
        registry.register(isGraphemes ? new RunnerUnicodeGraphemeProvider(provider) : provider);
      },
    };
    try {
      this.#graphemes.activate({ unicode } as Terminal);
    } finally {
      isActivating = false;
    }
  }

  dispose(): void {
    this.#graphemes.dispose();
  }
}
