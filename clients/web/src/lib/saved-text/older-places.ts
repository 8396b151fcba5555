// What older versions have left in the storage, put where this one looks for it.

import { isJsonObject, parseJson } from '@corvantile/state/messages/json-text.ts';
import { serviceAddress } from '@/lib/session/server-url.ts';
import { readDraftRecord } from './draft-record.ts';

const WITHOUT_SERVICE = /^(corvantile\.[a-z-]+:)(\d+:.*)$/s;
const SUPPORT_REPLY = /^(corvantile\.support-replies:.* \d+:)[^:]+(:\d+)$/s;
const REPLY_TO = /^(corvantile\.ticket-comments:.*)\/reply-to$/s;

export function renameOlderPlaces(storage: Storage): void {
  for (const place of Object.keys(storage)) {
    const [, kind, rest] = WITHOUT_SERVICE.exec(place) ?? [];
    if (!kind) continue;
    // They named a text's owner without the service that knows them: it is theirs at the service of today.
    storage.setItem(`${kind}${serviceAddress('')} ${rest}`, storage.getItem(place)!);
    storage.removeItem(place);
  }
  for (const place of Object.keys(storage)) {
    const [, comment] = REPLY_TO.exec(place) ?? [];
    if (!comment) continue;
    const draft = readDraftRecord(parseJson(storage.getItem(comment)));
    const replyTo = parseJson(storage.getItem(place));
    if (draft.text && isJsonObject(replyTo)) storage.setItem(comment, JSON.stringify({ ...draft, replyTo }));
    storage.removeItem(place);
  }
  for (const place of Object.keys(storage)) {
    const [, owner, ticket] = SUPPORT_REPLY.exec(place) ?? [];
    if (!owner) continue;
    // One in each organisation, though a support ticket belongs to none.
    const target = `${owner}${ticket}`;
    const former = readDraftRecord(parseJson(storage.getItem(target)));
    const draft = readDraftRecord(parseJson(storage.getItem(place)));
    const text = [former.text, draft.text].filter(Boolean).join('\n');
    const sending = [...former.sending, ...draft.sending];
    storage.setItem(target, JSON.stringify({ ...draft, text, sending }));
    storage.removeItem(place);
  }
}
