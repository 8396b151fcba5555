// What a window knows of an organisation: cached records, and how a store shows them. All of it is forgotten when
// another organisation becomes current, or it would stand under the wrong name until a reply replaces it.

import type { StoreApi } from 'zustand';
import { registerOrgScopedReset } from './org-scoped-resets.ts';

/** A pop-out lists nothing of the organisation: it goes on with the one thing that it shows. */
const isPopOut = () => window.location.hash.startsWith('#/popout/');

/** For records that no store of their own shows. */
export function forgetRecordsWithOrganization(clearRecords: () => void): void {
  registerOrgScopedReset(() => {
    if (!isPopOut()) clearRecords();
  });
}

/** `kept` names what the person chose about the screen, whatever the organisation. */
export function forgetWithOrganization<State extends { _tick: number }, Kept extends keyof State = never>(
  store: Pick<StoreApi<State>, 'setState' | 'getInitialState'>,
  clearRecords: () => void,
  kept: readonly Kept[] = [],
): void {
  forgetRecordsWithOrganization(() => {
    clearRecords();
    store.setState((state) => ({
      ...store.getInitialState(),
      ...Object.fromEntries(kept.map((name) => [name, state[name]])),
      _tick: state._tick + 1,
    }));
  });
}
