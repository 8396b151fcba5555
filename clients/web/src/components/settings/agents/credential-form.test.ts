import { expect, test } from 'vitest';
import { getConfiguredKeys } from '@/lib/agents/env-profiles.ts';
import {
  buildCredentialsPayload,
  type CredentialFormState,
  emptyFormState,
  initFormStateFromProfile,
} from './credential-form-state.ts';
import { getCredentialFormSpec } from './credential-forms.ts';
import { entryProblem, newEntry, pastedEntry } from './custom-env.ts';

const claude = {
  configured_fields: ['ANTHROPIC_AUTH_TOKEN', 'ANTHROPIC_BASE_URL'],
  configured_values: { ANTHROPIC_BASE_URL: 'https://models.example' },
};
const codex = {
  configured_fields: ['OPENAI_API_KEY', 'PROXY_KEY', 'PROXY_URL'],
  configured_values: { PROXY_URL: 'https://proxy.example' },
};

type Change = (state: CredentialFormState) => Partial<CredentialFormState>;
const typed =
  (values: Record<string, string>): Change =>
  (state) => ({ values: { ...state.values, ...values } });
const row =
  (key: string, fields: object): Change =>
  ({ customEnv }) => ({
    customEnv: customEnv.map((entry) => (entry.key === key ? { ...entry, ...fields } : entry)),
  });

test.each<[string, string, typeof claude | typeof codex, Change, Record<string, string>]>([
  ['nothing', 'claude-code', claude, () => ({}), {}],
  [
    'another address',
    'claude-code',
    claude,
    typed({ ANTHROPIC_BASE_URL: ' https://b ' }),
    { ANTHROPIC_BASE_URL: 'https://b' },
  ],
  [
    'the address emptied',
    'claude-code',
    claude,
    typed({ ANTHROPIC_BASE_URL: '' }),
    { ANTHROPIC_BASE_URL: '' },
  ],
  [
    'a key in place of the token',
    'claude-code',
    claude,
    (state) => ({
      ...typed({ ANTHROPIC_API_KEY: ' sk \n' })(state),
      selectedOneOf: { anthropic_auth: 'ANTHROPIC_API_KEY' },
    }),
    { ANTHROPIC_API_KEY: 'sk', ANTHROPIC_AUTH_TOKEN: '' },
  ],
  [
    'the other way without a value',
    'claude-code',
    claude,
    () => ({ selectedOneOf: { anthropic_auth: 'ANTHROPIC_API_KEY' } }),
    {},
  ],
  [
    'a secret removed, whatever was typed before',
    'codex-cli',
    codex,
    (state) => ({ ...typed({ OPENAI_API_KEY: 'sk' })(state), removedKeys: ['OPENAI_API_KEY'] }),
    { OPENAI_API_KEY: '' },
  ],
  [
    'no custom variable left',
    'codex-cli',
    codex,
    () => ({ customEnv: [] }),
    { PROXY_KEY: '', PROXY_URL: '' },
  ],
  ['a shown custom value emptied', 'codex-cli', codex, row('PROXY_URL', { value: '' }), { PROXY_URL: '' }],
  [
    'a custom variable renamed',
    'codex-cli',
    codex,
    row('PROXY_KEY', { key: ' GATE_KEY ', value: 'again' }),
    { GATE_KEY: 'again', PROXY_KEY: '' },
  ],
])('an edit with %s sends just that', (_what, agentSlug, profile, change, payload) => {
  const spec = getCredentialFormSpec(agentSlug);
  const state = initFormStateFromProfile(spec, profile);
  const changed = { ...state, ...change(state) };
  expect(buildCredentialsPayload(spec, changed, getConfiguredKeys(profile))).toEqual(payload);
});

test('the form begins with the stored way to sign in, and never with a secret', () => {
  const spec = getCredentialFormSpec('claude-code');
  const state = initFormStateFromProfile(spec, claude);
  expect(state.selectedOneOf).toEqual({ anthropic_auth: 'ANTHROPIC_AUTH_TOKEN' });
  expect(state.values).toEqual({ ANTHROPIC_BASE_URL: 'https://models.example' });
  expect(buildCredentialsPayload(spec, emptyFormState(spec), [])).toEqual({});
});

const declared = new Set(['OPENAI_API_KEY']);
test.each([
  [{ key: '  ' }, undefined],
  [{ key: ' XAI_API_KEY ' }, 'keyDuplicate'],
  [{ key: '1ST' }, 'keyInvalid'],
  [{ key: 'A B' }, 'keyInvalid'],
  [{ key: 'OPENAI_API_KEY' }, 'keyConflict'],
  [{ key: 'NEW_NAME', storedKey: 'OLD_NAME' }, 'valueNeeded'],
  [{ key: 'NEW_NAME', storedKey: 'OLD_NAME', value: 'again' }, undefined],
  [{ key: 'OLD_NAME', storedKey: 'OLD_NAME' }, undefined],
])('a variable like %o: %s', (fields, problem) => {
  const entry = newEntry(fields);
  expect(entryProblem(entry, declared, [newEntry({ key: 'XAI_API_KEY' }), entry])).toBe(problem);
});

test('pasted names become upper case, like the variables of agents', () => {
  expect(pastedEntry({ key: 'b', value: 'x' })).toMatchObject({ key: 'B', value: 'x' });
});
