// @vitest-environment jsdom

import { beforeEach, expect, it } from 'vitest';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { openPaneKeepingFocus } from './pane-focus.ts';

const store = () => useWorkspaceStore.getState();
beforeEach(() => {
  store().clearAllPanes();
  document.body.innerHTML = '<div data-pane><textarea></textarea></div><input>';
});

it.each([
  ['types into another pane keeps the keys', 'textarea', 'open'],
  ['is elsewhere gets them in the new pane', 'input', 'late'],
])('who %s when a pod comes late', (_what, focused, active) => {
  store().addPane('open');
  document.querySelector<HTMLElement>(focused)!.focus();
  openPaneKeepingFocus('late');
  const paneId = store().getPaneByPodKey(active)!.id;
  expect(store()).toMatchObject({ activePane: paneId, focusRequest: { paneId } });
  expect(store().panes.map(({ podKey }) => podKey)).toEqual(['open', 'late']);
});
