// @vitest-environment jsdom
// Drafts that older versions have stored.

import { afterEach, expect, it, vi } from 'vitest';

// The keys in these tests are made for this user and organisation. The space before 7 matches the
// one that `migrateDrafts` puts between the service's address and the user id.
vi.mock('@/lib/session/auth-store.ts', () => ({
  currentPerson: () => ' 7',
  currentOrgSlug: () => 'harbor-labs',
  useAuthStore: vi.fn(),
}));
// The tests below count the entries that are left in storage, so none may remain from the test
// before.
afterEach(() => window.localStorage.clear());

it('finds a draft that was stored without the service’s address, and only once', async () => {
  window.localStorage.setItem('corvantile.channel-drafts:7:harbor-labs:12', '"Half a thought"');
  const { storeDraft, readStoredDraft, draftKeyOf } = await import('./draft-storage.ts');
  const draftKey = draftKeyOf('channel-drafts', 12);
  expect(readStoredDraft(draftKey)).toBe('Half a thought');
  storeDraft(draftKey, undefined);
  // The second import evaluates the module afresh, as a restart would, while storage stays. Had
  // the old key been left behind, the deleted draft would come back here.
  vi.resetModules();
  const next = await import('./draft-storage.ts');
  expect(next.readStoredDraft(draftKey)).toBeUndefined();
});

it('takes the comment that is replied to from its separate key', async () => {
  const draftKey = 'corvantile.ticket-comments:7:harbor-labs:OPS-3';
  window.localStorage.setItem(draftKey, '{"text":"Yes"}');
  window.localStorage.setItem(`${draftKey}/reply-to`, '{"id":4,"username":"lena"}');
  vi.resetModules();
  const { draftKeyOf } = await import('./draft-storage.ts');
  const { readDraft } = await import('./message-drafts.ts');
  expect(readDraft(draftKeyOf('ticket-comments', 'OPS-3'))).toMatchObject({
    text: 'Yes',
    replyTo: { id: 4, username: 'lena' },
  });
  // The comment has been merged into the draft's entry, and its separate key is gone.
  expect(window.localStorage).toHaveLength(1);
});

it('finds replies to support tickets that were stored by organisation', async () => {
  window.localStorage.setItem('corvantile.support-replies:7:harbor-labs:5', '{"text":"Since noon"}');
  // This key already has the space, so only the organisation has to go. The key above gets the
  // space first, then both end up under `corvantile.support-replies: 7::5`.
  window.localStorage.setItem('corvantile.support-replies: 7:low-tide:5', '{"text":"And at night"}');
  vi.resetModules();
  const { draftKeyOf } = await import('./draft-storage.ts');
  const { readDraft } = await import('./message-drafts.ts');
  const { text } = readDraft(draftKeyOf('support-replies', 5));
  // The texts are joined in the order in which storage lists its keys, which isn't fixed, hence
  // the sorting.
  expect(text.split('\n').sort()).toEqual(['And at night', 'Since noon']);
  expect(window.localStorage).toHaveLength(1);
});
