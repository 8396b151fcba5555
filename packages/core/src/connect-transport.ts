// One Connect call to the service over HTTP: used by the core's own bridges and by the host's proxy for windows.

import { createHash } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { trustSystemAuthorities } from './connection/system-authorities.ts';
import { logEvent } from './core-log.ts';

// Not by `import`: that would load Node's whole web client as well, a tenth of the application's start.
const http = process.getBuiltinModule('node:http');
const https = process.getBuiltinModule('node:https');

/** How long an attempt may take until the response's head has arrived. Reading the body has no limit. */
export const DEFAULT_TIMEOUT_MS = 30_000;
export const RETRY_BACKOFF_MS = 300;
/** Counted in UTF-16 code units. */
export const MAX_MESSAGE_LEN = 500;

export interface ConnectRequest {
  readonly headers: Readonly<Record<string, string>>;
  /** In pieces where joining them would copy something large, which holds up the host. */
  readonly body: Uint8Array | string | readonly Uint8Array[];
}

/** A response of any status whose head has arrived; the readers settle when the body has. */
export interface ConnectResponse {
  readonly status: number;
  readonly statusText: string;
  bytes(): Promise<Uint8Array>;
  text(): Promise<string>;
}

/** What a caller of the transport knows about the service and the session at the start of a call. */
export interface ConnectTarget {
  /** The service's address as the user entered it. */
  readonly apiUrl: string;
  /** The bearer token; empty when signed out, and then the call carries none. */
  readonly token: string;
  /**
   * Asked when the service did not take the token: gives the one that took its place in the same session, as soon as it
   * is there, or nothing when the session has ended. Rejects while that can't be found out, and the call with it.
   */
  renewed?(token: string): Promise<string | undefined>;
}

/**
 * Connections are kept open between calls. The service may close an idle one in the very moment in which it is used
 * again, and whether the call was served is then unknown. Calls that only read are simply made again; others take a
 * connection that was in use a moment ago, or a new one.
 */
const agents = {
  reads: agentsKeptFor(45_000),
  writes: agentsKeptFor(4000),
};

function agentsKeptFor(idleMs: number) {
  const options = { keepAlive: true, maxFreeSockets: 16, timeout: idleMs };
  return { plain: new http.Agent(options), secure: new https.Agent(options) };
}

/**
 * Posts a request, and once more after 300 ms when the first attempt failed in a passing way and acting twice is
 * excluded. Gives the response whatever its status, and follows no redirection: a session's secrets go to the address
 * that they belong to and nowhere else.
 */
export async function connectFetch(
  url: string,
  request: ConnectRequest,
  timeoutMs = DEFAULT_TIMEOUT_MS,
): Promise<ConnectResponse> {
  const beganAt = performance.now();
  try {
    return await attempt(url, request, timeoutMs).catch((failure) => {
      if (trustSystemAuthorities(failure, beganAt)) return attempt(url, request, timeoutMs);
      throw failure;
    });
  } catch (failure) {
    if (!isTransientNetworkError(failure) && !(onlyReads(url) && mayHaveBeenServed(failure))) {
      logEvent('warn', 'net', `${rpcPath(url)}: ${failureName(failure)} — give up`);
      throw failure;
    }
    logEvent('warn', 'net', `${rpcPath(url)}: ${failureName(failure)} — retry`);
  }
  await new Promise((resolve) => setTimeout(resolve, RETRY_BACKOFF_MS));
  try {
    return await attempt(url, request, timeoutMs);
  } catch (failure) {
    logEvent('warn', 'net', `${rpcPath(url)}: ${failureName(failure)} — give up`);
    throw failure;
  }
}

function attempt(url: string, request: ConnectRequest, timeoutMs: number): Promise<ConnectResponse> {
  return new Promise((resolve, reject) => {
    const secure = /^https:/i.test(url);
    const { plain, secure: encrypted } = onlyReads(url) ? agents.reads : agents.writes;
    const body = typeof request.body === 'string' ? Buffer.from(request.body) : request.body;
    const pieces = body instanceof Uint8Array ? [body] : body;
    const call = (secure ? https : http).request(url, {
      method: 'POST',
      agent: secure ? encrypted : plain,
      headers: { ...request.headers, 'Content-Length': lengthOf(pieces) },
    });
    const timer = setTimeout(() => call.destroy(new ConnectTimeoutError(timeoutMs)), timeoutMs);
    call.once('response', (message) => {
      clearTimeout(timer);
      resolve(responseOf(message));
    });
    call.on('error', (failure: NodeJS.ErrnoException) => {
      clearTimeout(timer);
      reject(failure);
    });
    for (const piece of pieces.slice(0, -1)) call.write(piece);
    call.end(pieces.at(-1));
  });
}

function lengthOf(pieces: readonly Uint8Array[]): number {
  return pieces.reduce((sum, { byteLength }) => sum + byteLength, 0);
}

function responseOf(message: IncomingMessage): ConnectResponse {
  // The body is read at once: a connection may break before the caller asks for it.
  const body = new Promise<Buffer>((resolve, reject) => {
    const chunks: Buffer[] = [];
    message.on('data', (chunk: Buffer) => chunks.push(chunk));
    message.once('end', () => resolve(chunks.length === 1 ? chunks[0]! : Buffer.concat(chunks)));
    message.once('error', () => reject(new Error('The connection broke in the middle of the reply.')));
  });
  body.catch(() => {});
  return {
    status: message.statusCode ?? 0,
    statusText: message.statusMessage ?? '',
    bytes: () => body,
    text: async () => (await body).toString('utf8'),
  };
}

class ConnectTimeoutError extends Error {
  override readonly name = 'TimeoutError';
  constructor(timeoutMs: number) {
    super(`The service did not answer within ${timeoutMs / 1000} seconds.`);
  }
}

/** Failures to connect, in which the service cannot have seen the request. */
const NEVER_ARRIVED = new Set([
  'ECONNREFUSED',
  'EAI_AGAIN',
  'ENOTFOUND',
  'EHOSTUNREACH',
  'ENETUNREACH',
  'ENETDOWN',
]);
const MAYBE_SERVED = new Set(['ECONNRESET', 'ECONNABORTED', 'EPIPE', 'ETIMEDOUT']);

function isOfOpenConnection(failure: unknown): boolean {
  const call = failure instanceof Error ? (failure as NodeJS.ErrnoException).syscall : undefined;
  return call === 'read' || call === 'write';
}

/** Whether a failed first attempt cannot have reached the service, so that a second one never acts twice. */
export function isTransientNetworkError(failure: unknown): boolean {
  // A host name with several addresses fails with all their failures at once.
  if (failure instanceof AggregateError && failure.errors.length > 0) {
    return failure.errors.every(isTransientNetworkError);
  }
  // An open connection can fail with the same codes after the request went out.
  return NEVER_ARRIVED.has(codeOf(failure)) && !isOfOpenConnection(failure);
}

function mayHaveBeenServed(failure: unknown): boolean {
  if (failure instanceof AggregateError && failure.errors.length > 0) return true;
  return (
    failure instanceof ConnectTimeoutError || MAYBE_SERVED.has(codeOf(failure)) || isOfOpenConnection(failure)
  );
}

/** Methods that only read may be called twice; a message, a pod or a purchase must not be made twice. */
function onlyReads(url: string): boolean {
  return /\/(?:Get|List)[A-Z]\w*$/.test(url);
}

function codeOf(failure: unknown): string {
  return failure instanceof Error ? ((failure as NodeJS.ErrnoException).code ?? '') : '';
}

function failureName(failure: unknown): string {
  return failure instanceof Error ? failure.name : 'Error';
}

/** The path of an address for log messages, or "?" when it does not parse. */
export function rpcPath(url: string): string {
  return URL.parse(url)?.pathname ?? '?';
}

/** The address of a method: one slash between its parts, also when the service's address ends in one. */
export function connectUrl(apiUrl: string, service: string, method: string): string {
  return `${apiUrl.replace(/\/+$/, '')}/${service}/${method}`;
}

/**
 * Posts a request in the name of the session. Where its token has ended, the request goes once more with the next one:
 * the service has refused it unread, so nothing happens twice.
 */
export async function sessionFetch(
  target: ConnectTarget,
  service: string,
  method: string,
  contentType: string,
  body: ConnectRequest['body'],
  idempotencyKey?: string,
): Promise<ConnectResponse> {
  const url = connectUrl(target.apiUrl, service, method);
  const send = (token: string) =>
    connectFetch(url, { headers: connectHeaders(contentType, token, idempotencyKey), body });
  const response = await send(target.token);
  if (response.status !== 401 || !target.token) return response;
  const token = await target.renewed?.(target.token);
  return token ? send(token) : response;
}

type EncodedRequest = Uint8Array | readonly Uint8Array[];

/**
 * The same only when the same draft is sent unchanged: so the service knows what it has done already, when its answer was
 * lost and the user sends the draft again.
 */
function idempotencyKeyOf(draftId: string, body: EncodedRequest): string {
  const hash = createHash('sha256').update(`${draftId}\n`);
  for (const piece of body instanceof Uint8Array ? [body] : body) hash.update(piece);
  return hash.digest('base64url');
}

/** Calls without an answer yet that change something: a service may abandon the work when its client disconnects. */
const changing = new Set<Promise<unknown>>();

/** Settles when every such call has been answered, with success or failure. */
export async function changesAnswered(): Promise<void> {
  await Promise.allSettled(changing);
}

/**
 * One binary Connect call. Gives the reply's bytes; fails with an error whose message is a `ServiceError`'s JSON text,
 * of kind "http" for an error status and "network" when the service was not reached. With a `draftId` the service does
 * what is asked only once, however often the same draft is sent.
 */
export function callConnect(
  target: ConnectTarget,
  service: string,
  method: string,
  body: EncodedRequest,
  draftId?: string,
): Promise<Uint8Array> {
  const key = draftId === undefined ? undefined : idempotencyKeyOf(draftId, body);
  const call = replyBytes(target, service, method, body, key);
  if (!onlyReads(`/${method}`)) {
    changing.add(call);
    const forget = () => changing.delete(call);
    call.then(forget, forget);
  }
  return call;
}

async function replyBytes(
  target: ConnectTarget,
  service: string,
  method: string,
  body: EncodedRequest,
  idempotencyKey: string | undefined,
): Promise<Uint8Array> {
  const name = `${service}/${method}`;
  logEvent('debug', 'ipc-rpc', `${name} (${lengthOf(body instanceof Uint8Array ? [body] : body)}B)`);
  let response: ConnectResponse;
  try {
    response = await sessionFetch(target, service, method, 'application/proto', body, idempotencyKey);
  } catch (failure) {
    logEvent('warn', 'ipc-rpc', `${name} → network error`);
    throw connectNetworkError(failure);
  }
  if (response.status < 200 || response.status > 299) {
    logEvent('warn', 'ipc-rpc', `${name} → ${response.status}`);
    throw await connectErrorFromResponse(response);
  }
  try {
    return await response.bytes();
  } catch (failure) {
    logEvent('warn', 'ipc-rpc', `${name} → broken reply`);
    throw connectNetworkError(failure);
  }
}

function connectHeaders(
  contentType: string,
  token: string,
  idempotencyKey: string | undefined,
): Record<string, string> {
  const headers: Record<string, string> = { 'Content-Type': contentType, 'Connect-Protocol-Version': '1' };
  if (token) headers.Authorization = `Bearer ${token}`;
  if (idempotencyKey) headers['Idempotency-Key'] = idempotencyKey;
  return headers;
}

/** The "http" form of a `ServiceErrorPayload`, as an error's message. */
export async function connectErrorFromResponse(response: ConnectResponse): Promise<Error> {
  const body = await response.text().catch(() => '');
  let code: string | undefined;
  let message = '';
  try {
    const parsed: unknown = JSON.parse(body);
    if (parsed && typeof parsed === 'object') {
      const fields = parsed as { code?: unknown; message?: unknown };
      if (typeof fields.code === 'string') code = fields.code;
      if (typeof fields.message === 'string') message = fields.message;
    }
  } catch {
    // Not JSON: the text itself is the message.
  }
  message ||= body || response.statusText;
  return new Error(
    JSON.stringify({
      kind: 'http',
      status: response.status,
      code,
      message: message.slice(0, MAX_MESSAGE_LEN),
    }),
  );
}

/** The "network" form of a `ServiceErrorPayload`, as an error's message. */
export function connectNetworkError(failure: unknown): Error {
  const message = failure instanceof Error ? failure.message || failure.name : String(failure);
  return new Error(JSON.stringify({ kind: 'network', message: message.slice(0, MAX_MESSAGE_LEN) }));
}
