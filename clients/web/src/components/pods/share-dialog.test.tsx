// @vitest-environment jsdom
import { GrantService } from '@corvantile/schema/grant';
import { OrgService } from '@corvantile/schema/org';
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { ShareDialog } from './ShareDialog.tsx';

afterEach(cleanup);

// Covers the way through `isAlreadyGone`: the deletion is refused, yet the user sees an empty list
// and no error.
it('takes access for revoked that a colleague has revoked already', async () => {
  const { listGrants, deleteGrant } = GrantService.method;
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, {});
  host.answer(listGrants, { items: [{ id: 5n, userId: 8n, user: { id: 8n, name: 'Bo' } }] });
  render(<ShareDialog open onOpenChange={() => {}} resourceType="pod" resourceId="a" />);
  // Only opens the confirmation. The answers for the deletion and the second listing are set after
  // this, when the first listing has already been used for the row.
  fireEvent.click(await screen.findByRole('button', { name: 'share.revoke' }));
  host.refuse(deleteGrant, { kind: 'http', status: 404, message: 'gone' });
  host.answer(listGrants, {});
  // The row's button and the confirming one have the same name. The confirmation comes later in
  // the document, so the last match is the one that deletes.
  fireEvent.click(screen.getAllByRole('button', { name: 'share.revoke' }).at(-1)!);
  await screen.findByText('share.noShares');
  expect(screen.queryByRole('alert')).toBeNull();
});

it('loads again after a failure, and only then says that nothing is shared', async () => {
  // The dialog logs the failed load, which is expected here and would clutter the output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, {});
  host.refuse(GrantService.method.listGrants, { kind: 'http', status: 503, message: 'away' });
  render(<ShareDialog open onOpenChange={() => {}} resourceType="pod" resourceId="a" />);
  const retry = await screen.findByRole('button', { name: 'common.tryAgain' });
  // After a failed load the grants are undefined, not empty, so the text for an empty list must
  // not appear.
  expect(screen.queryByText('share.noShares')).toBeNull();
  // Has to be set before the click, as the retry sends its request right away.
  host.answer(GrantService.method.listGrants, {});
  fireEvent.click(retry);
  await screen.findByText('share.noShares');
  expect(screen.queryByRole('alert')).toBeNull();
});
