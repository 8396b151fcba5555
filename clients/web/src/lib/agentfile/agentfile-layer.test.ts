/*
 * Pins the exact text of a layer built from many choices and from defaults alone, runs the former
 * through the linter so that the writer's escaping and the checker's rules stay in agreement, and
 * checks that masking leaves other fields readable.
 */
import { expect, test } from 'vitest';
import { buildAgentfileLayer, maskSecrets } from './agentfile-layer.ts';
import { checkAgentfile } from './linter.ts';

test('choices become lines in a fixed order, and the linter finds nothing in them', () => {
  const layer = buildAgentfileLayer({
    interactionMode: 'acp',
    credentialBundleName: 'work',
    runtimeBundleNames: ['proxy', '', 'the "big" one'],
    prompt: 'Say "hi"\n\tto C:\\temp\\',
    configValues: {
      mcp_enabled: false,
      turns: 0,
      ratio: 0.5,
      models: ['a', 'b'],
      model: '',
      limit: null,
      absent: undefined,
    },
    repositorySlug: 'booking-web',
    branchName: 'main',
  });
  // The empty bundle name, the empty `model`, the null `limit` and the undefined `absent` leave no
  // line, whereas `false` and 0 do.
  expect(layer.split('\n')).toEqual([
    'MODE acp',
    'USE_ENV_BUNDLE "work"',
    'USE_ENV_BUNDLE "proxy"',
    'USE_ENV_BUNDLE "the \\"big\\" one"',
    'PROMPT "Say \\"hi\\"\\n\\tto C:\\\\temp\\\\"',
    'CONFIG mcp_enabled = false',
    'CONFIG turns = 0',
    'CONFIG ratio = 0.5',
    'CONFIG models = "a,b"',
    'REPO "booking-web"',
    'BRANCH "main"',
  ]);
  expect(checkAgentfile(layer)).toEqual([]);
});

test('a terminal pod without further choices needs no layer', () => {
  expect(buildAgentfileLayer({ interactionMode: 'pty', prompt: '', configValues: {} })).toBe('');
});

test('secret values show as bullets of the same length', () => {
  const layer = 'CONFIG api_key = "s=3 cret"\nCONFIG model = "opus"';
  const fields = [
    { name: 'api_key', type: 'secret' },
    { name: 'model', type: 'select' },
  ];
  // The quotes are masked too: eight characters and two quotes give ten bullets.
  expect(maskSecrets(layer, fields)).toBe('CONFIG api_key = ••••••••••\nCONFIG model = "opus"');
});
