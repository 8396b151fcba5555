// @vitest-environment jsdom
import { EnvBundleService } from '@corvantile/schema/env_bundle';
import { expect, it } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { bundleToProfile, saveEnvProfile } from './env-profiles.ts';

/**
 * Checks what is sent to the service when an edited group of runtime variables is saved while the
 * service already holds other values for it. The scripted host answers the list and update calls,
 * and both saves are judged by the update requests it recorded.
 */
const { listEnvBundles, updateEnvBundle } = EnvBundleService.method;

it('keeps the changes of another window to a group of variables that is edited here', async () => {
  const host = await openScriptedWindow();
  const variables = { PORT: '1', HOST: 'x', OLD: 'o' };
  const fields = { id: 3n, name: 'Staging', agentSlug: 'aider', kind: 'runtime' };
  const bundle = { ...fields, description: '', configuredFields: [], configuredValues: variables };
  host.answer(listEnvBundles, {
    items: [{ ...bundle, name: 'Test', configuredValues: { PORT: '2', HOST: 'x', OLD: 'o', THEIRS: 't' } }],
  });
  host.answer(updateEnvBundle, bundle);
  const opened = bundleToProfile(bundle as unknown as Parameters<typeof bundleToProfile>[0]);
  const save = (name: string, data: Record<string, string>) =>
    saveEnvProfile('runtime', 'aider', { name, description: 'Mine', data }, opened);

  // Only HOST and OLD differ from the opened values, so HOST becomes y and OLD goes, while PORT 2
  // and THEIRS come from the list reply.
  await save('Staging', { PORT: '1', HOST: 'y' });
  // These variables equal the opened ones, so only the name and description are sent.
  await save('Stage', variables);
  const [edited, renamed] = host.requests(updateEnvBundle);
  expect(edited).toMatchObject({ hasData: true, data: { PORT: '2', HOST: 'y', THEIRS: 't' } });
  expect([edited?.name, edited?.description]).toEqual([undefined, 'Mine']);
  expect(edited?.data).not.toHaveProperty('OLD');
  expect(renamed).toMatchObject({ name: 'Stage', hasData: false });
});
