/*
 * Drives the reminder store through its own actions and checks which reminders stay visible and
 * whether subscribers are called. The store is one object for the whole module, so state carries
 * over from one test to the next.
 */
import { expect, test, vi } from 'vitest';
import { useReminderStore, visibleReminders } from './reminder-store.ts';

const update = (version: string) => {
  useReminderStore
    .getState()
    .setReminder({ id: 'update-ready', tone: 'success', message: `Version ${version}` }, version);
};
const shown = () => visibleReminders(useReminderStore.getState()).map(({ message }) => message);

test('a dismissed reminder returns with another signature, or after it was cleared', () => {
  const { dismiss, clearReminder } = useReminderStore.getState();
  update('2.1.0');
  dismiss('update-ready');
  update('2.1.0');
  expect(shown()).toEqual([]);
  update('2.2.0');
  expect(shown()).toEqual(['Version 2.2.0']);
  dismiss('update-ready');
  clearReminder('update-ready');
  update('2.2.0');
  expect(shown()).toEqual(['Version 2.2.0']);
});

test('clearing an unknown reminder updates no subscribers', () => {
  const listener = vi.fn();
  const end = useReminderStore.subscribe(listener);
  // For an unknown id the updater returns the same state object, and zustand calls no subscribers
  // then.
  useReminderStore.getState().clearReminder('nothing');
  end();
  expect(listener).not.toHaveBeenCalled();
});
