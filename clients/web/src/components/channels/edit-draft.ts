// The stored draft of an edited message.
import { draftKeyOf, readStoredDraft } from '@/lib/drafts/draft-storage.ts';
import type { ChannelMessageView } from './channel-message-view.ts';

export const draftKeyOfEdit = (messageId: number) => draftKeyOf('message-edits', messageId);

/** A draft with the message's own text is no edit: it was saved, although the service's reply was lost. */
export function hasEditDraft({ id, body }: ChannelMessageView): boolean {
  const text = readStoredDraft(draftKeyOfEdit(id));
  return text !== undefined && text !== body;
}
