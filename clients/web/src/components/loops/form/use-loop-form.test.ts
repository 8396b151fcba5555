// @vitest-environment jsdom
import { AgentService, UserAgentConfigService } from '@corvantile/schema/agent';
import { EnvBundleService } from '@corvantile/schema/env_bundle';
import { LoopService } from '@corvantile/schema/loop';
import { loopToCache } from '@corvantile/state/loop/loop-records.ts';
import { decodeMessage, encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, expect, it } from 'vitest';
import { asScreen } from '@/lib/drafts/screen-context.tsx';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useLoopForm } from './use-loop-form.ts';

/**
 * Runs useLoopForm against a scripted host and checks which fields an edit sends. The tests share
 * one pattern: the dialog opens with one version of a loop, getLoop answers with the version
 * current at saving, and the recorded updateLoop request shows how the two were merged with the
 * user's changes. Answers have to be in place before the hook renders or submits, because loading
 * starts on mount and submit reads the loop again.
 */
const { getLoop, updateLoop } = LoopService.method;
afterEach(cleanup);
/**
 * Used by the test that unmounts the form and opens it again, where the draft has to outlive the
 * hook.
 */
const Page = asScreen(({ children }: { children: ReactNode }) => children);

// In the first case the colleague's model "large" and the user's effort 3 are both sent. In the
// second the loop has another agent by the time of saving, for which these settings aren't meant,
// so none are sent.
it.each([
  { agentSlug: 'quenby', sent: { model: 'large', effort: 3 } },
  { agentSlug: 'other', sent: undefined },
])(
  'saves an agent setting over what a colleague has saved since ($agentSlug)',
  async ({ agentSlug, sent }) => {
    const host = await openScriptedWindow();
    const loop = { slug: 'nightly', name: 'Nightly', promptTemplate: 'Look', agentSlug: 'quenby' };
    const opened = { ...loop, configOverridesJson: '{"model":"small","effort":1}' };
    host.answer(AgentService.method.getAgentConfigSchema, {
      fields: ['model', 'effort'].map((name) => ({ name, type: 'string' })),
    });
    // The user's own model must give way to the loop's saved "small", which the wait below checks.
    host.answer(UserAgentConfigService.method.getUserAgentConfig, { configValuesJson: '{"model":"own"}' });
    host.answer(getLoop, async () => {
      // Puts the switch off until submit has gone on to call updateLoop, which receives the input
      // as a promise that is still pending.
      await Promise.resolve();
      // The loop is saved in its own organisation, even if the user has switched to another one meanwhile.
      await useAuthStore.getState().setCurrentOrg({ id: 2, name: 'Other', slug: 'other' });
      return { ...loop, agentSlug, configOverridesJson: '{"model":"large","effort":1}' };
    });
    host.answer(updateLoop, opened);
    // Encoding and decoding turns the plain object into a full message, so that loopToCache gets
    // what it would get from the service.
    const editLoop = loopToCache(decodeMessage(getLoop.output, encodeMessage(getLoop.output, opened)));
    const { result } = renderHook(() => useLoopForm({ editLoop, onCreated: () => undefined }));
    await waitFor(() => expect(result.current.config.config).toEqual({ model: 'small', effort: 1 }));
    // Has an act of its own, so that the hook renders again and the submit read next sees the
    // change.
    act(() => result.current.config.updateConfig('effort', 3));
    await act(() => result.current.submit());
    const { orgSlug, configOverridesJson } = host.requests(updateLoop)[0]!;
    expect(orgSlug).toBe('acme');
    // Nothing is sent in the second case, and parsing an empty text would throw.
    expect(configOverridesJson ? JSON.parse(configOverridesJson) : undefined).toEqual(sent);
  },
);

it('saves chosen bundles beside those that a colleague has chosen since', async () => {
  const host = await openScriptedWindow();
  const loop = { slug: 'nightly', name: 'Nightly', promptTemplate: 'Look', agentSlug: 'quenby' };
  const opened = { ...loop, usedEnvBundles: ['Key', 'A', 'B'] };
  const offered = { credential: ['Key', 'Other key'], runtime: ['A', 'B', 'C', 'D'] };
  host.answer(EnvBundleService.method.listEnvBundles, ({ kind }) => ({
    items: offered[kind as keyof typeof offered].map((name) => ({ name, kind })),
  }));
  // Since the dialog opened, the colleague has changed the credential, removed A and added C.
  host.answer(getLoop, { ...loop, usedEnvBundles: ['Other key', 'B', 'C'] });
  host.answer(updateLoop, opened);
  const editLoop = loopToCache(decodeMessage(getLoop.output, encodeMessage(getLoop.output, opened)));
  const { result } = renderHook(() => useLoopForm({ editLoop, onCreated: () => undefined }));
  // Until the lists have loaded, savedBundles finds no name among the offered ones and the form
  // shows none.
  await waitFor(() => expect(result.current.form.runtimeBundleNames).toEqual(['A', 'B']));
  act(() => result.current.change({ runtimeBundleNames: ['A', 'B', 'D'] }));
  await act(() => result.current.submit());
  // The user left the credential alone, so the colleague's is kept. A stays removed, the user's D
  // is added, and C follows as the colleague's addition.
  expect(host.requests(updateLoop)[0]?.usedEnvBundles?.names).toEqual(['Other key', 'B', 'D', 'C']);
});

it('comes back after an interruption with the bundles and settings that were chosen', async () => {
  const host = await openScriptedWindow();
  const loop = { slug: 'nightly', name: 'Nightly', promptTemplate: 'Look', agentSlug: 'quenby' };
  const saved = { ...loop, usedEnvBundles: ['Key', 'A'], configOverridesJson: '{"effort":2}' };
  const offered = { credential: ['Key', 'Other key'], runtime: ['A', 'B'] };
  host.answer(EnvBundleService.method.listEnvBundles, ({ kind }) => ({
    items: offered[kind as keyof typeof offered].map((name) => ({ name, kind })),
  }));
  host.answer(AgentService.method.getAgentConfigSchema, {
    fields: [{ name: 'effort', type: 'number', defaultJson: '1' }],
  });
  host.answer(UserAgentConfigService.method.getUserAgentConfig, {});
  host.answer(getLoop, saved);
  host.answer(updateLoop, saved);
  const editLoop = loopToCache(decodeMessage(getLoop.output, encodeMessage(getLoop.output, saved)));
  const open = async () => {
    const form = () => useLoopForm({ editLoop, onCreated: () => undefined });
    const { result, unmount } = renderHook(form, { wrapper: Page });
    // Both must be loaded on each opening, as the bundles shown depend on the offered lists and
    // the settings on the agent's schema.
    await waitFor(() => {
      expect(result.current.bundles.loadingBundles || result.current.config.loading).toBe(false);
    });
    return { result, unmount };
  };
  const first = await open();
  expect(first.result.current.form).toMatchObject({ credentialName: 'Key', runtimeBundleNames: ['A'] });
  act(() => first.result.current.change({ credentialName: 'Other key' }));
  // Needs a separate act: change fills in the other bundles from the last render, so in the same
  // act it would put "Key" back. The empty list counts as a choice, and the saved A must not
  // return.
  act(() => first.result.current.change({ runtimeBundleNames: [] }));
  act(() => first.result.current.config.updateConfig('effort', 3));

  // The user opens another page with the dialog open.
  first.unmount();
  const { result } = await open();
  expect(result.current.form).toMatchObject({ credentialName: 'Other key', runtimeBundleNames: [] });
  // The draft's 3 wins over the saved 2, which wins over the schema's default of 1.
  expect(result.current.config.config).toEqual({ effort: 3 });
  await act(() => result.current.submit());
  const [sent] = host.requests(updateLoop);
  expect(sent?.usedEnvBundles?.names).toEqual(['Other key']);
  expect(JSON.parse(sent!.configOverridesJson)).toEqual({ effort: 3 });
});

it('saves a prompt together with the sentence that a colleague has added to it since', async () => {
  const host = await openScriptedWindow();
  const saved = { slug: 'nightly', name: 'Nightly', promptTemplate: 'Look. Report.', agentSlug: 'quenby' };
  host.answer(getLoop, { ...saved, promptTemplate: 'Look. Report. Be brief.', description: 'New' });
  host.answer(updateLoop, saved);
  const editLoop = loopToCache(decodeMessage(getLoop.output, encodeMessage(getLoop.output, saved)));
  const { result } = renderHook(() => useLoopForm({ editLoop, onCreated: () => undefined }));
  // There is nothing to wait for, since the prompt is in the form from the first render.
  act(() => result.current.change({ prompt: 'Look twice. Report.' }));
  await act(() => result.current.submit());
  const [sent] = host.requests(updateLoop);
  // The colleague's description isn't sent, because the user didn't change that field and an edit
  // sends just the differences.
  expect([sent?.promptTemplate, sent?.description]).toEqual(['Look twice. Report. Be brief.', undefined]);
});
