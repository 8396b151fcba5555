// What is being written in each channel. It outlives the view and, once saved, the window.
import { create } from 'zustand';

export const CHANNEL_DRAFTS_STORAGE_KEY = 'corvantile.channel-drafts';
const SAVE_DELAY_MS = 400;

/** By channel id. */
type Drafts = Readonly<Record<string, string>>;

function readDrafts(): Drafts {
  try {
    const stored: unknown = JSON.parse(window.localStorage.getItem(CHANNEL_DRAFTS_STORAGE_KEY) ?? '{}');
    return typeof stored === 'object' && stored !== null ? (stored as Drafts) : {};
  } catch (error) {
    console.warn('The stored drafts are unreadable:', error);
    return {};
  }
}

const useChannelDraftStore = create<{ drafts: Drafts }>()(() => ({ drafts: readDrafts() }));
let saving: ReturnType<typeof setTimeout> | undefined;

export function getChannelDraft(channelId: number): string {
  return useChannelDraftStore.getState().drafts[channelId] ?? '';
}

export function setChannelDraft(channelId: number, text: string): void {
  useChannelDraftStore.setState(({ drafts }) => ({ drafts: { ...drafts, [channelId]: text } }));
  saving ??= setTimeout(saveChannelDrafts, SAVE_DELAY_MS);
}

/** Writes down what has changed, now. A blank text is no draft. */
export function saveChannelDrafts(): void {
  if (saving === undefined) return;
  clearTimeout(saving);
  saving = undefined;
  const drafts = Object.entries(useChannelDraftStore.getState().drafts).filter(([, text]) => text.trim());
  try {
    window.localStorage.setItem(CHANNEL_DRAFTS_STORAGE_KEY, JSON.stringify(Object.fromEntries(drafts)));
  } catch (error) {
    console.warn('Drafts are kept only while this window is open:', error);
  }
}

export function useChannelDraft(channelId: number): string {
  return useChannelDraftStore((state) => state.drafts[channelId] ?? '');
}

export function useChannelHasDraft(channelId: number): boolean {
  return useChannelDraft(channelId).trim() !== '';
}
