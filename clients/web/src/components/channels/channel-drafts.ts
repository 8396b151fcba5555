// What was written in a channel and not sent yet. It outlives the view and the window.
import { create } from 'zustand';

export const CHANNEL_DRAFTS_STORAGE_KEY = 'corvantile.channel-drafts';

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

export function getChannelDraft(channelId: number): string {
  return useChannelDraftStore.getState().drafts[channelId] ?? '';
}

/** A blank text is no draft. */
export function setChannelDraft(channelId: number, text: string): void {
  const { [channelId]: before, ...others } = useChannelDraftStore.getState().drafts;
  const draft = text.trim() ? text : undefined;
  if (before === draft) return;
  const drafts = draft === undefined ? others : { ...others, [channelId]: draft };
  useChannelDraftStore.setState({ drafts });
  try {
    window.localStorage.setItem(CHANNEL_DRAFTS_STORAGE_KEY, JSON.stringify(drafts));
  } catch (error) {
    console.warn('The draft is kept only while this window is open:', error);
  }
}

export function clearChannelDraft(channelId: number): void {
  setChannelDraft(channelId, '');
}

export function useChannelHasDraft(channelId: number): boolean {
  return useChannelDraftStore((state) => Boolean(state.drafts[channelId]?.trim()));
}
