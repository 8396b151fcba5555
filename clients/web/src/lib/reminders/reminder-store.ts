// Reminders in the activity bar. Any part of the window can add one. A dismissed one returns when its signature changes.
import { create } from 'zustand';

export type ReminderTone = 'info' | 'warning' | 'success';

export interface Reminder {
  id: string;
  tone: ReminderTone;
  /** Already translated. */
  message: string;
  onAction?: () => void;
}

export interface ReminderState {
  reminders: Readonly<Record<string, Reminder>>;
  /** The signature of each reminder, from the last `setReminder`. */
  signatures: Readonly<Record<string, string>>;
  /** The signatures that reminders had when the user dismissed them. */
  dismissed: Readonly<Record<string, string>>;
  setReminder: (reminder: Reminder, signature: string) => void;
  /** Removes the reminder, and forgets that it was dismissed. */
  clearReminder: (id: string) => void;
  dismiss: (id: string) => void;
}

function without<T>(map: Readonly<Record<string, T>>, id: string): Record<string, T> {
  const { [id]: _removed, ...rest } = map;
  return rest;
}

export const useReminderStore = create<ReminderState>()((set) => ({
  reminders: {},
  signatures: {},
  dismissed: {},
  setReminder: (reminder, signature) =>
    set((state) => ({
      reminders: { ...state.reminders, [reminder.id]: reminder },
      signatures: { ...state.signatures, [reminder.id]: signature },
      dismissed:
        state.dismissed[reminder.id] === signature ? state.dismissed : without(state.dismissed, reminder.id),
    })),
  clearReminder: (id) =>
    set((state) => {
      if (!(id in state.reminders) && !(id in state.dismissed)) return state;
      return {
        reminders: without(state.reminders, id),
        signatures: without(state.signatures, id),
        dismissed: without(state.dismissed, id),
      };
    }),
  dismiss: (id) => set((state) => ({ dismissed: { ...state.dismissed, [id]: state.signatures[id] ?? '' } })),
}));

export function visibleReminders({ reminders, dismissed }: ReminderState): Reminder[] {
  return Object.values(reminders).filter(({ id }) => !(id in dismissed));
}
