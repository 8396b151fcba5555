// @vitest-environment jsdom
import { AgentService, UserAgentConfigService } from '@corvantile/schema/agent';
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { createTranslator } from '@/lib/i18n/translations.tsx';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useAgentConfigMessages } from './use-agent-config-messages.ts';
import { useAgentRuntimeConfig } from './use-agent-runtime-config.ts';

const { getAgentConfigSchema } = AgentService.method;
const { getUserAgentConfig, setUserAgentConfig } = UserAgentConfigService.method;
afterEach(cleanup);

it('saves changed values together with those that another window has saved meanwhile', async () => {
  const host = await openScriptedWindow();
  let configValuesJson = '{"model":"small","effort":1,"unknown":"kept"}';
  host.answer(getAgentConfigSchema, {
    fields: ['model', 'effort'].map((name) => ({ name, type: 'string' })),
  });
  host.answer(getUserAgentConfig, () => ({ configValuesJson }));
  host.answer(setUserAgentConfig, (request) => {
    configValuesJson = request.configValuesJson;
    return {};
  });
  const t = createTranslator({});
  const { result } = renderHook(() => useAgentRuntimeConfig('acme', 'quenby', useAgentConfigMessages(t), t));
  await waitFor(() => expect(result.current.config).toBeDefined());
  act(() => result.current.change('effort', 3));
  configValuesJson = '{"model":"large","effort":1,"unknown":"kept"}';
  await act(() => result.current.save());
  const merged = { model: 'large', effort: 3, unknown: 'kept' };
  expect(JSON.parse(configValuesJson)).toEqual(merged);
  expect(result.current.config?.values).toEqual(merged);
});
