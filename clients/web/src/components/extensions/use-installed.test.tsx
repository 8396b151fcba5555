// @vitest-environment jsdom
import { RepoSkillService } from '@corvantile/schema/extension';
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { createTranslator } from '@/lib/i18n/translations.tsx';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { SKILLS } from './installed-kinds.ts';
import { useInstalled } from './use-installed.ts';

const { listRepoSkills, updateSkill, uninstallSkill } = RepoSkillService.method;
const t = createTranslator({});
afterEach(cleanup);

it('changes both lists or neither, sends a switch alone, and asks before it removes', async () => {
  const host = await openScriptedWindow();
  // Declines each confirmation, so `uninstall` has to stop before its service call.
  const confirm = vi.fn(async () => false);
  // Shared by the two answers below: an update changes what the next list request returns, for
  // both scopes.
  let isEnabled = true;
  host.answer(listRepoSkills, ({ scope }) => ({ items: [{ id: scope === 'org' ? 1n : 2n, isEnabled }] }));
  host.answer(updateSkill, (request) => {
    isEnabled = request.isEnabled ?? isEnabled;
    return {};
  });
  const { result } = renderHook(() => useInstalled(t, 5, SKILLS, confirm));
  const shown = () => [result.current.lists?.org, result.current.lists?.user].flatMap((list) => list ?? []);
  await waitFor(() => expect(shown().map(({ id }) => id)).toEqual([1, 2]));

  await act(() => result.current.toggle(shown()[0]!, false));
  expect(host.requests(updateSkill)[0]).toMatchObject({ installId: 1n, isEnabled: false });
  expect(host.requests(updateSkill)[0]?.pinnedVersion).toBeUndefined();
  // Only item 1 was switched. Item 2 can show false only because `toggle` loads both lists again
  // after the update.
  expect(shown().map(({ is_enabled }) => is_enabled)).toEqual([false, false]);

  // The organisation's list now succeeds and is empty, while the user's fails. Applying just the
  // half that succeeded would leave one item; the two expected below prove that the old pair was
  // kept.
  host.answer(listRepoSkills, ({ scope }) => {
    if (scope === 'user') throw new Error('{"kind":"http","status":503,"message":"Later"}');
    return { items: [] };
  });
  await act(() => result.current.reload());
  expect(shown()).toHaveLength(2);

  host.answer(uninstallSkill, {});
  await act(() => result.current.uninstall(shown()[0]!));
  // An answer is registered for the call, so its absence here comes from the declined confirmation
  // alone.
  expect(host.called).not.toContain('UninstallSkill');
});
