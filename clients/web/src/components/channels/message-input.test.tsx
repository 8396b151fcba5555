// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { CHANNEL_DRAFTS_STORAGE_KEY } from './channel-drafts.ts';
import { MessageInput } from './MessageInput.tsx';

beforeEach(async () => {
  await openScriptedWindow();
});
afterEach(() => {
  cleanup();
  localStorage.clear();
});

const user = userEvent.setup();
const field = () => screen.getByRole<HTMLTextAreaElement>('textbox');

function compose(channelId: number, onSend = vi.fn(async () => {})) {
  const view = render(<MessageInput channelId={channelId} onSend={onSend} placeholder="Write" />);
  return { onSend, ...view };
}

it('sends on Enter, but neither a blank text nor one that is still being composed', async () => {
  const { onSend } = compose(1);
  await user.type(field(), ' {Enter}');
  await user.type(field(), 'Hi{Shift>}{Enter}{/Shift}there');
  fireEvent.keyDown(field(), { key: 'Enter', isComposing: true });
  expect(onSend).not.toHaveBeenCalled();
  await user.keyboard('{Enter}');
  expect(onSend.mock.calls).toEqual([[{ source: 'Hi\nthere' }]]);
  expect(field().value).toBe('');
});

it('brings back a text that was not sent, before what was typed since', async () => {
  const refusal = Promise.withResolvers<void>();
  compose(
    2,
    vi.fn(() => refusal.promise),
  );
  await user.type(field(), 'First{Enter}Second');
  refusal.reject(new Error('offline'));
  await waitFor(() => expect(field().value).toBe('First\nSecond'));
});

it('keeps what was not sent when the channel is left, even if the refusal comes later', async () => {
  const refusal = Promise.withResolvers<void>();
  const { unmount } = compose(
    3,
    vi.fn(() => refusal.promise),
  );
  await user.type(field(), 'First{Enter}Second');
  unmount();
  expect(JSON.parse(localStorage.getItem(CHANNEL_DRAFTS_STORAGE_KEY)!)).toMatchObject({
    3: { text: 'Second' },
  });
  compose(3);
  refusal.reject(new Error('offline'));
  await waitFor(() => expect(field().value).toBe('First\nSecond'));
});
