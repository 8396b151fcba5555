// An organisation's records in this window: the caches, and the state of the stores that show them. They are cleared when
// another organisation becomes current; otherwise they would be shown as its own until a reply replaces them.

import type { StoreApi } from 'zustand';
import { registerOrgScopedReset } from './org-scoped-resets.ts';

/** A pop-out has no lists of the organisation: it goes on showing its pod or channel. */
const isPopOut = () => window.location.hash.startsWith('#/popout/');

/** For records that no store of their own shows. */
export function forgetRecordsWithOrganization(clearRecords: () => void): void {
  registerOrgScopedReset(() => {
    if (!isPopOut()) clearRecords();
  });
}

/** `kept` names the user's settings of the screen, which apply to every organisation. */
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
