// What an agent may do unasked: each agent has settings of its own for it, and the demonstration agent plays them all.

const MODES: ReadonlyMap<string, string> = new Map([
  ['bypass', 'bypassPermissions'],
  ['full-auto', 'bypassPermissions'],
  ['auto', 'acceptEdits'],
  ['auto-edit', 'acceptEdits'],
]);

/** Undefined when the settings say nothing of it. Values from an agentfile are texts. */
export function permissionModeIn(settings: Readonly<Record<string, unknown>>): string | undefined {
  const skips = settings.dangerously_skip_permissions ?? settings.skip_permissions;
  if (String(skips) === 'true') return 'bypassPermissions';
  const mode = settings.permission_mode ?? settings.approval_mode;
  if (typeof mode === 'string' && mode) return MODES.get(mode) ?? mode;
  return skips === undefined ? undefined : 'default';
}
