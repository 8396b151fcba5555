// What is being written in each channel: the text with its mentions and its file. Of a file that is being uploaded only the
// window knows that does it; once it is there it belongs to the draft.
import { useEffect } from 'react';
import { create } from 'zustand';
import { uploadImage } from '@/lib/files/upload-image.ts';
import type { DraftFile, DraftRecord } from '@/lib/saved-text/draft-record.ts';
import { changeDraft, dropArrivedFrom, useDraft } from '@/lib/saved-text/drafts.ts';
import { useUnsentPlace } from '@/lib/saved-text/unsent-texts.ts';
import { ownMessages } from './own-messages.ts';

export interface AttachedFile extends Omit<DraftFile, 'address'> {
  /** Where it lies, once it is uploaded. */
  address?: string;
  /** Why it could not be uploaded. */
  failure?: unknown;
}

/** By the places of their drafts. */
const useUploads = create<Readonly<Record<string, AttachedFile | undefined>>>()(() => ({}));

export interface ChannelDraft {
  draft: DraftRecord;
  /** Where the draft is kept: changes need it. */
  place: string;
  /** That of the draft, or the one that will take its place. */
  file: AttachedFile | undefined;
}

export function useChannelDraft(channelId: number): ChannelDraft {
  const place = useUnsentPlace('channel-drafts', channelId);
  const upload = useUploads((uploads) => uploads[place]);
  const draft = useDraft(place);
  return { draft, place, file: upload ?? draft.file };
}

export function useChannelHasDraft(channelId: number): boolean {
  return useDraft(useUnsentPlace('channel-drafts', channelId)).text.trim() !== '';
}

/** Takes out of the draft what came back although the service has it: only the answer was lost. */
export function useDraftWithoutArrived(channelId: number, messages: readonly unknown[]): void {
  const place = useUnsentPlace('channel-drafts', channelId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every new message may be one of them
  useEffect(() => {
    dropArrivedFrom(place, () => ownMessages(channelId));
  }, [place, channelId, messages]);
}

/** Uploads a file for the channel's next message, whichever channel is on view when that is done. */
export async function attachFile(place: string, file: File): Promise<void> {
  const upload: AttachedFile = { name: file.name };
  detachFile(place);
  useUploads.setState({ [place]: upload });
  // Another file may have taken its place.
  const isWanted = () => useUploads.getState()[place] === upload;
  try {
    const address = await uploadImage(file);
    if (!isWanted()) return;
    useUploads.setState({ [place]: undefined });
    changeDraft(place, { file: { name: file.name, address } });
  } catch (failure) {
    if (isWanted()) useUploads.setState({ [place]: { ...upload, failure } });
  }
}

export function detachFile(place: string): void {
  useUploads.setState({ [place]: undefined });
  changeDraft(place, { file: undefined });
}

export function isUploading(file: AttachedFile | undefined): boolean {
  return file !== undefined && !file.address && !file.failure;
}
