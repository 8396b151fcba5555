// Moves drafts that older versions have stored to the keys that this version uses.

import { isJsonObject, parseJson } from '@corvantile/state/messages/json-text.ts';
import { serviceAddress } from '@/lib/session/server-url.ts';
import { readDraftRecord } from './draft-record.ts';

const WITHOUT_SERVICE = /^(corvantile\.[a-z-]+:)(\d+:.*)$/s;
const SUPPORT_REPLY = /^(corvantile\.support-replies:.* \d+:)[^:]+(:\d+)$/s;
const REPLY_TO = /^(corvantile\.ticket-comments:.*)\/reply-to$/s;

export function migrateDrafts(storage: Storage): void {
  // User ids were stored without the service that they belong to: they are taken for those of the current service.
  for (const key of Object.keys(storage)) {
    const [, kind, rest] = WITHOUT_SERVICE.exec(key) ?? [];
    if (!kind) continue;
    storage.setItem(`${kind}${serviceAddress('')} ${rest}`, storage.getItem(key)!);
    storage.removeItem(key);
  }
  // The comment that is answered had a key of its own.
  for (const key of Object.keys(storage)) {
    const [, comment] = REPLY_TO.exec(key) ?? [];
    if (!comment) continue;
    const draft = readDraftRecord(parseJson(storage.getItem(comment)));
    const replyTo = parseJson(storage.getItem(key));
    if (draft.text && isJsonObject(replyTo)) storage.setItem(comment, JSON.stringify({ ...draft, replyTo }));
    storage.removeItem(key);
  }
  // Replies to support tickets were stored by organisation, though the tickets belong to none.
  for (const key of Object.keys(storage)) {
    const [, owner, ticket] = SUPPORT_REPLY.exec(key) ?? [];
    if (!owner) continue;
    const target = `${owner}${ticket}`;
    const former = readDraftRecord(parseJson(storage.getItem(target)));
    const draft = readDraftRecord(parseJson(storage.getItem(key)));
    const text = [former.text, draft.text].filter(Boolean).join('\n');
    const sending = [...former.sending, ...draft.sending];
    storage.setItem(target, JSON.stringify({ ...draft, text, sending }));
    storage.removeItem(key);
  }
}
