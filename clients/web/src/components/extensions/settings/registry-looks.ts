// Texts and colours for skill registries.
import type { SkillRegistry, SkillRegistryOverride } from '@/lib/extensions/skill-registry-client.ts';
import type { Tone } from '@/theme/tones.ts';

/** In the order in which they are offered. */
export const SUPPORTED_AGENTS = [
  { slug: 'claude-code', label: 'Claude Code' },
  { slug: 'gemini-cli', label: 'Gemini CLI' },
  { slug: 'codex-cli', label: 'Codex CLI' },
  { slug: 'aider', label: 'Aider' },
] as const;

const SYNC_TONES: Readonly<Record<string, Tone>> = {
  success: 'success',
  syncing: 'info',
  failed: 'destructive',
};

export function syncTone(status: string): Tone {
  return (Object.hasOwn(SYNC_TONES, status) && SYNC_TONES[status]) || 'neutral';
}

/** Undefined for a public registry. */
export function accessLabel(authType: string): string | undefined {
  return authType && authType !== 'none' ? authType.replace('_', ' ').toUpperCase() : undefined;
}

export function splitRegistries(registries: readonly SkillRegistry[]) {
  return {
    platform: registries.filter(({ organization_id }) => organization_id === null),
    own: registries.filter(({ organization_id }) => organization_id !== null),
  };
}

/** The platform registries that are switched off for the organisation. */
export function disabledRegistries(overrides: readonly SkillRegistryOverride[]): ReadonlySet<number> {
  return new Set(overrides.filter(({ is_disabled }) => is_disabled).map(({ registry_id }) => registry_id));
}
