// @vitest-environment jsdom
import { RepoSkillService } from '@corvantile/schema/extension';
import { afterEach, expect, it, vi } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { extensionApi } from './skill-upload.ts';

const { presignSkillUpload, installSkillFromUploadedFile } = RepoSkillService.method;
afterEach(() => vi.unstubAllGlobals());

it('installs nothing when the storage refused the file', async () => {
  const host = await openScriptedWindow();
  host.answer(presignSkillUpload, { putUrl: 'https://files/x', storageKey: 'k', filename: 'kept.zip' });
  host.answer(installSkillFromUploadedFile, { id: 1n });
  // The host has an answer ready for both calls, so only this 403 can keep the install from being
  // requested.
  const put = vi.fn(async () => new Response(null, { status: 403 }));
  vi.stubGlobal('fetch', put);
  const upload = () => extensionApi.installSkillFromUpload('acme', 5, new File([], 'a.zip'), 'org');

  await expect(upload()).rejects.toThrow('upload PUT failed: 403');
  // The status is checked between the two calls, so a refused upload leaves the presign request as
  // the sole one.
  expect(host.called).toEqual(['PresignSkillUpload']);

  put.mockResolvedValue(new Response());
  // A plain `Response` has status 200. The reply held just an id, which arrives as the number 1.
  expect(await upload()).toMatchObject({
    id: 1,
    market_item_id: null,
    pinned_version: null,
    installed_by: 0,
  });
  // The file was made without a type, so the fallback type goes into the header.
  expect(put).toHaveBeenLastCalledWith(
    'https://files/x',
    expect.objectContaining({ method: 'PUT', headers: { 'Content-Type': 'application/octet-stream' } }),
  );
  // The name comes from the presign reply, not from "a.zip".
  expect(host.requests(installSkillFromUploadedFile)[0]).toMatchObject({
    filename: 'kept.zip',
    storageKey: 'k',
  });
});
