// What a service answers when it refuses: a Connect error that also carries the code under which the client
// looks up its sentence. Where Connect has no word for the case, the code takes its place in the reply's body.
import { Code, ConnectError } from '@connectrpc/connect';

const CONNECT_CODES = {
  ACCESS_DENIED: Code.PermissionDenied,
  ADMIN_REQUIRED: Code.PermissionDenied,
  OWNER_REQUIRED: Code.PermissionDenied,
  INSUFFICIENT_PERMISSIONS: Code.PermissionDenied,
  NOT_ORG_MEMBER: Code.PermissionDenied,
  SYSTEM_ADMIN_REQUIRED: Code.PermissionDenied,
  ACCOUNT_DISABLED: Code.PermissionDenied,
  INSUFFICIENT_SCOPE: Code.PermissionDenied,
  API_KEY_DISABLED: Code.PermissionDenied,
  API_KEY_ORG_MISMATCH: Code.PermissionDenied,
  MOCK_PAYMENT_DISABLED: Code.FailedPrecondition,
  CONCURRENT_POD_QUOTA_EXCEEDED: Code.ResourceExhausted,
  SUBSCRIPTION_FROZEN: Code.FailedPrecondition,
  NO_AVAILABLE_SEATS: Code.ResourceExhausted,
  RUNNER_QUOTA_EXCEEDED: Code.ResourceExhausted,
  REPOSITORY_QUOTA_EXCEEDED: Code.ResourceExhausted,
  SEAT_LIMIT_EXCEEDED: Code.ResourceExhausted,
  VALIDATION_FAILED: Code.InvalidArgument,
  INVALID_INPUT: Code.InvalidArgument,
  RESOURCE_NOT_FOUND: Code.NotFound,
  ALREADY_EXISTS: Code.AlreadyExists,
  INTERNAL_ERROR: Code.Internal,
  AUTH_REQUIRED: Code.Unauthenticated,
  RESOURCE_EXHAUSTED: Code.ResourceExhausted,
  FAILED_PRECONDITION: Code.FailedPrecondition,
  UNAVAILABLE: Code.Unavailable,
  DEADLINE_EXCEEDED: Code.DeadlineExceeded,
} as const;

export type ProblemCode = keyof typeof CONNECT_CODES;

/** These reach the client under Connect's own name, which it translates; the others under the name above. */
const KNOWN_TO_CONNECT: ReadonlySet<ProblemCode> = new Set([
  'ACCESS_DENIED',
  'INVALID_INPUT',
  'RESOURCE_NOT_FOUND',
  'INTERNAL_ERROR',
  'AUTH_REQUIRED',
]);

/** The reply's header that hands the code to the HTTP server, which puts it into the body. */
export const PROBLEM_HEADER = 'x-corvantile-problem';

/** To be thrown: `throw problem('ALREADY_EXISTS', 'The slug "sales" is taken')`. */
export function problem(code: ProblemCode, message: string): ConnectError {
  const headers = KNOWN_TO_CONNECT.has(code) ? undefined : { [PROBLEM_HEADER]: code };
  return new ConnectError(message, CONNECT_CODES[code], headers);
}

export function notFound(what: string): ConnectError {
  return problem('RESOURCE_NOT_FOUND', `${what} not found`);
}

export function invalid(message: string): ConnectError {
  return problem('INVALID_INPUT', message);
}

/** A name from a request, without blanks around it; refuses one that is only blanks. */
export function checkedName(name: string, of = 'This'): string {
  if (!name.trim()) throw invalid(`${of} needs a name`);
  return name.trim();
}
