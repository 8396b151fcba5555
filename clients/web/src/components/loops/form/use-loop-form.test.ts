// @vitest-environment jsdom
import { AgentService, UserAgentConfigService } from '@corvantile/schema/agent';
import { LoopService } from '@corvantile/schema/loop';
import { loopToCache } from '@corvantile/state/loop/loop-records.ts';
import { decodeMessage, encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { useLoopForm } from './use-loop-form.ts';

const { getLoop, updateLoop } = LoopService.method;
afterEach(cleanup);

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
    host.answer(UserAgentConfigService.method.getUserAgentConfig, { configValuesJson: '{"model":"own"}' });
    host.answer(getLoop, { ...loop, agentSlug, configOverridesJson: '{"model":"large","effort":1}' });
    host.answer(updateLoop, opened);
    const editLoop = loopToCache(decodeMessage(getLoop.output, encodeMessage(getLoop.output, opened)));
    const { result } = renderHook(() => useLoopForm({ editLoop, onCreated: () => undefined }));
    await waitFor(() => expect(result.current.config.config).toEqual({ model: 'small', effort: 1 }));
    act(() => result.current.config.updateConfig('effort', 3));
    await act(() => result.current.submit());
    const { configOverridesJson } = host.requests(updateLoop)[0]!;
    expect(configOverridesJson ? JSON.parse(configOverridesJson) : undefined).toEqual(sent);
  },
);
