/*
 * Checks the plain functions behind the repository pages without rendering a component: filtering
 * the list, building addresses, deriving a webhook's state with its choices, and moving through
 * the import wizard. Hand-made objects go straight into the functions and the results are
 * compared, so no test relies on another. The import test is a chain: the state that comes from
 * picking a repository is turned into a creation request, then stepped back, then finished by
 * hand.
 */
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import { expect, test } from 'vitest';
import type { ProviderRepository } from '@/lib/repositories/provider-client.ts';
import {
  createInitialState,
  hasNextPage,
  type ImportForm,
  pickRepository,
  repositoryToCreate,
  stepBack,
} from './import/import-wizard.ts';
import { listedRepositories, providerPage } from './repository-list.ts';
import { getProviderWebhookSettingsUrl, webhookChoices, webhookState } from './webhook/webhook-state.ts';

/**
 * This is a cast, not a check. A field left out is undefined at run time although the type
 * promises it, so each test must supply what the tested function reads.
 */
const repository = (fields: Partial<CachedRepository>) => fields as CachedRepository;
/**
 * Fills the gaps from the real initial state, so a partial step result becomes a complete form.
 */
const wizard = (fields: Partial<ImportForm>): ImportForm => ({ ...createInitialState(), ...fields });

test('the list narrows by name or path, and by the kind of host', () => {
  const list = [
    repository({ name: 'my-api', slug: 'org/one', provider_type: 'github' }),
    repository({ name: 'gate', slug: 'org/API-gateway', provider_type: 'gitlab' }),
    repository({ name: 'docs', slug: 'org/docs', provider_type: 'generic' }),
  ];
  const names = (search: string, provider: 'all' | 'github' | 'gitlab') =>
    listedRepositories(list, search, provider).map(({ name }) => name);
  // 'Api' finds 'my-api' by its name and 'org/API-gateway' by its path, so neither side's letter
  // case counts.
  expect(names('Api', 'all')).toEqual(['my-api', 'gate']);
  expect(names('api', 'gitlab')).toEqual(['gate']);
  expect(names('', 'all')).toHaveLength(3);
  const at = (provider_base_url: string) => providerPage({ provider_base_url, slug: 'org/one' });
  // One slash at the end of the base address must not be doubled before the path.
  expect([at('https://x'), at('https://x/')]).toEqual(['https://x/org/one', 'https://x/org/one']);
});

test.each([
  // registered, active, by hand
  [true, true, false, 'registered', 'reregister', true],
  [true, true, true, 'needsManualSetup', 'tryAgain', true],
  [false, false, true, 'needsManualSetup', 'tryAgain', true],
  [true, false, false, 'notRegistered', 'register', true],
  [false, false, false, 'notRegistered', 'register', false],
])(
  'a webhook registered: %s, active: %s, by hand: %s is %s',
  (registered, is_active, needs_manual_setup, state, register, canDelete) => {
    const flags = { registered, is_active, needs_manual_setup };
    expect(webhookState(flags)).toBe(state);
    expect(webhookChoices(flags)).toEqual({
      register,
      markConfigured: needs_manual_setup,
      delete: canDelete,
    });
  },
);

test('the address of the webhook settings at each hosting service', () => {
  const page = (provider_type: string, provider_base_url = 'https://b') =>
    getProviderWebhookSettingsUrl({ provider_type, provider_base_url, slug: 'group/app' });
  // A service without a known settings path gets the repository's own page, and a GitHub
  // repository without a base address gets the public one.
  expect([page('gitlab'), page('generic'), page('github', '')]).toEqual([
    'https://b/group/app/-/hooks',
    'https://b/group/app',
    'https://github.com/group/app/settings/hooks',
  ]);
});

test('a picked repository is created with the id of its hosting service', () => {
  const picked = {
    id: '48210',
    name: 'app',
    slug: 'org/app',
    default_branch: '',
    http_clone_url: 'https://h/app',
    ssh_clone_url: 'git@h:app',
  };
  // It has the same path as the picked one, and its ticket prefix is expected to be taken over.
  const known = repository({ slug: 'org/app', ticket_prefix: 'APP' });
  const state = wizard(pickRepository(picked as ProviderRepository, undefined, [known]));
  expect(state).toMatchObject({ step: 'confirm', ticketPrefix: 'APP', manualDefaultBranch: 'main' });
  expect(repositoryToCreate(state)).toMatchObject({
    external_id: '48210',
    ssh_clone_url: 'git@h:app',
    default_branch: 'main',
  });
  expect(stepBack(state)).toEqual({ step: 'browse' });

  // Back to the start and on by hand: only the texts stay.
  const byHand = {
    ...state,
    ...stepBack({ ...state, step: 'browse' }),
    manualSlug: 'org/my_project.app',
    ticketPrefix: '',
  };
  const created = repositoryToCreate(byHand);
  // Typed in by hand, the repository has no id from a service, so the id comes from the path: the
  // slash, the underscore and the dot each become a hyphen.
  expect(created.external_id).toBe('org-my-project-app');
  expect([created.ssh_clone_url, created.ticket_prefix]).toEqual([undefined, undefined]);
});

test('there is a next page only when the last one is not on show', () => {
  const full = Array.from({ length: 20 }, () => ({}) as ProviderRepository);
  expect(hasNextPage({ repositories: full, total: 32, page: 1 })).toBe(true);
  // Page 2 ends at 40 of 40, so a full page alone doesn't mean that another follows.
  expect(hasNextPage({ repositories: full, total: 40, page: 2 })).toBe(false);
  expect(hasNextPage({ repositories: full.slice(1), total: 19, page: 1 })).toBe(false);
});
