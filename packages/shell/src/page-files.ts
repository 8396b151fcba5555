// The files of the pages, as the browser asks for them under the application's own origin.

import { readFile } from 'node:fs/promises';
import { extname, resolve, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { StartFunctions } from './start-functions.ts';

export interface PageAnswer {
  readonly status: number;
  readonly type: string;
  /** In base64, as the browser's protocol takes it. */
  readonly body: string;
  /** It never changes under this address: the browser need not ask again, for a further window either. */
  readonly isLasting?: boolean;
}

const TYPES: Readonly<Record<string, string>> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.mjs': 'text/javascript; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webp': 'image/webp',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
};

const START_PAGE = '/index.html';

export class PageFiles {
  readonly #source: URL;
  /**
   * What was read before anyone asked for it. The browser keeps the lasting ones from then on. The others stay here, so
   * that further windows show the same version when another one is built or installed meanwhile.
   */
  readonly #prepared = new Map<string, Promise<PageAnswer>>();
  readonly #startFunctions: StartFunctions;

  /** A folder (`file:`, ending in "/") or a development server (`http:`). */
  constructor(source: URL, startFunctions: StartFunctions) {
    this.#source = source;
    this.#startFunctions = startFunctions;
  }

  /** Reads what the first window needs while the browser is still starting. */
  async prepare(): Promise<void> {
    const page = this.#read(START_PAGE);
    this.#prepared.set(START_PAGE, page);
    const { status, body } = await page;
    if (status !== 200) return;
    const references = Buffer.from(body, 'base64')
      .toString()
      .matchAll(/(?:src|href)="\.?(\/[^":]+)"/g);
    for (const [, path] of references) this.#prepared.set(path as string, this.#read(path as string));
  }

  /** `pathAndQuery` begins with "/". */
  answer(pathAndQuery: string): Promise<PageAnswer> {
    const path = pathAndQuery.startsWith('/?') || pathAndQuery === '/' ? START_PAGE : pathAndQuery;
    const prepared = this.#prepared.get(path);
    if (this.#source.protocol !== 'file:' || isLasting(path)) this.#prepared.delete(path);
    return prepared ?? this.#read(path);
  }

  /** Settles in any case. */
  async #read(path: string): Promise<PageAnswer> {
    try {
      return this.#source.protocol === 'file:' ? await this.#fromFolder(path) : await this.#fromServer(path);
    } catch (failure) {
      const isMissing = (failure as NodeJS.ErrnoException).code === 'ENOENT';
      return text(
        isMissing ? 404 : 500,
        isMissing ? `${path} is not part of the application.` : String(failure),
      );
    }
  }

  async #fromFolder(path: string): Promise<PageAnswer> {
    const folder = resolve(fileURLToPath(this.#source));
    const file = resolve(folder, `.${decodeURIComponent(path.replace(/[?#].*$/, ''))}`);
    if (!file.startsWith(folder + sep)) return text(404, 'Not part of the application.');
    const type = TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream';
    const firstLine = file.endsWith('.js') ? await this.#startFunctions.lineFor(path) : '';
    const body = Buffer.concat([Buffer.from(firstLine), await readFile(file)]).toString('base64');
    return { status: 200, type, body, isLasting: isLasting(path) };
  }

  async #fromServer(path: string): Promise<PageAnswer> {
    const response = await fetch(new URL(path, this.#source), { headers: { accept: '*/*' } });
    return {
      status: response.status,
      type: response.headers.get('content-type') ?? 'application/octet-stream',
      body: Buffer.from(await response.arrayBuffer()).toString('base64'),
    };
  }
}

/** The build names these files after their content. */
const isLasting = (path: string) => path.startsWith('/assets/');

export function pageAnswer(status: number, type: string, content: string): PageAnswer {
  return { status, type, body: Buffer.from(content).toString('base64') };
}

function text(status: number, message: string): PageAnswer {
  return pageAnswer(status, 'text/plain; charset=utf-8', message);
}
