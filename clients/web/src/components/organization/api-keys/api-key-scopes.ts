// The scopes and lifetimes that a key can have.

export const ALL_SCOPES = [
  'pods:read',
  'pods:write',
  'tickets:read',
  'tickets:write',
  'channels:read',
  'channels:write',
  'runners:read',
  'repos:read',
  'loops:read',
  'loops:write',
] as const;

export type ApiKeyScope = (typeof ALL_SCOPES)[number];

const TEXTS = 'settings.apiKeys.createDialog';

/** The texts of a scope in the catalog: "pods:read" has "scopePodsRead" and "scopePodsReadDesc". */
function textKey(scope: ApiKeyScope): string {
  const words = scope.split(':').map((word) => word.charAt(0).toUpperCase() + word.slice(1));
  return `${TEXTS}.scope${words.join('')}`;
}

const textsOf = (ending: string) =>
  Object.fromEntries(ALL_SCOPES.map((scope) => [scope, textKey(scope) + ending])) as Record<
    ApiKeyScope,
    string
  >;

export const SCOPE_LABEL_KEYS = textsOf('');
export const SCOPE_DESCRIPTION_KEYS = textsOf('Desc');

const DAY = 24 * 3600;

/** In seconds; 0 is a key that never expires. */
export const EXPIRATION_OPTIONS = [
  { seconds: 0, labelKey: `${TEXTS}.expirationNever` },
  { seconds: 30 * DAY, labelKey: `${TEXTS}.expiration30d` },
  { seconds: 90 * DAY, labelKey: `${TEXTS}.expiration90d` },
  { seconds: 365 * DAY, labelKey: `${TEXTS}.expiration1y` },
] as const;

/** Scopes keep the order in which they were chosen. */
export function toggleScope(scopes: readonly string[], scope: string): string[] {
  return scopes.includes(scope) ? scopes.filter((other) => other !== scope) : [...scopes, scope];
}
