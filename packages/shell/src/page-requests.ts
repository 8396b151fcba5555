// Answers what a window's page loads from our origin: its files, its bridge and its blocking reads. Requests that would
// replace it with another page are refused.

import type { ByteLine, ByteLines } from './byte-lines.ts';
import type { AppWindow, ShellLogLevel, WindowOptions } from './desktop-app.ts';
import type { BridgeStart, PageStart } from './page/page-start.ts';
import { type PageAnswer, type PageFiles, pageAnswer } from './page-files.ts';
import type { PageScripts } from './page-scripts.ts';
import type { PageSession } from './page-session.ts';
import type { ProtocolEvent } from './protocol-pipe.ts';
import { judgeRequest } from './request-guard.ts';

export interface RequestSurroundings {
  readonly origin: string;
  readonly contentPolicy: string;
  readonly files: PageFiles;
  readonly scripts: Promise<PageScripts>;
  /** Carries the byte channels. */
  readonly byteLines: ByteLines | undefined;
  readonly byteChannels: ReadonlySet<string>;
  readonly syncHandlers: ReadonlyMap<string, (caller: AppWindow) => unknown>;
  readonly log: (level: ShellLogLevel, message: string) => void;
  onOutsideAddress(url: string, how: 'new-window' | 'navigation'): void;
}

type PageOwner = AppWindow & { readonly options: WindowOptions };

export class PageRequests {
  /** The present page's line for the byte channels. */
  byteLine: ByteLine | undefined;
  readonly #session: PageSession;
  readonly #window: PageOwner;
  readonly #around: RequestSurroundings;
  readonly #start: PageStart;
  readonly #hiddenPaths = { read: `/.read/${crypto.randomUUID()}/`, bridge: '' };
  #hasEnded = false;

  constructor(session: PageSession, window: PageOwner, start: PageStart, around: RequestSurroundings) {
    this.#session = session;
    this.#window = window;
    this.#around = around;
    this.#start = start;
  }

  answer(paused: Extract<ProtocolEvent, { method: 'Fetch.requestPaused' }>['params']): void {
    const { requestId, request, frameId, resourceType } = paused;
    const verdict = judgeRequest(
      {
        url: request.url,
        isDocument: resourceType === 'Document',
        isTopFrame: frameId === this.#session.targetId,
      },
      this.#around.origin,
      this.#hiddenPaths,
    );
    switch (verdict.do) {
      case 'let-pass':
        this.#session.tell('Fetch.continueRequest', { requestId });
        break;
      case 'refuse':
        this.#refuse(requestId);
        break;
      case 'keep-page':
        this.#refuse(requestId);
        this.#around.onOutsideAddress(verdict.outside, 'navigation');
        break;
      case 'answer-read':
        this.#fulfill(requestId, this.#readNow(verdict.channel));
        break;
      case 'give-bridge':
        // Once for each document: nothing else of the page can read it.
        this.#hiddenPaths.bridge = '';
        void this.#giveBridge(requestId);
        break;
      case 'serve':
        void this.#around.files.answer(verdict.path).then((file) => {
          this.#fulfill(requestId, resourceType === 'Document' ? this.#withBridge(file) : file);
        });
    }
  }

  end(): void {
    this.#hasEnded = true;
    this.byteLine?.end();
  }

  /** As if it had been cancelled: any other reason would show an error in place of the page. */
  #refuse(requestId: string): void {
    this.#session.tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
  }

  async #giveBridge(requestId: string): Promise<void> {
    const [{ bridge }, line] = await Promise.all([
      this.#around.scripts,
      this.#around.byteLines?.invite().catch((failure) => {
        this.#around.log(
          'warn',
          `window ${this.#window.id} has no line for byte channels: ${failure.message}`,
        );
        return undefined;
      }),
    ]);
    this.byteLine?.end();
    this.byteLine = line;
    if (this.#hasEnded) line?.end();
    const start: BridgeStart = {
      ...this.#start,
      startArguments: this.#window.options.startArguments ?? [],
      byteLine: line?.address ?? '',
      byteChannels: [...this.#around.byteChannels],
      syncAddress: this.#around.origin + this.#hiddenPaths.read,
      reads: this.#readAll(),
    };
    this.#fulfill(requestId, pageAnswer(200, 'text/javascript', withStart(bridge, start)));
  }

  #readNow(channel: string): PageAnswer {
    try {
      const handler = this.#around.syncHandlers.get(channel);
      if (!handler) throw new Error(`No handler registered for "${channel}".`);
      return pageAnswer(200, 'application/json', JSON.stringify(handler(this.#window)) ?? '');
    } catch (failure) {
      return pageAnswer(500, 'text/plain', failure instanceof Error ? failure.message : String(failure));
    }
  }

  /** A read that fails is left out: the page gets the error when it asks. */
  #readAll(): Record<string, string> {
    const answers: Record<string, string> = {};
    for (const channel of this.#around.syncHandlers.keys()) {
      const { status, body } = this.#readNow(channel);
      if (status === 200) answers[channel] = Buffer.from(body, 'base64').toString();
    }
    return answers;
  }

  /** Lets the page begin with the bridge, before any code of its own. */
  #withBridge(page: PageAnswer): PageAnswer {
    this.#hiddenPaths.bridge = `/.bridge/${crypto.randomUUID()}`;
    const html = Buffer.from(page.body, 'base64').toString();
    const script = `<script src="${this.#hiddenPaths.bridge}"></script>`;
    return pageAnswer(
      page.status,
      page.type,
      // Before the document's type it would make the browser draw as in the nineties.
      html.replace(/^(?:.*?<head[^>]*>)?/is, (before) => before + script),
    );
  }

  #fulfill(requestId: string, { status, type, body, isLasting }: PageAnswer): void {
    const responseHeaders = [
      { name: 'content-type', value: type },
      { name: 'x-content-type-options', value: 'nosniff' },
      { name: 'cache-control', value: isLasting ? 'max-age=31536000, immutable' : 'no-store' },
    ];
    if (type.startsWith('text/html')) {
      responseHeaders.push({ name: 'content-security-policy', value: this.#around.contentPolicy });
    }
    this.#session.tell('Fetch.fulfillRequest', { requestId, responseCode: status, responseHeaders, body });
  }
}

/** The script with what it finds in its scope. */
export function withStart(script: string, start: PageStart): string {
  return `((shellStart) => {${script}\n})(${JSON.stringify(start)})`;
}
