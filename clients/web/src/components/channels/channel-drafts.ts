// The drafts of channel messages. An attached file is stored separately while it is being uploaded, and becomes part of the
// draft after that.
import { useEffect } from 'react';
import { create } from 'zustand';
import type { DraftRecord, UploadedFile } from '@/lib/drafts/draft-record.ts';
import { draftsRestored, readStoredDraft, storeDraft, useDraftKey } from '@/lib/drafts/draft-storage.ts';
import { changeDraft, dropArrivedFrom, useDraft } from '@/lib/drafts/message-drafts.ts';
import {
  addPendingFile,
  deletePendingFiles,
  type PendingFile,
  readPendingFile,
} from '@/lib/drafts/pending-files.ts';
import { uploadImage } from '@/lib/files/upload-image.ts';
import { withLock } from '@/lib/window/open-windows.ts';
import { ownMessages } from './own-messages.ts';

export interface AttachedFile extends Omit<UploadedFile, 'address'> {
  /** Set once the file is uploaded. */
  address?: string;
  /** Why the upload has failed. */
  failure?: unknown;
}

/** By draft key. */
const useUploads = create<Readonly<Record<string, AttachedFile | undefined>>>()(() => ({}));

export interface ChannelDraft {
  draft: DraftRecord;
  draftKey: string;
  /** The file of the draft, or the one that is being uploaded to replace it. */
  file: AttachedFile | undefined;
}

export function useChannelDraft(channelId: number): ChannelDraft {
  const draftKey = useDraftKey('channel-drafts', channelId);
  const upload = useUploads((uploads) => uploads[draftKey]);
  const draft = useDraft(draftKey);
  return { draft, draftKey, file: upload ?? draft.file };
}

export function useChannelHasDraft(channelId: number): boolean {
  return useDraft(useDraftKey('channel-drafts', channelId)).text.trim() !== '';
}

/** Removes returned messages from the draft that the service has after all. */
export function useDropArrivedMessages(channelId: number, messages: readonly unknown[]): void {
  const draftKey = useDraftKey('channel-drafts', channelId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new message may be one of them
  useEffect(() => {
    dropArrivedFrom(draftKey, () => ownMessages(channelId));
  }, [draftKey, channelId, messages]);
}

/** The key under which the file is stored until it is uploaded. */
const uploadKeyOf = (draftKey: string) => `${draftKey}/upload`;
const readUpload = (draftKey: string) => readStoredDraft<PendingFile>(uploadKeyOf(draftKey));

/** Uploads a file for the channel's next message, even if the user opens another channel meanwhile. */
export async function attachFile(draftKey: string, file: File): Promise<void> {
  detachFile(draftKey);
  const pending = addPendingFile(file);
  storeDraft(uploadKeyOf(draftKey), pending);
  await upload(draftKey, pending);
}

/** Continues an upload that was interrupted when its window closed. */
export async function resumeUpload(draftKey: string): Promise<void> {
  await draftsRestored;
  const pending = readUpload(draftKey);
  if (pending && !useUploads.getState()[draftKey]) await upload(draftKey, pending);
}

async function upload(draftKey: string, pending: PendingFile): Promise<void> {
  const shown: AttachedFile = { name: pending.name };
  useUploads.setState({ [draftKey]: shown });
  // The user may have removed or replaced the file, or another window may have uploaded it.
  const isWanted = () => readUpload(draftKey)?.id === pending.id;
  let outcome: AttachedFile | undefined;
  try {
    await withLock(pending.id, async () => {
      if (!isWanted()) return;
      const address = await uploadImage(await readPendingFile(pending));
      if (!isWanted()) return;
      removeUpload(draftKey);
      changeDraft(draftKey, { file: { name: pending.name, address } });
    });
  } catch (failure) {
    outcome = { ...shown, failure };
  }
  if (useUploads.getState()[draftKey] === shown) useUploads.setState({ [draftKey]: outcome });
}

function removeUpload(draftKey: string): void {
  const pending = readUpload(draftKey);
  if (!pending) return;
  storeDraft(uploadKeyOf(draftKey), undefined);
  deletePendingFiles([pending]);
}

export function detachFile(draftKey: string): void {
  removeUpload(draftKey);
  useUploads.setState({ [draftKey]: undefined });
  changeDraft(draftKey, { file: undefined });
}

export function isUploading(file: AttachedFile | undefined): boolean {
  return file !== undefined && !file.address && !file.failure;
}
