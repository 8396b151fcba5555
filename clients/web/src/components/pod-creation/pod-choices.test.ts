// @vitest-environment jsdom
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { afterEach, expect, test } from 'vitest';
import type { AgentRecord, ConfigField } from '@/lib/agents/agent-client.ts';
import { ticketPromptGenerator } from './create-pod-config.ts';
import { usePodCreationStore } from './last-choices.ts';
import { modeFor, supportedModesOf, validatePodChoices } from './pod-choices.ts';
import { estimateWorkspaceTerminalSize } from './terminal-size.ts';
import { changeConfig, initialConfig } from './use-config-options.ts';
import { type EnvBundleEntry, preferredCredential, preferredRuntimeBundles } from './use-env-bundles.ts';
import { agentsOfRunners } from './use-pod-creation-data.ts';

/**
 * Kept from before the tests, since they overwrite the size of the shared window.
 */
const { innerWidth, innerHeight } = window;
afterEach(() => Object.assign(window, { innerWidth, innerHeight }));

// From 1440 to 1920 pixels the columns grow by 57, a rate that would give 418 at 3840, but 300 are
// expected there. The pair 768 and 767 lies on both sides of a change of layout: one pixel less
// gives 89 columns instead of 53.
test.each([
  [1440, 900, 133, 34],
  [1920, 1080, 190, 41],
  [3840, 2160, 300, 83],
  [768, 1024, 53, 39],
  [767, 1024, 89, 34],
  [390, 844, 44, 27],
])('a window of %i × %i is taken for a terminal of %i × %i', (width, height, cols, rows) => {
  Object.assign(window, { innerWidth: width, innerHeight: height });
  expect(estimateWorkspaceTerminalSize()).toEqual({ cols, rows });
});

// Each case overrides the valid agent below. A blank branch counts as missing, but " main" is not
// trimmed and is therefore invalid. The characters are checked even without a repository.
test.each([
  [{ agentSlug: null, repositoryId: null, branch: '' }, { agent: 'Please select an agent' }],
  [{ repositoryId: 1, branch: ' ' }, { branch: 'Branch name is recommended when using a repository' }],
  [{ repositoryId: 1, branch: ' main' }, { branch: 'Branch name contains invalid characters' }],
  [{ repositoryId: null, branch: 'a\nPROMPT' }, { branch: 'Branch name contains invalid characters' }],
  [{ repositoryId: 1, branch: 'fix/a_b-1.2' }, {}],
])('checks %j', (choices, errors) => {
  expect(validatePodChoices({ agentSlug: 'aider', ...choices })).toEqual(errors);
});

test('an agent decides the modes, and the mode stays where it can', () => {
  // The modes may come as one text: it is split at the commas, trimmed, and the empty last part is
  // dropped.
  expect(supportedModesOf({ supported_modes: 'pty, acp ,' })).toEqual(['pty', 'acp']);
  // An empty list means the terminal, so there is always a mode to choose.
  expect(supportedModesOf({ supported_modes: [] })).toEqual(['pty']);
  const agent = (...supported_modes: string[]) => ({ supported_modes }) as AgentRecord;
  // The current mode is kept only if the agent supports it. Without an agent it falls back to the
  // terminal.
  expect(modeFor(agent('acp'), 'pty')).toBe('acp');
  expect(modeFor(agent('pty', 'acp'), 'acp')).toBe('acp');
  expect(modeFor(undefined, 'acp')).toBe('pty');
});

test('a runner offers its own agents, and without one any runner does', () => {
  const agents = ['a', 'b', 'c'].map((slug) => ({ slug }) as AgentRecord);
  const runner = (...available_agents: string[]) => ({ available_agents }) as CachedRunner;
  // `silent` has no list of agents at all, unlike a runner with an empty one.
  const [one, other, silent] = [runner('c'), runner('a'), {} as CachedRunner];
  const offered = (selected: CachedRunner | null, runners = [one, other, silent]) =>
    agentsOfRunners(agents, runners, selected).map(({ slug }) => slug);
  // "b" is missing because no runner has it. The order is that of the agents, although the runner
  // with "c" comes first.
  expect(offered(null)).toEqual(['a', 'c']);
  expect(offered(other)).toEqual(['a']);
  // A selected runner that names no agents does not empty the list: the agents of all runners are
  // offered instead.
  expect(offered(silent)).toEqual(['a', 'c']);
  expect(offered(null, [silent])).toEqual([]);
});

test('bundles: those used last, else the primary ones', () => {
  const bundles = [
    { name: 'one', kind_primary: false },
    { name: 'two', kind_primary: true },
    { name: 'three', kind_primary: false },
  ] as EnvBundleEntry[];
  // "gone" no longer exists, so the primary "two" takes its place.
  expect([preferredCredential(bundles, 'one'), preferredCredential(bundles, 'gone')]).toEqual(['one', 'two']);
  // The order is that of the remembered names, not of the bundles, because it is the order of
  // merging. The primary ones are used only if none of the names is left.
  expect(preferredRuntimeBundles(bundles, ['three', 'gone', 'one'])).toEqual(['three', 'one']);
  expect(preferredRuntimeBundles(bundles, ['gone'])).toEqual(['two']);
});

test('the choice of a model follows the list of models', () => {
  const schema: ConfigField[] = [
    { name: 'fast', type: 'boolean', default: false },
    { name: 'models', type: 'model_list', default: [] },
  ];
  // The stored `unknown` is dropped, as the schema has no such field. The field "model" is not in
  // the schema either: it is derived from the list and added at the end.
  const config = { key: '', ...initialConfig(schema, { fast: true, models: ['a', 'b'], unknown: 1 }) };
  expect(config.values).toEqual({ fast: true, models: ['a', 'b'] });
  expect(config.fields.at(-1)).toMatchObject({ name: 'model', options: [{ value: 'a' }, { value: 'b' }] });

  const chosen = changeConfig(config, 'model', 'b');
  const shorter = changeConfig(chosen, 'models', ['a']);
  // "b" is not in the shorter list, so the choice is emptied rather than left pointing at a
  // missing model.
  expect(shorter.values.model).toBe('');
  // The derived field is replaced; adding it again on each change would show it twice.
  expect(shorter.fields.filter((field) => field.name === 'model')).toHaveLength(1);
  // `toBe` asks for the same array: an empty list of models leaves the fields untouched.
  expect(changeConfig(chosen, 'models', []).fields).toBe(chosen.fields);
});

test('the prompt of a ticket quotes 500 characters of its description', () => {
  const prompt = (length: number) =>
    ticketPromptGenerator({
      ticket: { id: 1, slug: 'WEB-7', title: 'Map', description: 'x'.repeat(length) },
    });
  // Without a description the heading is left out too.
  expect(prompt(0)).toBe('Work on ticket WEB-7: Map');
  expect(prompt(500)).toBe(`Work on ticket WEB-7: Map\n\nTicket Description:\n${'x'.repeat(500)}`);
  // 501 characters are cut to 500 and marked with dots, while exactly 500 stay unmarked.
  expect(prompt(501)).toBe(`${prompt(500)}...`);
});

test('choices stored by an older version keep the fields that are still valid', async () => {
  const state = {
    lastAgentSlug: 'aider',
    lastRepositoryId: 5,
    lastBranchName: 'main',
    lastBundleName: 'old',
  };
  // Version 2 is below the store's 3, so reading it runs the migration.
  localStorage.setItem('corvantile-pod-creation', JSON.stringify({ state, version: 2 }));
  await usePodCreationStore.persist.rehydrate();
  // The old `lastBundleName` is gone and the two new fields have their empty defaults. The
  // migrated state is also written back, under the new version.
  expect(JSON.parse(localStorage.getItem('corvantile-pod-creation')!)).toEqual({
    state: {
      lastAgentSlug: 'aider',
      lastRepositoryId: 5,
      lastCredentialName: '',
      lastRuntimeBundleNames: [],
      lastBranchName: 'main',
    },
    version: 3,
  });
});
