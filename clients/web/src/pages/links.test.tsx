// @vitest-environment jsdom
// Pages that a link from outside opens: only the service can say that it is void.
import { InvitationService } from '@corvantile/schema/invitation';
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { MemoryRouter, Route, Routes } from 'react-router';
import { afterEach, expect, it } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import InvitePage from './InvitePage.tsx';

afterEach(cleanup);

it('calls an invitation invalid when the service refuses it, not when that is out of reach', async () => {
  const host = await openScriptedWindow();
  const { getInvitationByToken } = InvitationService.method;
  host.refuse(getInvitationByToken, { kind: 'network', message: 'socket hang up' });
  render(
    <MemoryRouter initialEntries={['/invite/t']}>
      <Routes>
        <Route path="/invite/:token" element={<InvitePage />} />
      </Routes>
    </MemoryRouter>,
  );
  const retry = await screen.findByRole('button', { name: 'common.tryAgain' });
  expect(screen.queryByText('Invalid Invitation')).toBeNull();
  host.refuse(getInvitationByToken, { kind: 'http', status: 404, code: 'not_found', message: 'Unknown' });
  fireEvent.click(retry);
  await screen.findByText('Invalid Invitation');
});
