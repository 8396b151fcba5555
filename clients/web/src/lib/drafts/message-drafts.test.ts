// @vitest-environment jsdom
// One draft in two windows, and after a crash.

import { afterEach, expect, it, vi } from 'vitest';
import type { ArrivedMessage, DraftContent } from './draft-record.ts';

afterEach(() => window.localStorage.clear());

/** Another window, or this one after a restart: only the storage is the same. */
async function openWindow() {
  vi.resetModules();
  const [drafts, { draftKeyOf }] = await Promise.all([
    import('./message-drafts.ts'),
    import('./draft-storage.ts'),
  ]);
  const draftKey = draftKeyOf('channel-drafts', 12);
  const read = () => {
    const { text, file, replyTo } = drafts.readDraft(draftKey);
    return { text, file: file?.name, replyTo: replyTo?.username };
  };
  return { ...drafts, draftKey, read };
}

const plan = { name: 'plan.txt', address: 'https://files.example/1' };
const map = { name: 'map.png', address: 'https://files.example/2' };
const lena = { id: 4, username: 'lena' };
const never = () => new Promise<never>(() => {});

it('takes each field from whichever window changed it last', async () => {
  const first = await openWindow();
  const second = await openWindow();
  first.changeDraft(first.draftKey, { text: 'Look' });
  second.changeDraft(second.draftKey, { text: 'Look at this' });
  // An upload that was begun before ends.
  first.changeDraft(first.draftKey, { file: plan });
  second.changeDraft(second.draftKey, { replyTo: lena });
  for (const { read } of [first, second])
    expect(read()).toEqual({ text: 'Look at this', file: 'plan.txt', replyTo: 'lena' });
});

it('keeps what came back in one window while the user typed in the other, which had not shown it yet', async () => {
  const first = await openWindow();
  const second = await openWindow();
  second.changeDraft(second.draftKey, { text: 'Sec' });
  const seen = second.readDraft(second.draftKey);
  first.changeDraft(first.draftKey, { text: 'First\nSec' });
  second.changeDraft(second.draftKey, { text: 'Seco' }, seen);
  expect(first.read().text).toBe('First\nSeco');
});

it('has what was on its way in the box again after a crash, and the service had none of it', async () => {
  const crashed = await openWindow();
  const send = (content: DraftContent) =>
    void crashed.sendFromDraft(crashed.draftKey, { ...content, after: 7 }, never, () => []);
  crashed.changeDraft(crashed.draftKey, { text: 'First', file: plan });
  send({ text: 'First', file: plan });
  send({ text: 'Second', file: map });
  crashed.changeDraft(crashed.draftKey, { text: 'Third' });
  expect(crashed.read()).toEqual({ text: 'Third' });

  const next = await openWindow();
  // One message carries one file: the other is not lost either.
  const text = `First\nSecond\n${map.address}\nThird`;
  await vi.waitFor(() => expect(next.read()).toEqual({ text, file: 'plan.txt' }));
});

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
  ['as an answer', { text: 'Yes', replyTo: lena }, '', { id: 8, text: 'Yes' }, { text: '' }],
])(
  'lets go of a message whose answer was lost once it is there, %s',
  async (_what, sent, typed, there, left) => {
    const { draftKey, read, changeDraft, sendFromDraft, dropArrivedFrom } = await openWindow();
    const refused = sendFromDraft(
      draftKey,
      { ...sent, after: 7 },
      () => Promise.reject(new Error('away')),
      () => [],
    );
    await expect(refused).rejects.toThrow('away');
    changeDraft(draftKey, { text: read().text + typed });
    dropArrivedFrom(draftKey, () => [there]);
    expect(read()).toEqual({ text: typed, ...left });
  },
);

it('goes on with what is typed when the disk has no room, for this window', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { draftKey, read, changeDraft } = await openWindow();
  changeDraft(draftKey, { text: 'Look' });
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  changeDraft(draftKey, { text: 'Look at this' });
  expect(read().text).toBe('Look at this');
  full.mockRestore();
  changeDraft(draftKey, { text: 'Look at that' });
  expect((await openWindow()).read().text).toBe('Look at that');
});

it.each([
  ['the text alone', '"Half a thought"', { text: 'Half a thought' }],
  ['without a revision', JSON.stringify({ text: 'Look', file: plan }), { text: 'Look', file: 'plan.txt' }],
  ['damaged', '{"text":5,"returned":[null],"sending":"x","file":{"name":"a"}}', { text: '' }],
  ['cut off', '{"text":"Ha', { text: '' }],
])('reads a draft that was stored as %s', async (_what, stored, draft) => {
  const { draftKey, read } = await openWindow();
  window.localStorage.setItem(draftKey, stored);
  expect(read()).toEqual(draft);
});
