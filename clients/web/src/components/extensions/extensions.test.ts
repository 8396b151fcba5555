import { expect, test } from 'vitest';
import type { EnvVarSchemaEntry } from '@/lib/extensions/market-client.ts';
import type { EnvVars } from '@/lib/extensions/repository-mcp-client.ts';
import type { SkillRegistry } from '@/lib/extensions/skill-registry-client.ts';
import { type CustomServerForm, EMPTY_SERVER, serverToInstall } from './add/custom-server.ts';
import {
  changedVariables,
  isComplete,
  newRow,
  rowsOf,
  templateVariables,
  variablesOf,
} from './env-var-rows.ts';
import { commandLine, templateSourceLabel } from './extension-texts.ts';
import { EMPTY_REGISTRY, registryToCreate, toggleAgent } from './settings/new-registry.ts';
import { accessLabel, disabledRegistries, splitRegistries } from './settings/registry-looks.ts';

test('rows become variables: trimmed, without nameless rows, and the later of two with the same name', () => {
  const rows = [
    ...rowsOf({ TOKEN: 'old' }),
    newRow({ key: ' PORT ', value: ' 1 ' }),
    newRow({ key: ' ', value: 'x' }),
    newRow({ key: 'EMPTY', value: '' }),
    newRow({ key: 'TOKEN', value: 'new' }),
  ];
  expect(variablesOf(rows)).toEqual({ TOKEN: 'new', PORT: '1', EMPTY: '' });
  expect(variablesOf([])).toEqual({});
});

test('two users edit the variables of one server: each keeps their changes', () => {
  const opened = rowsOf({ TOKEN: 'a', PORT: '1', HOST: 'x' });
  const edited = [...opened.filter(({ key }) => key !== 'HOST'), newRow({ key: 'MINE', value: 'm' })];
  const latest = { TOKEN: 'b', HOST: 'x', THEIRS: 't' };
  expect(changedVariables(latest, opened, edited)).toEqual({ TOKEN: 'b', THEIRS: 't', MINE: 'm' });
  expect(changedVariables({ TOKEN: 'a' }, rowsOf({ TOKEN: 'a' }), [])).toEqual({});
});

test('a template can be installed once its required variables hold more than blanks', () => {
  const schema = [
    { name: 'A', required: true },
    { name: 'B', required: false },
  ] as EnvVarSchemaEntry[];
  const typed: EnvVars[] = [{ B: 'y' }, { A: '  ' }, { A: 'x' }];
  expect(typed.map((values) => isComplete(schema, values))).toEqual([false, false, true]);
  expect(templateVariables(schema, { A: ' x ', B: ' ' })).toEqual({ A: 'x' });
  expect(templateVariables(schema, { B: '' })).toBeUndefined();
});

test('of a server described by hand only what belongs to its transport is sent', () => {
  const form: CustomServerForm = {
    ...EMPTY_SERVER,
    name: ' Tides ',
    slug: 'tides',
    command: ' run ',
    args: '  -y   pkg ',
    httpUrl: 'https://tides',
  };
  expect(serverToInstall(form, 'org')).toEqual({
    name: 'Tides',
    slug: 'tides',
    transportType: 'stdio',
    command: 'run',
    args: ['-y', 'pkg'],
    scope: 'org',
  });
  expect(serverToInstall({ ...form, transport: 'sse' }, 'user')).toEqual({
    name: 'Tides',
    slug: 'tides',
    transportType: 'sse',
    httpUrl: 'https://tides',
    scope: 'user',
  });
});

test('texts for commands and sources', () => {
  expect([commandLine('run', ['-y', 'pkg']), commandLine('run', null), commandLine('', ['x'])]).toEqual([
    'run -y pkg',
    'run',
    '',
  ]);
  const labels = [undefined, '', 'registry', 'mirror'].map((source) =>
    templateSourceLabel(source, (key) => key),
  );
  expect(labels.map((label) => label.split('.').at(-1))).toEqual([
    'sourceBuiltIn',
    'sourceBuiltIn',
    'sourceRegistry',
    'mirror',
  ]);
});

test('registries: their owner, the disabled ones, their access', () => {
  const registries = [
    { id: 1, organization_id: null },
    { id: 2, organization_id: 0 },
  ] as SkillRegistry[];
  const { platform, own } = splitRegistries(registries);
  expect([platform, own].map((list) => list.map(({ id }) => id))).toEqual([[1], [2]]);
  const override = { id: 9, organization_id: 3, created_at: '', updated_at: '' };
  const overrides = [
    { ...override, registry_id: 1, is_disabled: false },
    { ...override, registry_id: 4, is_disabled: true },
  ];
  expect([...disabledRegistries(overrides)]).toEqual([4]);
  expect(['', 'none', 'gitlab_pat'].map(accessLabel)).toEqual([undefined, undefined, 'GITLAB PAT']);
});

test('a new registry is sent without its empty fields', () => {
  const form = {
    ...EMPTY_REGISTRY,
    repositoryUrl: ' https://h/skills ',
    agents: toggleAgent(['claude-code'], 'claude-code'),
  };
  expect(JSON.parse(JSON.stringify(registryToCreate(form)))).toEqual({ repositoryUrl: 'https://h/skills' });
  const isPrivate = {
    ...form,
    agents: toggleAgent(['aider'], 'codex-cli'),
    authType: 'ssh_key',
    credential: ' key ',
  };
  expect(registryToCreate(isPrivate)).toMatchObject({
    compatibleAgents: ['aider', 'codex-cli'],
    authType: 'ssh_key',
    authCredential: 'key',
  });
  const [begin, end] = ['-----BEGIN OPENSSH PRIVATE KEY-----', '-----END OPENSSH PRIVATE KEY-----'];
  const pasted = registryToCreate({ ...isPrivate, credential: ` ${begin}\r\nb3Bl\r\n${end}` });
  expect(pasted.authCredential).toBe(`${begin}\nb3Bl\n${end}\n`);
});
