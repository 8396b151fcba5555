// Environment bundles: what users let their agents' pods start with. Values stay in this file and in the pods.
import type { Store, StoredRecord } from '../frame/store.ts';

export interface EnvBundleRecord extends StoredRecord {
  userId: bigint;
  agentSlug: string;
  name: string;
  description: string;
  kind: 'credential' | 'runtime';
  kindPrimary: boolean;
  isActive: boolean;
  data: Record<string, string>;
  createdAt: string;
  updatedAt: string;
}

export const envBundles = (store: Store) => store.collection<EnvBundleRecord>('env_bundles');
