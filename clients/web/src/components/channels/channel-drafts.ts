// What is being written in each channel: the text with its mentions and its file.
import { useEffect } from 'react';
import type { MentionRef } from '@/lib/channels/channel-client.ts';
import { uploadImage } from '@/lib/files/upload-image.ts';
import { keepUnsent, readUnsent, useUnsent, useUnsentPlace } from '@/lib/saved-text/unsent-texts.ts';
import { hasSurelyArrived, newestMessageId, type SentText } from './messages-on-their-way.ts';

export interface DraftFile {
  name: string;
  /** Where it lies, once it is uploaded. */
  address?: string;
  /** Why it could not be uploaded. */
  failure?: unknown;
}

export interface ChannelDraft {
  text: string;
  /** What `text` begins with, a line each, because nobody confirmed it: in the order in which it was sent. */
  returned?: readonly SentText[];
  /** Whom the writer has picked, by the names after "@". Some may be gone from the text. */
  mentions?: Readonly<Record<string, MentionRef>>;
  file?: DraftFile;
}

const NO_DRAFT: ChannelDraft = { text: '' };

const draftAt = (place: string) => readUnsent<ChannelDraft>(place) ?? NO_DRAFT;

/** The draft, and its place for whoever changes it. */
export function useChannelDraft(channelId: number): ChannelDraft & { place: string } {
  const place = useUnsentPlace('channel-drafts', channelId);
  return { ...(useUnsent<ChannelDraft>(place) ?? NO_DRAFT), place };
}

export function useChannelHasDraft(channelId: number): boolean {
  return useChannelDraft(channelId).text.trim() !== '';
}

const linesOf = (texts: readonly SentText[]) => texts.map(({ text }) => `${text}\n`).join('');

export function changeChannelDraft(place: string, change: Partial<ChannelDraft>): void {
  const draft = { ...draftAt(place), ...change };
  // Once its writer changes it, it is a text like any other.
  if (draft.returned && !draft.text.startsWith(linesOf(draft.returned))) draft.returned = undefined;
  // Only an uploaded file is there for another window. A blank text without one is no draft.
  const stored = draft.file && !draft.file.address ? { ...draft, file: undefined } : draft;
  const isBlank = !stored.text.trim() && !stored.file;
  keepUnsent(place, draft, isBlank ? undefined : stored);
}

/** What is written after them begins on a line of its own, also by somebody who types on without looking. */
function changeReturned(place: string, change: (returned: readonly SentText[]) => readonly SentText[]): void {
  const { text, returned = [] } = draftAt(place);
  const typed = text.slice(linesOf(returned).length);
  const next = change(returned);
  changeChannelDraft(place, { text: linesOf(next) + typed, returned: next.length > 0 ? next : undefined });
}

/** Puts back what could not be sent: after what came back earlier, before whatever has been written since. */
export function bringDraftBack(place: string, channelId: number, unsent: ChannelDraft): void {
  const { mentions, file } = draftAt(place);
  changeChannelDraft(place, {
    mentions: { ...unsent.mentions, ...mentions },
    file: file ?? unsent.file,
  });
  if (!unsent.text) return;
  const sent = { text: unsent.text, after: newestMessageId(channelId) };
  changeReturned(place, (returned) => [...returned, sent]);
}

/** Takes out of the draft what came back although the service has it: only the answer was lost. */
export function useDraftWithoutArrived(channelId: number, messages: readonly unknown[]): void {
  const place = useUnsentPlace('channel-drafts', channelId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every new message may be one of them
  useEffect(() => {
    const { returned } = draftAt(place);
    if (!returned?.some((sent) => hasSurelyArrived(channelId, sent))) return;
    changeReturned(place, (texts) => texts.filter((sent) => !hasSurelyArrived(channelId, sent)));
  }, [place, channelId, messages]);
}

/** Uploads a file for the channel's next message, whichever channel is on view when that is done. */
export async function attachFile(place: string, file: File): Promise<void> {
  const uploading: DraftFile = { name: file.name };
  changeChannelDraft(place, { file: uploading });
  const settle = (outcome: Partial<DraftFile>) => {
    // Another file may have taken its place.
    if (draftAt(place).file !== uploading) return;
    changeChannelDraft(place, { file: { ...uploading, ...outcome } });
  };
  try {
    settle({ address: await uploadImage(file) });
  } catch (failure) {
    settle({ failure });
  }
}

export function isUploading(file: DraftFile | undefined): boolean {
  return file !== undefined && !file.address && !file.failure;
}
