// What is being written in each channel: the text with its mentions and its file.
import type { MentionRef } from '@/lib/channels/channel-client.ts';
import { uploadImage } from '@/lib/files/upload-image.ts';
import {
  joinUnsent,
  keepUnsent,
  readUnsent,
  useUnsent,
  useUnsentPlace,
} from '@/lib/saved-text/unsent-texts.ts';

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

export function changeChannelDraft(place: string, change: Partial<ChannelDraft>): void {
  const draft = { ...draftAt(place), ...change };
  // Only an uploaded file is there for another window. A blank text without one is no draft.
  const stored = draft.file && !draft.file.address ? { ...draft, file: undefined } : draft;
  const isBlank = !stored.text.trim() && !stored.file;
  keepUnsent(place, draft, isBlank ? undefined : stored);
}

/** Puts back what could not be sent, before whatever has been written since. */
export function bringDraftBack(place: string, unsent: ChannelDraft): void {
  const { text, mentions, file } = draftAt(place);
  changeChannelDraft(place, {
    text: joinUnsent(unsent.text, text),
    mentions: { ...unsent.mentions, ...mentions },
    file: file ?? unsent.file,
  });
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
