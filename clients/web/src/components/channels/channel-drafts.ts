// What is being written in each channel: the text with its mentions and its file. A file waits beside the draft while it is
// uploaded; once it is there it belongs to the draft.
import { useEffect } from 'react';
import { create } from 'zustand';
import { uploadImage } from '@/lib/files/upload-image.ts';
import type { DraftFile, DraftRecord } from '@/lib/saved-text/draft-record.ts';
import { changeDraft, dropArrivedFrom, useDraft } from '@/lib/saved-text/drafts.ts';
import { forgetFiles, type KeptFile, keepFile, readFile } from '@/lib/saved-text/kept-files.ts';
import { inOneWindow } from '@/lib/saved-text/open-windows.ts';
import { keepUnsent, readUnsent, restored, useUnsentPlace } from '@/lib/saved-text/unsent-texts.ts';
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

/** Where the file waits that is not uploaded yet. */
const waitingAt = (place: string) => `${place}/upload`;
const waitingFile = (place: string) => readUnsent<KeptFile>(waitingAt(place));

/** Uploads a file for the channel's next message, whichever channel is on view when that is done. */
export async function attachFile(place: string, file: File): Promise<void> {
  detachFile(place);
  const kept = keepFile(file);
  keepUnsent(waitingAt(place), kept);
  await upload(place, kept);
}

/** Goes on with a file whose window closed before it was uploaded. */
export async function resumeUpload(place: string): Promise<void> {
  await restored;
  const kept = waitingFile(place);
  if (kept && !useUploads.getState()[place]) await upload(place, kept);
}

async function upload(place: string, kept: KeptFile): Promise<void> {
  const shown: AttachedFile = { name: kept.name };
  useUploads.setState({ [place]: shown });
  // Another file may take its place, or another window may have uploaded it.
  const isWaiting = () => waitingFile(place)?.id === kept.id;
  let outcome: AttachedFile | undefined;
  try {
    await inOneWindow(kept.id, async () => {
      if (!isWaiting()) return;
      const address = await uploadImage(await readFile(kept));
      if (!isWaiting()) return;
      stopWaiting(place);
      changeDraft(place, { file: { name: kept.name, address } });
    });
  } catch (failure) {
    outcome = { ...shown, failure };
  }
  if (useUploads.getState()[place] === shown) useUploads.setState({ [place]: outcome });
}

function stopWaiting(place: string): void {
  const kept = waitingFile(place);
  if (!kept) return;
  keepUnsent(waitingAt(place), undefined);
  forgetFiles([kept]);
}

export function detachFile(place: string): void {
  stopWaiting(place);
  useUploads.setState({ [place]: undefined });
  changeDraft(place, { file: undefined });
}

export function isUploading(file: AttachedFile | undefined): boolean {
  return file !== undefined && !file.address && !file.failure;
}
