// What is being written in each channel: the text with its mentions and its file. It outlives the view and, once saved, the
// window. All windows share it, so each writes down only the channels that were changed in it.
import { isJsonObject, parseJson } from '@corvantile/state/messages/json-text.ts';
import { create } from 'zustand';
import type { MentionRef } from '@/lib/channels/channel-client.ts';
import { uploadImage } from '@/lib/files/upload-image.ts';
import { readCurrentUser } from '@/lib/session/auth-store.ts';

export const CHANNEL_DRAFTS_STORAGE_KEY = 'corvantile.channel-drafts';
const SAVE_DELAY_MS = 400;

export interface DraftFile {
  name: string;
  /** Where it lies, once it is uploaded. */
  address?: string;
  /** Why it could not be uploaded. */
  failure?: unknown;
}

export interface ChannelDraft {
  text: string;
  /** Whom the writer has picked, by the names after "@". Some may be gone from the text. */
  mentions?: Readonly<Record<string, MentionRef>>;
  file?: DraftFile;
}

/** Accounts on one machine don't see each other's drafts. */
interface OwnedDraft extends ChannelDraft {
  userId?: number;
}

/** By channel id. */
type Drafts = Readonly<Record<string, OwnedDraft | undefined>>;

const NO_DRAFT: ChannelDraft = { text: '' };

function readStoredDrafts(): Record<string, unknown> {
  try {
    const stored = parseJson(window.localStorage.getItem(CHANNEL_DRAFTS_STORAGE_KEY) ?? '{}');
    return isJsonObject(stored) ? stored : {};
  } catch (error) {
    console.warn('The stored drafts are unreadable:', error);
    return {};
  }
}

/** A draft of nothing but text is stored as that text. */
function draftFrom(stored: unknown): OwnedDraft | undefined {
  if (typeof stored === 'string') return { text: stored };
  return isJsonObject(stored) && typeof stored.text === 'string'
    ? (stored as unknown as OwnedDraft)
    : undefined;
}

const draftsFrom = (stored: Record<string, unknown>): Drafts =>
  Object.fromEntries(Object.entries(stored).map(([channelId, draft]) => [channelId, draftFrom(draft)]));

const useChannelDraftStore = create<Drafts>()(() => draftsFrom(readStoredDrafts()));
/** Ids of the channels whose drafts are not written down yet. */
const unsaved = new Set<string>();
let saving: ReturnType<typeof setTimeout> | undefined;

function draftIn(drafts: Drafts, channelId: number): ChannelDraft {
  const draft = drafts[channelId];
  const isOwn = draft?.userId === undefined || draft.userId === readCurrentUser()?.id;
  return draft && isOwn ? draft : NO_DRAFT;
}

export function getChannelDraft(channelId: number): ChannelDraft {
  return draftIn(useChannelDraftStore.getState(), channelId);
}

export function useChannelDraft(channelId: number): ChannelDraft {
  return useChannelDraftStore((drafts) => draftIn(drafts, channelId));
}

export function useChannelHasDraft(channelId: number): boolean {
  return useChannelDraftStore((drafts) => draftIn(drafts, channelId).text.trim() !== '');
}

export function changeChannelDraft(channelId: number, change: Partial<ChannelDraft>): void {
  const draft = { ...getChannelDraft(channelId), ...change, userId: readCurrentUser()?.id };
  useChannelDraftStore.setState({ [channelId]: draft });
  unsaved.add(String(channelId));
  saving ??= setTimeout(saveChannelDrafts, SAVE_DELAY_MS);
}

/** Puts back what could not be sent, before whatever has been written since. */
export function bringDraftBack(channelId: number, unsent: ChannelDraft): void {
  const { text, mentions, file } = getChannelDraft(channelId);
  changeChannelDraft(channelId, {
    text: text.trim() ? `${unsent.text}\n${text}` : unsent.text,
    mentions: { ...unsent.mentions, ...mentions },
    file: file ?? unsent.file,
  });
}

/** Uploads a file for the channel's next message, whichever channel is on view when that is done. */
export async function attachFile(channelId: number, file: File): Promise<void> {
  const uploading: DraftFile = { name: file.name };
  changeChannelDraft(channelId, { file: uploading });
  const settle = (outcome: Partial<DraftFile>) => {
    // Another file may have taken its place.
    if (getChannelDraft(channelId).file !== uploading) return;
    changeChannelDraft(channelId, { file: { ...uploading, ...outcome } });
  };
  try {
    settle({ address: await uploadImage(file) });
  } catch (failure) {
    settle({ failure });
  }
}

/** Writes down what has changed, now. A blank text without a file is no draft. */
export function saveChannelDrafts(): void {
  if (saving === undefined) return;
  clearTimeout(saving);
  saving = undefined;
  const stored = readStoredDrafts();
  for (const channelId of unsaved) {
    const draft: OwnedDraft = useChannelDraftStore.getState()[channelId] ?? NO_DRAFT;
    const { text, mentions, file, userId } = draft;
    const uploaded = file?.address ? file : undefined;
    if (text.trim() || uploaded) stored[channelId] = { text, mentions, file: uploaded, userId };
    else delete stored[channelId];
  }
  unsaved.clear();
  try {
    window.localStorage.setItem(CHANNEL_DRAFTS_STORAGE_KEY, JSON.stringify(stored));
  } catch (error) {
    console.warn('Drafts are kept only while this window is open:', error);
  }
}

/** Another window has written down its own. */
window.addEventListener('storage', ({ key }) => {
  if (key !== CHANNEL_DRAFTS_STORAGE_KEY) return;
  const stored = draftsFrom(readStoredDrafts());
  useChannelDraftStore.setState((drafts) =>
    Object.fromEntries(
      [...new Set([...Object.keys(drafts), ...Object.keys(stored)])]
        .filter((channelId) => !unsaved.has(channelId) && !isUploading(drafts[channelId]?.file))
        .map((channelId) => [channelId, stored[channelId]]),
    ),
  );
});

export function isUploading(file: DraftFile | undefined): boolean {
  return file !== undefined && !file.address && !file.failure;
}
