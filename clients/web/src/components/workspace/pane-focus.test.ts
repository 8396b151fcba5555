// @vitest-environment jsdom

import { fireEvent } from '@testing-library/dom';
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { endWriting, followWriting } from '@/lib/focus/writing.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { openPaneKeepingFocus } from './pane-focus.ts';

const store = () => useWorkspaceStore.getState();
beforeAll(followWriting);
// The store outlives a test, so its panes are cleared. Of the two fields, the textarea lies within
// a pane and the input outside, which is the difference openPaneKeepingFocus decides by.
beforeEach(() => {
  store().clearAllPanes();
  document.body.innerHTML = '<div data-pane><textarea></textarea></div><input>';
});

it.each([
  ['types into another pane keeps the keys', 'textarea', 'ls', 'open', true],
  ['has only closed the dialog gets them in the new pane', 'textarea', '', 'late', true],
  ['writes elsewhere keeps them there, and finds the new pane in front', 'input', 'ls', 'late', false],
])('who %s when a pod comes late', (_what, focused, typed, active, takesFocus) => {
  store().addPane('open');
  const field = document.querySelector<HTMLElement>(focused)!;
  field.focus();
  // As a closing dialog does.
  endWriting();
  // The empty string of the second case presses nothing, so the user doesn't count as writing and
  // the new pane takes the focus.
  for (const key of typed) fireEvent.keyDown(field, { key });
  openPaneKeepingFocus('late');
  const paneId = store().getPaneByPodKey(active)!.id;
  // In the third case `late` becomes the active pane while focusRequest is null, so nothing pulls
  // the focus out of the input.
  expect(store()).toMatchObject({ activePane: paneId, focusRequest: takesFocus ? { paneId } : null });
  expect(store().panes.map(({ podKey }) => podKey)).toEqual(['open', 'late']);
});
