// What is being written in each channel: the text with its mentions and its file.
import { useEffect } from 'react';
import type { MentionRef } from '@/lib/channels/channel-client.ts';
import { uploadImage } from '@/lib/files/upload-image.ts';
import {
  bringTextBack,
  letGoOfArrived,
  type WrittenText,
  withChange,
} from '@/lib/saved-text/returned-texts.ts';
import { keepUnsent, readUnsent, useUnsent, useUnsentPlace } from '@/lib/saved-text/unsent-texts.ts';
import { hasSurelyArrived, newestMessageId } from './messages-on-their-way.ts';

export interface DraftFile {
  name: string;
  /** Where it lies, once it is uploaded. */
  address?: string;
  /** Why it could not be uploaded. */
  failure?: unknown;
}

export interface ChannelDraft extends WrittenText {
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
  const draft = withChange(draftAt(place), change);
  // Only an uploaded file is there for another window. A blank text without one is no draft.
  const stored = draft.file && !draft.file.address ? { ...draft, file: undefined } : draft;
  const isBlank = !stored.text.trim() && !stored.file;
  keepUnsent(place, draft, isBlank ? undefined : stored);
}

/** Puts back what could not be sent. */
export function bringDraftBack(place: string, channelId: number, unsent: ChannelDraft): void {
  const { mentions, file } = draftAt(place);
  changeChannelDraft(place, {
    mentions: { ...unsent.mentions, ...mentions },
    file: file ?? unsent.file,
  });
  if (!unsent.text) return;
  bringTextBack(place, { text: unsent.text, after: newestMessageId(channelId) }, changeChannelDraft);
}

/** Takes out of the draft what came back although the service has it: only the answer was lost. */
export function useDraftWithoutArrived(channelId: number, messages: readonly unknown[]): void {
  const place = useUnsentPlace('channel-drafts', channelId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every new message may be one of them
  useEffect(() => {
    letGoOfArrived(place, (sent) => hasSurelyArrived(channelId, sent), changeChannelDraft);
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
