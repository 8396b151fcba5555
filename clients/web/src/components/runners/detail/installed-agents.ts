// The agents of a runner: those with a known version, and those that it only lists as available.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';

export interface InstalledAgent {
  slug: string;
  version: string | undefined;
}

export function installedAgents(runner: CachedRunner): InstalledAgent[] {
  const versions = new Map<string, string | undefined>();
  for (const slug of runner.available_agents ?? []) versions.set(slug, undefined);
  for (const { slug, version } of runner.agent_versions ?? []) versions.set(slug, version || undefined);
  return [...versions]
    .map(([slug, version]) => ({ slug, version }))
    .sort((a, b) => (a.slug < b.slug ? -1 : 1));
}
