// Environment bundles: variables with which a user's pods start. The values stay here and in the pods.
import { checkedName, notFound, problem } from '../frame/problem.ts';
import type { Store, StoredRecord } from '../frame/store.ts';

export interface EnvBundleRecord extends StoredRecord {
  userId: bigint;
  agentSlug: string;
  name: string;
  description: string;
  kind: 'credential' | 'runtime';
  /** The primary one of its agent and kind; there is at most one. */
  kindPrimary: boolean;
  isActive: boolean;
  data: Record<string, string>;
  createdAt: string;
  updatedAt: string;
}

export const envBundles = (store: Store) => store.collection<EnvBundleRecord>('env_bundles');

export function envBundlesOf(store: Store, userId: bigint): EnvBundleRecord[] {
  return envBundles(store).filter((bundle) => bundle.userId === userId);
}

export function ownEnvBundle(store: Store, userId: bigint, id: bigint): EnvBundleRecord {
  const bundle = envBundles(store).get(id);
  if (bundle?.userId !== userId) throw notFound('Environment bundle');
  return bundle;
}

/** Pods ask for their bundles by name, so an agent has each name once, whatever the kind. */
export function freeBundleName(
  store: Store,
  { id, userId, agentSlug }: { id?: bigint; userId: bigint; agentSlug: string },
  wished: string,
): string {
  const name = checkedName(wished, 'A bundle');
  const isTaken = envBundlesOf(store, userId).some(
    (bundle) => bundle.agentSlug === agentSlug && bundle.name === name && bundle.id !== id,
  );
  if (isTaken) throw problem('ALREADY_EXISTS', `This agent has something named "${name}" already`);
  return name;
}

/** Takes the mark from the bundle that had it. */
export function makePrimary(store: Store, bundle: EnvBundleRecord): EnvBundleRecord {
  for (const other of envBundlesOf(store, bundle.userId)) {
    if (other.kindPrimary && other.kind === bundle.kind && other.agentSlug === bundle.agentSlug) {
      envBundles(store).change(other.id, { kindPrimary: false });
    }
  }
  return envBundles(store).change(bundle.id, { kindPrimary: true });
}

/**
 * The variables after a change. An editor of credentials never sees the secrets, so it sends only what changes and an
 * empty text to delete; an editor of runtime variables sends all that there shall be.
 */
export function changedData(
  { kind, data }: Pick<EnvBundleRecord, 'kind' | 'data'>,
  sent: Record<string, string>,
): Record<string, string> {
  if (kind === 'runtime') return { ...sent };
  return Object.fromEntries(Object.entries({ ...data, ...sent }).filter(([, value]) => value !== ''));
}

/** Of credentials only addresses are shown again. */
export function shownValues({ kind, data }: EnvBundleRecord): Record<string, string> {
  if (kind === 'runtime') return { ...data };
  return Object.fromEntries(Object.entries(data).filter(([name]) => name.endsWith('_URL')));
}
