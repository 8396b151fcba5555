// The one vocabulary for failures of remote calls, of the core and of host channels. A failure travels as the
// message text of an ordinary error: the JSON text of a `ServiceError`, or words that are classified here.

export type ServiceError =
  | { kind: 'http'; status: number; code?: string; message: string }
  | { kind: 'auth_expired' }
  | { kind: 'network'; message: string }
  | { kind: 'invalid_json'; message: string }
  | { kind: 'resource_not_found'; resource: string }
  | { kind: 'unknown'; message: string };

export const SERVICE_ERROR_KINDS = [
  'http',
  'auth_expired',
  'network',
  'invalid_json',
  'resource_not_found',
  'unknown',
] as const satisfies readonly ServiceError['kind'][];

export const SERVICE_ERROR_KIND_SET: ReadonlySet<string> = new Set(SERVICE_ERROR_KINDS);

/** The error with which a failure travels on: its message is the failure's JSON text. */
export function serviceErrorToError(failure: ServiceError): Error {
  return new Error(JSON.stringify(failure));
}

/** The text of any thrown value. */
export function extractMessage(value: unknown): string {
  if (value === null || value === undefined) return '';
  if (typeof value === 'string') return value;
  if (typeof value === 'object' && 'message' in value && typeof value.message === 'string') {
    return value.message;
  }
  try {
    return String(value);
  } catch {
    return '';
  }
}

/** The `ServiceError` whose JSON text this is, if it is one. */
export function tryParseJson(text: string): ServiceError | undefined {
  const trimmed = text.trim();
  if (!trimmed.startsWith('{')) return undefined;
  try {
    const parsed: unknown = JSON.parse(trimmed);
    if (typeof parsed !== 'object' || parsed === null || !('kind' in parsed)) return undefined;
    return typeof parsed.kind === 'string' && SERVICE_ERROR_KIND_SET.has(parsed.kind)
      ? (parsed as ServiceError)
      : undefined;
  } catch {
    return undefined;
  }
}

/** Classifies a failure that carries no JSON from its words. */
export function fallback(text: string): ServiceError {
  if (/http\s*404/i.test(text) || /resource_not_found/i.test(text)) {
    return { kind: 'resource_not_found', resource: 'resource' };
  }
  const http = /^http\s*(\d{3}):\s*(.*)$/is.exec(text);
  if (http) return { kind: 'http', status: Number(http[1]), message: http[2] ?? '' };
  if (/auth\s*expired/i.test(text)) return { kind: 'auth_expired' };
  return { kind: 'unknown', message: text };
}

export function parseServiceError(value: unknown): ServiceError {
  const text = extractMessage(value);
  return tryParseJson(text) ?? fallback(text);
}

/** A failure as a readable sentence, without its code. */
export function getErrorMessage(value: unknown): string {
  const failure = parseServiceError(value);
  switch (failure.kind) {
    case 'auth_expired':
      return 'auth expired';
    case 'resource_not_found':
      return `${failure.resource} not found`;
    default:
      return failure.message ?? ''; // What another program wrote may lack it.
  }
}

export function isResourceNotFound(value: unknown): boolean {
  return parseServiceError(value).kind === 'resource_not_found';
}

/**
 * Whether a failed deletion or termination means that the thing was gone already: the service answered 404, or
 * named the resource as missing. Words in the message don't count, they may quote anything.
 */
export function isAlreadyGone(value: unknown): boolean {
  const failure = parseServiceError(value);
  return failure.kind === 'resource_not_found' || (failure.kind === 'http' && failure.status === 404);
}

const AWAY = [502, 503, 504];

/** The service could not be reached, or can't serve right now: the same request may do better later. */
export function isServiceAway(value: unknown): boolean {
  const failure = parseServiceError(value);
  return failure.kind === 'network' || (failure.kind === 'http' && AWAY.includes(failure.status));
}

export function isPodNotConnectable(value: unknown): boolean {
  return extractMessage(value).toLowerCase().includes('pod is not active');
}

/** The service's error code, when the service gave one. */
export function getErrorCode(value: unknown): string | undefined {
  const failure = parseServiceError(value);
  return failure.kind === 'http' ? failure.code : undefined;
}
