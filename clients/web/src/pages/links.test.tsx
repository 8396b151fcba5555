// @vitest-environment jsdom
// Pages that are opened by a link from a mail: only a refusal by the service makes the link invalid.
import type { DescMethodUnary } from '@bufbuild/protobuf';
import { AuthService } from '@corvantile/schema/auth';
import { InvitationService } from '@corvantile/schema/invitation';
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { ReactNode } from 'react';
import { MemoryRouter, Route, Routes } from 'react-router';
import { afterEach, expect, it } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import InvitePage from './InvitePage.tsx';
import VerifyEmailCallbackPage from './VerifyEmailCallbackPage.tsx';

// Puts an invitation link and a verification link through the same two failures: first the network
// fails, then the service refuses with a 404. The first must offer a retry without calling the
// link void, and the retry must then show the refusal. Each case is unmounted afterwards, so its
// texts can't be found by the next one.
afterEach(cleanup);

const LINKS: [string, DescMethodUnary, ReactNode, string][] = [
  [
    '/invite/t',
    InvitationService.method.getInvitationByToken,
    <Route key="page" path="/invite/:token" element={<InvitePage />} />,
    'Invalid Invitation',
  ],
  [
    '/verify-email/callback?token=t',
    AuthService.method.verifyEmail,
    <Route key="page" path="/verify-email/callback" element={<VerifyEmailCallbackPage />} />,
    'Verification failed',
  ],
];

it.each(LINKS)(
  '%s is called void when the service refuses it, not when that is out of reach',
  async (address, method, route, refusal) => {
    const host = await openScriptedWindow();
    host.refuse(method, { kind: 'network', message: 'socket hang up' });
    render(
      <MemoryRouter initialEntries={[address]}>
        <Routes>{route}</Routes>
      </MemoryRouter>,
    );
    const retry = await screen.findByRole('button', { name: 'common.tryAgain' });
    // Checked only once the button is there: while the page is still loading, the text would be
    // absent anyway.
    expect(screen.queryByText(refusal)).toBeNull();
    // Scripted before the click, because the click starts the second call.
    host.refuse(method, { kind: 'http', status: 404, code: 'not_found', message: 'Unknown' });
    fireEvent.click(retry);
    await screen.findByText(refusal);
  },
);
