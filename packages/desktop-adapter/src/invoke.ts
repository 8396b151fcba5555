// The window's requests to the host. Every one of them goes through `invoke`.
import type { DesktopApi } from '@corvantile/host-contract/desktop-api.ts';
import type { EncodedMessage } from '@corvantile/state/messages/encoded.ts';
import { tryParseJson } from '@corvantile/state/service-error/service-error.ts';
import { logger } from './window-logger.ts';

export function getDesktopApi(): DesktopApi | undefined {
  return globalThis.window?.desktopApi;
}

/**
 * Sends a request and gives the host's answer. A failure that carries a service error is raised with exactly that
 * error's JSON text as its message, whatever the channel put in front of it, so that every caller recognises it.
 */
export async function invoke(channel: string, ...args: unknown[]): Promise<unknown> {
  const api = getDesktopApi();
  if (!api) throw new Error('The desktop bridge is not available: this page runs outside the application.');
  try {
    return await api.invoke(channel, ...args);
  } catch (failure) {
    throw unwrapHostServiceError(failure);
  }
}

const askedAtOf = new WeakMap<EncodedMessage, number>();

/** A request whose answer is an encoded message. The message remembers when it was asked for. */
export async function invokeForBytes(channel: string, ...args: unknown[]): Promise<Uint8Array> {
  const time = Date.now();
  const reply = coerceConnectResponse(await invoke(channel, ...args));
  askedAtOf.set(reply, time);
  return reply;
}

/**
 * When the request for a reply was sent, in milliseconds since the epoch. Caches compare it with later events, which
 * may be newer than the reply. For bytes that are no reply it is the current time.
 */
export function askedAt(reply: EncodedMessage): number {
  return askedAtOf.get(reply) ?? Date.now();
}

/** A reply that was made of several, which counts as asked for when the first of them was. */
export function askedWith(first: EncodedMessage, joined: Uint8Array): Uint8Array {
  askedAtOf.set(joined, askedAt(first));
  return joined;
}

/**
 * Passes a change of a cache on to the core, which keeps the state that all windows share. No caller waits for it: the
 * window has changed already, and if the core misses the change, the next fetch or snapshot corrects it.
 */
export function forwardToCore(method: string, ...args: unknown[]): void {
  invoke(method, ...args).catch((failure: unknown) => {
    logger.debug('state', `${method} not taken by the core: ${String(failure)}`);
  });
}

/** The bytes of an answer: a byte array, or a list of byte values. */
export function coerceConnectResponse(reply: unknown): Uint8Array {
  if (reply instanceof Uint8Array) return reply;
  if (Array.isArray(reply)) return Uint8Array.from(reply);
  throw new Error('connect-fallback: IPC response was not binary');
}

/** The failure with just the service error's JSON text as its message, where there is one; else the failure itself. */
export function unwrapHostServiceError(failure: unknown): unknown {
  if (!(failure instanceof Error)) return failure;
  const start = failure.message.indexOf('{');
  if (start < 0) return failure;
  const text = failure.message.slice(start);
  return tryParseJson(text) ? new Error(text, { cause: failure }) : failure;
}
