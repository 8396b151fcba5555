// A page whose paragraphs several users write at the same time. Each has a window of their own, from the text field to the queue
// of operations. The service is the local one, without a network.

import {
  create,
  type DescMessage,
  type DescMethodUnary,
  fromBinary,
  type MessageInitShape,
  type MessageShape,
  toBinary,
} from '@bufbuild/protobuf';
import { ConnectError } from '@connectrpc/connect';
import type { Backend } from '@corvantile/local-service/backend.ts';
import { PROBLEM_HEADER } from '@corvantile/local-service/frame/problem.ts';
import { Store } from '@corvantile/local-service/frame/store.ts';
import { blockstoreService } from '@corvantile/local-service/services/blockstore.ts';
import { BlockstoreService } from '@corvantile/schema/blockstore';
import { ApplyRemoteOpRequestSchema } from '@corvantile/schema/blockstore_state';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { serviceErrorToError } from '@corvantile/state/service-error/service-error.ts';
import { createElement } from 'react';
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { vi } from 'vitest';
import type { TextAccess } from '@/components/blocks/use-typed-text.ts';
import type { SharedText, Writer } from '@/lib/testing/writing-trial.ts';
import { MemoryStorage } from './memory-storage.ts';

const { method } = BlockstoreService;

/** A window's code keeps its state in modules, so each window has modules of its own. */
async function loadWindow() {
  // Empties the module cache, so the imports below yield new instances. They all come from the
  // same fresh cache, so modules that import each other still share one copy within the window.
  vi.resetModules();
  const [host, registry, dispatch, dispatcher, blocks, subscriptions, store, typedText] = await Promise.all([
    import('@/lib/session/testing/scripted-host.ts'),
    import('@corvantile/desktop-adapter/service-registry.ts'),
    import('../dispatch-ops.ts'),
    import('../block-dispatcher.ts'),
    import('../read-blocks.ts'),
    import('../block-subscriptions.ts'),
    import('../blockstore-store.ts'),
    import('@/components/blocks/use-typed-text.ts'),
  ]);
  await host.openScriptedWindow();
  return {
    ...registry,
    ...dispatch,
    ...dispatcher,
    ...blocks,
    ...subscriptions,
    actions: store.useBlockstoreStore.getState().actions,
    useTypedText: typedText.useTypedText,
  };
}
type WindowCode = Awaited<ReturnType<typeof loadWindow>>;

/** They are loaded once and used for all pages. */
const windows: Promise<WindowCode>[] = [];

export async function loadWindows(count: number): Promise<WindowCode[]> {
  // Starts at the number already loaded, so a later call adds only what is lacking: after two
  // windows, a call with 3 loads just index 2.
  for (let index = windows.length; index < count; index++) {
    windows.push(loadWindow());
    // The next window has to wait, since a reset of the module cache in the middle of a load could
    // give one window modules of two generations.
    await windows[index];
  }
  return Promise.all(windows.slice(0, count));
}

/**
 * With `never` as the request, handlers of any request type fit into one record. Callers have to
 * cast what they pass.
 */
type Methods = Record<string, (request: never, context: unknown) => object>;

/** The blocks of the local service, for one organisation and one user. */
function openService(onOperation: (op: object) => void): { store: Store; methods: Methods } {
  const store = new Store(':memory:');
  const methods: Methods = {};
  // Takes the place of a Connect router: it serves nothing, but collects the handlers so that they
  // can be called by name.
  const router = { service: (_service: unknown, answers: Methods) => Object.assign(methods, answers) };
  // Every caller counts as user 7 of organisation 1, whatever the context of the call.
  const backend = {
    store,
    access: { member: () => ({ org: { id: 1n, name: 'Acme' }, user: { id: 7n } }) },
    events: { publish: (_org: bigint, _type: string, op: object) => onOperation(op) },
  };
  blockstoreService.routes?.(router as never, backend as unknown as Backend);
  return { store, methods };
}

/** As a window gets the service's refusals. */
function asServiceError({ metadata, rawMessage: message }: ConnectError): Error {
  // The status is 400 for every refusal, below the 500 from which `isTransientError` counts, so
  // the code is what tells refusals apart.
  const code = metadata.get(PROBLEM_HEADER) ?? 'unknown';
  return serviceErrorToError({ kind: 'http', status: 400, code, message });
}

/**
 * Joins one service with a window for each writer. An edit runs from a field through the window's
 * autosave and queue to the service, and what the service publishes is told to every open window,
 * the writer's own included. A writer's `index` selects both the code and the window, so writers
 * must come in the order of their index, from 0.
 */
export class SharedPage implements SharedText {
  readonly #store: Store;
  readonly #windows: PageWindow[] = [];
  readonly #ids: readonly string[];
  readonly #read: () => string;

  private constructor(store: Store, ids: readonly string[], read: () => string) {
    this.#store = store;
    this.#ids = ids;
    this.#read = read;
  }

  static async open(codes: readonly WindowCode[], writers: readonly Writer[]): Promise<SharedPage> {
    // The callback uses `page`, which is assigned further down, so nothing may be published before
    // that. Operations of the first `applyOps` reach no window, as none is open yet.
    const { store, methods } = openService((op) => {
      for (const window of page.#windows) void window.hear(op);
    });
    // Calls a handler directly, not through a writer's `call`, for setting up the page and reading
    // the result.
    const ask = (name: string, fields: object) => methods[name]!(fields as never, {}) as never;
    const workspace: { id: string; rootBlockId: string } = ask('ensureDefaultWorkspace', { orgSlug: 'acme' });
    // The ids also serve as order keys below, and the mark in front makes them sort as a, b, c.
    const ids = ['a', 'b', 'c'].map((mark) => `${mark}-${workspace.id}`);
    const page: SharedPage = new SharedPage(store, ids, () => {
      const { blocks }: { blocks: { id: string; text?: string }[] } = ask('getSubtree', {
        workspaceId: workspace.id,
        rootId: workspace.rootBlockId,
      });
      // Follows the order of `ids`, not that of the reply. A missing block leaves an empty place,
      // since `join` writes undefined as an empty string.
      return ids.map((id) => blocks.find((block) => block.id === id)?.text).join(' ');
    });
    const ops = ids.flatMap((id) => [
      {
        op: 'createBlock',
        payloadJson: JSON.stringify({ id, type: 'paragraph', data: { text: '' }, text: '' }),
      },
      {
        op: 'addRef',
        payloadJson: JSON.stringify({ from: workspace.rootBlockId, to: id, rel: 'nest', order_key: id }),
      },
    ]);
    // Has to come before the windows open, because each loads the paragraphs only once, in its
    // `open`.
    ask('applyOps', {
      workspaceId: workspace.id,
      ops,
      idempotencyKey: 'first',
    });
    for (const writer of writers) {
      const window = new PageWindow(codes[writer.index]!, writer, methods);
      await window.open(ids);
      // Added only after it has loaded the page, so `hear` is not called on a window that is still
      // opening.
      page.#windows.push(window);
    }
    return page;
  }

  edit(writer: Writer, paragraph: number): void {
    this.#windows[writer.index]!.edit(this.#ids[paragraph]!);
  }

  /**
   * Unmounts the writer's paragraphs. The window stays open and still hears operations.
   */
  leave(writer: Writer): void {
    this.#windows[writer.index]!.show(false);
  }

  comeBack(writer: Writer): void {
    this.#windows[writer.index]!.show(true);
  }

  reconnect(): void {
    for (const window of this.#windows) window.reconnect();
  }

  stored(): string {
    return this.#read();
  }

  close(): void {
    for (const window of this.#windows) window.close();
    this.#store.dispose();
  }
}

/** A text field, as far as the autosave needs it. */
class Field {
  text = '';
  /**
   * Replaced at each render by the handler of `useTypedText`.
   */
  onInput = () => {};
  /**
   * The field poses as its own element, which works because `textAccess` touches nothing but
   * `text`.
   */
  readonly ref = { current: this as unknown as HTMLElement };
}

const textAccess = {
  read: ({ text }: Field) => text,
  show(field: Field, text: string) {
    field.text = text;
  },
} as unknown as TextAccess<HTMLElement>;

/**
 * One writer's window. The constructor links its service to the handlers, and `open` loads the
 * page and subscribes to changes; the other methods need both to be done.
 */
class PageWindow {
  readonly #code: WindowCode;
  readonly #writer: Writer;
  /**
   * Kept while the paragraphs are unmounted, so a field still has its text when the writer comes
   * back.
   */
  readonly #fields = new Map<string, Field>();
  readonly #root: Root = createRoot(document.createElement('div'));
  #workspaceId = '';
  #isShown = true;
  #unsubscribe = () => {};

  constructor(code: WindowCode, writer: Writer, methods: Methods) {
    this.#code = code;
    this.#writer = writer;
    const service = code.getBlockstoreService();
    // The window's code is reused from page to page, so the service has to start afresh here.
    service.forget();
    // Replaces one method of the window's service, for example `applyOpsConnect` for `applyOps`.
    // Requests and replies pass through their binary form, so only what the schema knows gets
    // across.
    const answer = <Request extends DescMessage, Reply extends DescMessage>(
      called: DescMethodUnary<Request, Reply>,
    ) => {
      const call = async (bytes: Uint8Array) => {
        const request: MessageShape<Request> = fromBinary(called.input, bytes);
        // A refusal is returned as a value, so `writer.call` sees an answered call, not a failed
        // one. It is thrown only afterwards, on its way to the window.
        const reply = await writer.call(() => {
          try {
            return methods[called.localName]!(request as never, {});
          } catch (refusal) {
            return refusal;
          }
        });
        if (reply instanceof ConnectError) throw asServiceError(reply);
        return toBinary(called.output, create(called.output, reply as MessageInitShape<Reply>));
      };
      Object.assign(service, { [`${called.localName}Connect`]: call });
    };
    answer(method.applyOps);
    answer(method.streamOps);
    answer(method.getSubtree);
    answer(method.listWorkspaces);
    answer(method.ensureDefaultWorkspace);
  }

  async open(ids: readonly string[]): Promise<void> {
    const { actions, openOpQueue, subscribeToBlocks } = this.#code;
    // A storage of its own for each window and page: windows learn of each other's edits only
    // through the service, and no queue is left from an earlier page.
    openOpQueue(new MemoryStorage().open());
    const workspace = await actions.ensureDefaultWorkspace();
    this.#workspaceId = workspace.id;
    await actions.loadSubtree(workspace.id, workspace.root_block_id!);
    for (const id of ids) this.#fields.set(id, new Field());
    // The first render is made by hand, since the subscription starts only after it.
    this.#render();
    this.#unsubscribe = subscribeToBlocks(() => {
      // Changes aren't drawn while the writer is away; `show(true)` then reads the current texts.
      if (this.#isShown) this.#render();
    });
  }

  /** As an event that tells of an operation. */
  async hear(op: object): Promise<void> {
    // Each operation waits separately in each window, and nothing here restores the order in which
    // they were published.
    await this.#writer.delay();
    const request = encodeMessage(ApplyRemoteOpRequestSchema, { opJson: JSON.stringify(op) });
    this.#code.getBlockstoreService().apply_remote_op(request);
    this.#code.redrawBlocks();
  }

  show(isShown: boolean): void {
    this.#isShown = isShown;
    this.#render();
  }

  #render(): void {
    const paragraphs = Array.from(this.#fields, ([id, field]) =>
      createElement(this.#Paragraph, { key: id, id, field, value: this.#code.readBlock(id)?.text ?? '' }),
    );
    // `flushSync` completes the render before it returns, so each field has its current handler by
    // the next edit. With `false` nothing is rendered, which unmounts all paragraphs and their
    // hooks.
    flushSync(() => this.#root.render(this.#isShown && paragraphs));
  }

  /**
   * Created once per window: a new function at each render would be a new component to React,
   * which would remount the paragraphs and lose the state of their hooks.
   */
  readonly #Paragraph = ({ id, field, value }: { id: string; field: Field; value: string }) => {
    const { handlers } = this.#code.useTypedText(field.ref, textAccess, {
      value,
      onChange: (text, mergeBase) => {
        const dispatcher = this.#code.makeDispatcher(this.#workspaceId);
        // The text is passed twice, as a field of the data and as the block's visible text.
        this.#code.inBackground(dispatcher.updateBlockData(id, { text }, { text, ...mergeBase }));
      },
    });
    field.onInput = handlers.onInput;
    return null;
  };

  edit(id: string): void {
    const field = this.#fields.get(id)!;
    // Starts from what the field holds now, which may include words of other writers.
    field.text = this.#writer.changed(field.text);
    field.onInput();
  }

  reconnect(): void {
    // Not awaited, so `SharedPage.reconnect` starts all windows without waiting for any of them.
    void this.#code.flushPendingOps();
  }

  close(): void {
    // Comes first, since a change reported after the unmount would render into a root that no
    // longer accepts it.
    this.#unsubscribe();
    this.#root.unmount();
  }
}
