// Which functions of the pages' scripts run while a window starts. The browser compiles each function when it is first
// called, while the user waits. Told of them in a script's first line, it compiles them beforehand and beside the page.
// The first windows of each version teach which ones they are; the next start makes use of it.

import { readFile, writeFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { rename } from '@corvantile/host-contract/rename.ts';
import type { PageSession } from './page-session.ts';

/** The browser reads such lines when this is on. */
export const READS_START_FUNCTIONS = 'JavaScriptCompileHintsPerFunctionMagicRuntime';

/** A window shows its first screen by then. */
const STARTED_AFTER_MS = 3000;
/** So many windows teach about a script: the sign-in, the workspace and a single pod run different parts of it. */
const LESSONS = 4;
/** Those of older versions fall out. */
const MOST_SCRIPTS = 60;

interface Script {
  readonly lessons: number;
  /** Where the parameters of its functions begin, in ascending order. */
  readonly functions: readonly number[];
}
/** By path, the one that was looked at last at the end. */
type Scripts = ReadonlyMap<string, Script>;

export class StartFunctions {
  readonly #file: string;
  readonly #pages: URL;
  /** As it was at the start: every window gets the same lines, so that the browser's positions can be read. */
  readonly #atStart: Promise<Scripts>;
  #now: Promise<Scripts>;
  /** A script was asked for of which too little is known. */
  #hasMore = false;

  /** Keeps what it learns in `file`. */
  constructor(file: string, pages: URL) {
    this.#file = file;
    this.#pages = pages;
    // A damaged file is ignored, and everything is learned again.
    this.#atStart = readFile(file, 'utf8')
      .then((text): Scripts => new Map(JSON.parse(text)))
      .catch(() => new Map());
    this.#now = this.#atStart;
  }

  /** The first line of a script; empty as long as nothing is known of it. */
  async lineFor(path: string): Promise<string> {
    const script = (await this.#atStart).get(path);
    this.#hasMore ||= (script?.lessons ?? 0) < LESSONS;
    return script ? startLine(script.functions) : '';
  }

  /** Looks at what a window has run once its start is over. */
  learnSoon(session: PageSession, onFailure: (failure: Error) => void): void {
    // Pages under development change with every look. A look costs the application some memory.
    if (this.#pages.protocol !== 'file:' || !this.#hasMore) return;
    this.#hasMore = false;
    const look = async (known: Scripts) => {
      try {
        return await this.#learn(session, known);
      } catch (failure) {
        onFailure(failure as Error);
        return known;
      }
    };
    const timer = setTimeout(() => {
      this.#now = this.#now.then(look);
    }, STARTED_AFTER_MS);
    timer.unref();
  }

  /** When what has been looked at is kept. */
  async settled(): Promise<void> {
    await this.#now;
  }

  async #learn({ pipe, sessionId }: PageSession, known: Scripts): Promise<Scripts> {
    await pipe.call('Profiler.enable', {}, sessionId);
    const { result } = await pipe.call('Profiler.getBestEffortCoverage', {}, sessionId);
    await pipe.call('Profiler.disable', {}, sessionId);
    const scripts = new Map(known);
    for (const { url, functions } of result) {
      const path = URL.parse(url)?.pathname ?? '';
      const { lessons = 0, functions: before = [] } = known.get(path) ?? {};
      if (!/^\/assets\/.+\.js$/.test(path) || lessons >= LESSONS) continue;
      const source = await readFile(fileURLToPath(new URL(`.${path}`, this.#pages)), 'utf8');
      const lineLength = (await this.lineFor(path)).length;
      const called = functions
        .filter(({ ranges }) => ranges[0]?.count)
        .map(({ ranges }) => parametersOf(source, (ranges[0]?.startOffset ?? 0) - lineLength))
        .filter((position) => position > 0);
      scripts.delete(path);
      scripts.set(path, {
        lessons: lessons + 1,
        functions: [...new Set([...before, ...called])].sort((one, other) => one - other),
      });
    }
    const draft = `${this.#file}.new`;
    await writeFile(draft, JSON.stringify([...scripts].slice(-MOST_SCRIPTS)));
    await rename(draft, this.#file);
    return scripts;
  }
}

/** Where the parameters of the function begin that begins here. */
function parametersOf(source: string, start: number): number {
  const isArrow = /^(?:async\b\s*)?(?:\(|[\w$]+\s*=>)/.exec(source.slice(start, start + 200));
  if (!isArrow) return source.indexOf('(', start);
  return start + (/^async\b\s*/.exec(isArrow[0])?.[0].length ?? 0);
}

const DIGITS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/';

/** The distances from one to the next, in the figures of source maps. */
function startLine(positions: readonly number[]): string {
  const figures = positions.map((position, index) => {
    let rest = (position - (positions[index - 1] ?? 0)) * 2;
    let figure = '';
    do {
      const more = rest >= 32 ? 32 : 0;
      figure += DIGITS[(rest % 32) + more];
      rest = Math.floor(rest / 32);
    } while (rest > 0);
    return figure;
  });
  return `//# functionsCalledOnLoad=${figures.join('')}\n`;
}
