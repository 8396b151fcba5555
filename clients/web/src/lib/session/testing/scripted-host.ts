// A fake host for tests of the data layer: it replies to service calls with the test's messages, records the requests, and
// pushes events. Everything between a store and the host is real.

import {
  create,
  type DescMessage,
  type DescMethodUnary,
  fromBinary,
  type MessageInitShape,
  type MessageShape,
  toBinary,
} from '@bufbuild/protobuf';
import { CONNECT_BRIDGES } from '@corvantile/core/connect-bridges.ts';
import { createDesktopServiceProvider } from '@corvantile/desktop-adapter/service-provider.ts';
import {
  markServiceReady,
  registerServiceProvider,
  setPlatformInit,
} from '@corvantile/desktop-adapter/service-registry.ts';
import type { DesktopApi } from '@corvantile/host-contract/desktop-api.ts';
import { type ServiceError, serviceErrorToError } from '@corvantile/state/service-error/service-error.ts';

type Answer = (request: Uint8Array) => Promise<Uint8Array>;

export class ScriptedHost {
  /** The names of the called service methods, in order. */
  readonly called: string[] = [];
  /** For each of these calls, the id of the draft that it has sent, if any. */
  readonly draftIds: unknown[] = [];
  readonly #answers = new Map<string, Answer>();
  readonly #requests = new Map<string, unknown[]>();
  readonly #channels = new Map<string, (...args: unknown[]) => unknown>();
  readonly #eventHandlers = new Set<(json: string) => void>();
  readonly #stateHandlers = new Set<(state: unknown) => void>();

  /** Sets the reply of a service method, or a function that computes it from the request. */
  answer<Request extends DescMessage, Reply extends DescMessage>(
    method: DescMethodUnary<Request, Reply>,
    reply:
      | MessageInitShape<Reply>
      | ((request: MessageShape<Request>) => MessageInitShape<Reply> | Promise<MessageInitShape<Reply>>),
  ): void {
    this.#answers.set(methodPath(method), async (bytes) => {
      const request = fromBinary(method.input, bytes);
      this.#requestsOf(method).push(request);
      const fields = typeof reply === 'function' ? await reply(request) : reply;
      return toBinary(method.output, create(method.output, fields));
    });
  }

  refuse(method: DescMethodUnary, failure: ServiceError): void {
    this.#answers.set(methodPath(method), async () => {
      throw serviceErrorToError(failure);
    });
  }

  /** The requests that a method has got so far. */
  requests<Request extends DescMessage>(method: DescMethodUnary<Request>): MessageShape<Request>[] {
    return this.#requestsOf(method);
  }

  /** Handles a host channel other than service methods. */
  handle(channel: string, answer: (...args: never[]) => unknown): void {
    this.#channels.set(channel, answer as (...args: unknown[]) => unknown);
  }

  pushEvent(type: string, data: unknown): void {
    for (const handler of this.#eventHandlers) handler(JSON.stringify({ type, data }));
  }

  pushConnectionState(state: string): void {
    for (const handler of this.#stateHandlers) handler(state);
  }

  readonly api: Pick<DesktopApi, 'invoke' | 'onRealtimeEvent' | 'onRealtimeState'> = {
    invoke: async (channel, ...args) => {
      const bridge = CONNECT_BRIDGES.find(({ name }) => name === channel);
      if (bridge) return this.#call(`${bridge.service}/${bridge.method}`, args[0], args[1]);
      if (channel === 'connectCall') return this.#call(`${args[0]}/${args[1]}`, args[2], args[3]);
      return this.#channels.get(channel)?.(...args);
    },
    onRealtimeEvent: (handler) => {
      this.#eventHandlers.add(handler);
      return () => this.#eventHandlers.delete(handler);
    },
    onRealtimeState: (handler) => {
      this.#stateHandlers.add(handler);
      return () => this.#stateHandlers.delete(handler);
    },
  };

  async #call(path: string, request: unknown, draftId: unknown): Promise<Uint8Array> {
    this.called.push(path.slice(path.indexOf('/') + 1));
    this.draftIds.push(draftId);
    const answer = this.#answers.get(path);
    if (!answer) throw serviceErrorToError({ kind: 'http', status: 501, message: `no answer for ${path}` });
    return answer(request as Uint8Array);
  }

  #requestsOf<Request extends DescMessage>(method: DescMethodUnary<Request>): MessageShape<Request>[] {
    const path = methodPath(method);
    const requests = this.#requests.get(path) ?? [];
    this.#requests.set(path, requests);
    return requests as MessageShape<Request>[];
  }
}

const methodPath = (method: DescMethodUnary) => `${method.parent.typeName}/${method.name}`;

/** A new window with empty caches, signed in as user 7 in the organisation "acme". */
export async function openScriptedWindow(): Promise<ScriptedHost> {
  const host = new ScriptedHost();
  // The data layer doesn't need the rest of the bridge.
  window.desktopApi = host.api as DesktopApi;
  const provider = createDesktopServiceProvider();
  setPlatformInit(async () => {
    registerServiceProvider(provider);
    markServiceReady();
  });
  registerServiceProvider(provider);
  const session = provider.authManager.cache;
  session.setUser({ id: 7, email: 'ada@example.com', username: 'ada', name: 'Ada' });
  session.setCurrentOrganization({ id: 1, name: 'Acme', slug: 'acme' });
  session.token = 'token';
  session.expireIn(3600);
  // Returns the organisations unchanged.
  host.handle('authFetchOrganizations', () => session.organizationsJson());
  host.handle('authGetCurrentOrgJson', () => session.currentOrganizationJson());
  return host;
}
