// @vitest-environment jsdom
// What becomes of texts that an older version has left.

import { afterEach, expect, it, vi } from 'vitest';

vi.mock('@/lib/session/auth-store.ts', () => ({
  // The leading space matches the one `renameOlderPlaces` puts between the service address and the
  // number, so a renamed key equals what `unsentPlace` builds.
  currentPerson: () => ' 7',
  currentOrgSlug: () => 'harbor-labs',
  useAuthStore: vi.fn(),
}));
afterEach(() => window.localStorage.clear());

it('finds a text that was begun before the update, once', async () => {
  window.localStorage.setItem('corvantile.channel-drafts:7:harbor-labs:12', '"Half a thought"');
  const { keepUnsent, readUnsent, unsentPlace } = await import('./unsent-texts.ts');
  const place = unsentPlace('channel-drafts', 12);
  expect(readUnsent(place)).toBe('Half a thought');
  keepUnsent(place, undefined);
  // Older places are renamed while `unsent-texts.ts` loads, so a fresh import acts as the next
  // start: an old key left behind would bring the text back here.
  vi.resetModules();
  const next = await import('./unsent-texts.ts');
  expect(next.readUnsent(place)).toBeUndefined();
});

it('knows which comment a begun answer belongs to, though they stored it beside the text', async () => {
  const place = 'corvantile.ticket-comments:7:harbor-labs:OPS-3';
  window.localStorage.setItem(place, '{"text":"Yes"}');
  window.localStorage.setItem(`${place}/reply-to`, '{"id":4,"username":"lena"}');
  vi.resetModules();
  const { unsentPlace } = await import('./unsent-texts.ts');
  const { readDraft } = await import('./drafts.ts');
  expect(readDraft(unsentPlace('ticket-comments', 'OPS-3'))).toMatchObject({
    text: 'Yes',
    replyTo: { id: 4, username: 'lena' },
  });
  // Both keys are renamed first, then the answer's target is folded into the draft and its own key
  // removed.
  expect(window.localStorage).toHaveLength(1);
});

it('finds replies to the operators whichever organisation they were begun in', async () => {
  window.localStorage.setItem('corvantile.support-replies:7:harbor-labs:5', '{"text":"Since noon"}');
  // Already in the newer form, so only the last pass moves it; both end at
  // `corvantile.support-replies: 7::5`.
  window.localStorage.setItem('corvantile.support-replies: 7:low-tide:5', '{"text":"And at night"}');
  vi.resetModules();
  const { unsentPlace } = await import('./unsent-texts.ts');
  const { readDraft } = await import('./drafts.ts');
  const { text } = readDraft(unsentPlace('support-replies', 5));
  // Sorted, because the texts are joined in whatever order the storage lists its keys.
  expect(text.split('\n').sort()).toEqual(['And at night', 'Since noon']);
  expect(window.localStorage).toHaveLength(1);
});
