// Bindings between pods as they are kept.
import type { PodBinding } from '@corvantile/schema/binding';
import type { Store } from '../frame/store.ts';

export interface BindingRecord extends PodBinding {
  orgId: bigint;
}

export const bindings = (store: Store) => store.collection<BindingRecord>('bindings');
