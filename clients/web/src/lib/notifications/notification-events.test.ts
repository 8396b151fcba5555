// @vitest-environment jsdom
import { toast } from 'sonner';
import { afterEach, expect, it, vi } from 'vitest';
import { handleNotificationEvent } from './notification-events.ts';

vi.mock('sonner', () => ({ toast: { info: vi.fn(), warning: vi.fn() } }));
// Clears the recorded calls, since the `toast` mock is shared by all tests here. The ids of toasts
// on show live in the tested module and survive this, so each test uses links of its own.
afterEach(() => vi.clearAllMocks());

// The last two columns are the expected numbers of toasts and of system notifications. Visibility
// decides only when both channels are on; a single one is used in either state.
it.each([
  ['both, in a visible window', { toast: true, browser: true }, 'visible', 1, 0],
  ['both, in a hidden window', { toast: true, browser: true }, 'hidden', 0, 1],
  ['a toast alone, hidden', { toast: true }, 'hidden', 1, 0],
  ['a system notification alone, visible', { browser: true }, 'visible', 0, 1],
  ['neither', {}, 'visible', 0, 0],
] as const)('wanted: %s', (_what, channels, visibility, toasts, system) => {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(visibility);
  const showBrowserNotification = vi.fn();
  const outlets = { router: { push: vi.fn() }, showBrowserNotification };
  const data = { title: 'Pod ended', body: 'x', link: '/workspace', channels };
  handleNotificationEvent({ type: 'notification', data }, outlets);
  expect([vi.mocked(toast.info).mock.calls.length, showBrowserNotification.mock.calls.length]).toEqual([
    toasts,
    system,
  ]);
});

it('replaces the toast of the same place by the newest one, except for an urgent one', () => {
  const outlets = { router: { push: vi.fn() }, showBrowserNotification: vi.fn() };
  const say = (link: string, priority = 'normal') => {
    const data = { title: 'Jonas', body: 'x', link, priority, channels: { toast: true } };
    handleNotificationEvent({ type: 'notification', data }, outlets);
  };
  for (const link of ['/channels/1', '/channels/2', '/channels/1', '/channels/1']) say(link);
  say('/channels/1', 'high');
  const calls = [...vi.mocked(toast.info).mock.calls, ...vi.mocked(toast.warning).mock.calls];
  const ids = calls.map(([, options]) => options?.id);
  // The four normal messages need two ids, one per link. The urgent one adds a third, because the
  // priority is part of the subject: `normal /channels/1` and `high /channels/1` are kept apart.
  expect(new Set(ids).size).toBe(3);

  // The mocked toast never closes by itself, so its callback is called by hand. That forgets the
  // id of `/channels/1`, and the next message there must get one that wasn't used before.
  const [, leaving] = vi.mocked(toast.info).mock.lastCall!;
  leaving?.onAutoClose?.({ id: leaving.id! });
  say('/channels/1');
  expect(ids).not.toContain(vi.mocked(toast.info).mock.lastCall![1]?.id);
});

it('shows an urgent one longer, as a warning, and opens its link', () => {
  const push = vi.fn();
  const data = { title: 'Runner lost', link: '/infra', priority: 'high', channels: { toast: true } };
  handleNotificationEvent(
    { type: 'notification', data },
    { router: { push }, showBrowserNotification: vi.fn() },
  );
  // The cast below is needed because sonner also allows a React node as `action`.
  const options = vi.mocked(toast.warning).mock.calls[0]![1]!;
  expect(options.duration).toBe(8000);
  (options.action as unknown as { onClick: () => void }).onClick();
  expect(push).toHaveBeenCalledWith('/infra');
});
