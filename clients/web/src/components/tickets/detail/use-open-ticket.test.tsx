// @vitest-environment jsdom
import { TicketService } from '@corvantile/schema/ticket';
import { act, renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useOpenTicket } from './use-open-ticket.ts';

// Each retry clears the settled slug, which leads back to loading until the fetch ends.
test('a ticket is loading, not missing, while it is fetched again after a failure', async () => {
  const host = await openScriptedWindow();
  const { getTicket } = TicketService.method;
  host.refuse(getTicket, { kind: 'http', status: 503, message: 'busy' });
  const { result } = renderHook(() => useOpenTicket('A-7'));
  const state = () => result.current.state;
  expect(state()).toBe('loading');
  await vi.waitFor(() => expect(state()).toBe('failed'));
  act(result.current.retry);
  // The failure of the first attempt may still be in the store here, so the hook has to check for
  // loading before it looks at the failure.
  expect(state()).toBe('loading');
  await vi.waitFor(() => expect(state()).toBe('failed'));
  // From here the refusal is a 404, which must end as missing, whereas the 503 ended as failed.
  host.refuse(getTicket, { kind: 'http', status: 404, message: 'gone' });
  act(result.current.retry);
  await vi.waitFor(() => expect(state()).toBe('missing'));
});
