// The filters of the mesh's side panel, and the pods that match them.
import type { CachedMeshNode } from '@corvantile/state/mesh/mesh-records.ts';
import { searchFor } from '@/lib/i18n/text-search.ts';
import { TONES, type Tone } from '@/theme/tones.ts';

export interface MeshFilterOption {
  id: string;
  label: string;
  count: number;
  /** A class name. */
  dotColor?: string;
  /** For a tooltip. */
  title?: string;
}

/**
 * The three filters narrow the list together, while several choices within one set widen it. An
 * empty set does not restrict anything.
 */
export interface MeshFilters {
  search: string;
  runners: ReadonlySet<string>;
  statuses: ReadonlySet<string>;
}

export const NO_FILTERS: MeshFilters = { search: '', runners: new Set(), statuses: new Set() };

type Translate = (key: string) => string;

/**
 * The labels are translation keys, not texts; `statusOptions` translates them.
 */
const STATUS_META: Readonly<Record<string, { label: string; tone: Tone }>> = {
  running: { label: 'ide.sidebar.mesh.statusRunning', tone: 'success' },
  initializing: { label: 'ide.sidebar.mesh.statusInit', tone: 'warning' },
  terminated: { label: 'ide.sidebar.mesh.statusTerminated', tone: 'neutral' },
  failed: { label: 'ide.sidebar.mesh.statusFailed', tone: 'destructive' },
};
const UNKNOWN = { label: 'common.unknown', tone: 'neutral' } as const;

const SHORT_ID_LENGTH = 8;

/**
 * Options and matching must build the key in the same way, or a chosen runner would find no pods.
 */
const runnerKey = (node: CachedMeshNode) => String(node.runner_id);

/** In the order in which the topology first mentions them. */
export function runnerOptions(nodes: readonly CachedMeshNode[], t: Translate): MeshFilterOption[] {
  // Only the label is shortened; the option keeps the whole id, because the filter compares that.
  return [...Map.groupBy(nodes, runnerKey)].map(([id, pods]) => ({
    id,
    label: `${t('ide.sidebar.mesh.runnerPrefix')} ${id.slice(0, SHORT_ID_LENGTH)}`,
    count: pods.length,
    dotColor: TONES.success.dotColor,
    title: pods[0]?.runner_node_id,
  }));
}

export function statusOptions(nodes: readonly CachedMeshNode[], t: Translate): MeshFilterOption[] {
  return [...Map.groupBy(nodes, ({ status }) => status)].map(([id, pods]) => {
    // The own-property check keeps a status such as "constructor" from finding something
    // inherited. Statuses without an entry share the "unknown" label and the neutral dot, but each
    // remains an option of its own under its raw id.
    const { label, tone } = (Object.hasOwn(STATUS_META, id) && STATUS_META[id]) || UNKNOWN;
    return { id, label: t(label), count: pods.length, dotColor: TONES[tone].dotColor };
  });
}

export function isFiltering({ search, runners, statuses }: MeshFilters): boolean {
  return search !== '' || runners.size > 0 || statuses.size > 0;
}

export function matchesFilters(node: CachedMeshNode, { search, runners, statuses }: MeshFilters): boolean {
  // Also by the names that the canvas shows: users rarely know a pod's key.
  const texts = [node.pod_key, node.model, node.alias, node.title, node.ticket_slug, node.runner_node_id];
  // All three conditions must hold: with runner 12 and status "running" chosen, a failed pod of
  // runner 12 is left out.
  return (
    searchFor(search)(...texts) &&
    (runners.size === 0 || runners.has(runnerKey(node))) &&
    (statuses.size === 0 || statuses.has(node.status))
  );
}

/**
 * Builds a new set and leaves the given one untouched, so React sees a changed value and
 * `NO_FILTERS` can be shared as a starting point.
 */
export function toggled(chosen: ReadonlySet<string>, id: string): ReadonlySet<string> {
  return new Set(chosen.has(id) ? [...chosen].filter((other) => other !== id) : [...chosen, id]);
}
