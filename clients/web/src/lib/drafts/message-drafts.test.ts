// @vitest-environment jsdom
// Drafts of messages in two windows, and after a crash.

import { afterEach, expect, it, vi } from 'vitest';
import type { ArrivedMessage, DraftContent } from './draft-record.ts';

// Clears what the windows share. Their memory needs no clearing, since `openWindow` loads new
// modules.
afterEach(() => window.localStorage.clear());

/** Opens another window, or this one after a restart: they have only the storage in common. */
async function openWindow() {
  // The imports below then evaluate the modules anew, with their own maps and window state. Both
  // follow the same reset, so the key comes from the storage module that these drafts use.
  vi.resetModules();
  const [drafts, { draftKeyOf }] = await Promise.all([
    import('./message-drafts.ts'),
    import('./draft-storage.ts'),
  ]);
  const draftKey = draftKeyOf('channel-drafts', 12);
  // Reduces a record to what the user would see. Absent fields become undefined, which `toEqual`
  // treats as missing, so expectations can omit them.
  const read = () => {
    const { text, file, replyTo } = drafts.readDraft(draftKey);
    return { text, file: file?.name, replyTo: replyTo?.username };
  };
  return { ...drafts, draftKey, read };
}

const plan = { name: 'plan.txt', address: 'https://files.example/1' };
const map = { name: 'map.png', address: 'https://files.example/2' };
const lena = { id: 4, username: 'lena' };
/**
 * A request without an answer: neither the success nor the failure branch of `sendFromDraft` ever
 * runs.
 */
const never = () => new Promise<never>(() => {});

it('takes each field from the window that changed it last', async () => {
  const first = await openWindow();
  const second = await openWindow();
  first.changeDraft(first.draftKey, { text: 'Look' });
  second.changeDraft(second.draftKey, { text: 'Look at this' });
  // An upload in the first window ends.
  first.changeDraft(first.draftKey, { file: plan });
  second.changeDraft(second.draftKey, { replyTo: lena });
  for (const { read } of [first, second])
    expect(read()).toEqual({ text: 'Look at this', file: 'plan.txt', replyTo: 'lena' });
});

it('keeps a message that one window returns to the draft while the user types in the other', async () => {
  const first = await openWindow();
  const second = await openWindow();
  second.changeDraft(second.draftKey, { text: 'Sec' });
  // What the second window shows before the first one changes the text. Passing it along tells an
  // edit of `Sec` from a wish to replace the whole text.
  const seen = second.readDraft(second.draftKey);
  first.changeDraft(first.draftKey, { text: 'First\nSec' });
  // The user made `Seco` from `Sec`, but the record says `First` and `Sec` by now. Only the user's
  // own edit may be applied, or the line `First` would be lost.
  second.changeDraft(second.draftKey, { text: 'Seco' }, seen);
  expect(first.read().text).toBe('First\nSeco');
});

it('returns unconfirmed messages to the draft after a crash', async () => {
  const crashed = await openWindow();
  const send = (content: DraftContent) =>
    void crashed.sendFromDraft(crashed.draftKey, { ...content, after: 7 }, never, () => []);
  crashed.changeDraft(crashed.draftKey, { text: 'First', file: plan });
  // `sendFromDraft` runs up to its first `await` before it returns, so the message has left the
  // draft when the next call begins.
  send({ text: 'First', file: plan });
  send({ text: 'Second', file: map });
  crashed.changeDraft(crashed.draftKey, { text: 'Third' });
  expect(crashed.read()).toEqual({ text: 'Third' });

  const next = await openWindow();
  // A message has only one file, so the URL of the other one is in the text.
  const text = `First\nSecond\n${map.address}\nThird`;
  // Loading the module starts the return of abandoned messages without waiting for it, so the
  // result has to be polled.
  await vi.waitFor(() => expect(next.read()).toEqual({ text, file: 'plan.txt' }));
});

it('sends a returned message again under the same id, and the next one under another', async () => {
  const { draftKey, sendFromDraft } = await openWindow();
  const ids: string[] = [];
  // The first attempt fails and goes back to the draft, the second sends it again and is
  // confirmed, and the third is a new message.
  for (const isLost of [true, false, false]) {
    const send = async (draftId: string) => {
      ids.push(draftId);
      if (isLost) throw new Error('lost');
      return undefined;
    };
    // The first call rejects, since the service is said to have no messages. That must not end the
    // loop.
    await sendFromDraft(draftKey, { text: 'Look' }, send, () => []).catch(() => {});
  }
  // Replaces each random id by the position where it first occurred: for ids a, a, b that is 0, 0,
  // 2.
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 0, 2]);
});

// Each row has the message sent, what is typed afterwards, what the service has, and how the draft
// then differs from the typed text alone. Messages are sent with `after: 7`, so id 8 can be the
// one sent and id 7 cannot.
it.each<[string, DraftContent, string, ArrivedMessage, object]>([
  ['with its file', { text: 'Look', file: plan }, 'And', { id: 8, text: 'Look', file: plan.address }, {}],
  ['without a text', { text: '', file: plan }, 'And', { id: 8, text: '', file: plan.address }, {}],
  ['but not for an older one', { text: 'Look' }, 'And', { id: 7, text: 'Look' }, { text: 'Look\nAnd' }],
  [
    'nor for one with another file',
    { text: 'Look', file: plan },
    'And',
    { id: 8, text: 'Look' },
    { text: 'Look\nAnd', file: 'plan.txt' },
  ],
  ['as a reply', { text: 'Yes', replyTo: lena }, '', { id: 8, text: 'Yes' }, { text: '' }],
])(
  'removes a returned message once the service turns out to have it, %s',
  async (_what, sent, typed, there, left) => {
    const { draftKey, read, changeDraft, sendFromDraft, dropArrivedFrom } = await openWindow();
    // Nothing has arrived at the time of the failure, so the call rejects and the message stands
    // in the draft again.
    const refused = sendFromDraft(
      draftKey,
      { ...sent, after: 7 },
      () => Promise.reject(new Error('away')),
      () => [],
    );
    await expect(refused).rejects.toThrow('away');
    // The user goes on typing behind the returned text. Removing the message must leave this part.
    changeDraft(draftKey, { text: read().text + typed });
    dropArrivedFrom(draftKey, () => [there]);
    expect(read()).toEqual({ text: typed, ...left });
  },
);

it('keeps the draft in this window’s memory when the storage is full', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { draftKey, read, changeDraft } = await openWindow();
  changeDraft(draftKey, { text: 'Look' });
  // Replaced on the prototype, where `localStorage` finds its methods; a property set on the
  // storage object itself could become a stored item.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  changeDraft(draftKey, { text: 'Look at this' });
  expect(read().text).toBe('Look at this');
  full.mockRestore();
  changeDraft(draftKey, { text: 'Look at that' });
  // A new window has no memory of the draft, so it can find this text only if the change after the
  // failure reached the storage.
  expect((await openWindow()).read().text).toBe('Look at that');
});

it.each([
  ['the text alone', '"Half a thought"', { text: 'Half a thought' }],
  ['without a revision', JSON.stringify({ text: 'Look', file: plan }), { text: 'Look', file: 'plan.txt' }],
  ['damaged', '{"text":5,"returned":[null],"sending":"x","file":{"name":"a"}}', { text: '' }],
  ['cut off', '{"text":"Ha', { text: '' }],
])('reads a draft that was stored as %s', async (_what, stored, draft) => {
  const { draftKey, read } = await openWindow();
  // Written past `storeDraft`, so that reading has to cope with any shape: a bare string, fields
  // of the wrong type, or JSON that doesn't parse.
  window.localStorage.setItem(draftKey, stored);
  expect(read()).toEqual(draft);
});
