// The state and the rules of the import dialog, as plain functions.
import type { CachedRepository } from '@corvantile/state/repository/repository-records.ts';
import type { ProviderRepository, RepositoryProviderRecord } from '@/lib/repositories/provider-client.ts';
import type { CreateRepositoryInput } from '@/lib/repositories/repository-client.ts';

export type WizardStep = 'source' | 'browse' | 'manual' | 'confirm';

export const REPOSITORIES_PER_PAGE = 20;
const DEFAULT_BRANCH = 'main';

/** In the order of the form. A service of another kind has no address of its own. */
export const PROVIDER_TYPES = [
  { type: 'github', label: 'GitHub', baseUrl: 'https://github.com' },
  { type: 'gitlab', label: 'GitLab', baseUrl: 'https://gitlab.com' },
  { type: 'gitee', label: 'Gitee', baseUrl: 'https://gitee.com' },
  { type: 'generic', label: undefined, baseUrl: '' },
] as const;

export const GITHUB = PROVIDER_TYPES[0];

export function presetBaseUrl(type: string): string {
  return PROVIDER_TYPES.find((provider) => provider.type === type)?.baseUrl ?? '';
}

/** What the user has typed and chosen. */
export interface ImportForm {
  step: WizardStep;
  /** The connection that is browsed. */
  selectedProvider?: RepositoryProviderRecord;
  selectedRepo?: ProviderRepository;
  search: string;
  // The repository to create, picked or entered by hand.
  manualProviderType: string;
  manualBaseURL: string;
  manualCloneURL: string;
  manualName: string;
  manualSlug: string;
  manualDefaultBranch: string;
  ticketPrefix: string;
  visibility: 'organization' | 'private';
}

export interface ImportWizardState extends ImportForm {
  providers: readonly RepositoryProviderRecord[];
  loadingProviders: boolean;
  /** The page of the provider's repositories on show. */
  repositories: readonly ProviderRepository[];
  /** From 1. */
  page: number;
  /** Of all pages. */
  total: number;
  loadingRepos: boolean;
  importing: boolean;
  /** What went wrong, by the step that says so. */
  errors: Partial<Record<WizardStep, string>>;
}

/** The form as the dialog opens with it. */
export const createInitialState = (): ImportForm => ({
  step: 'source',
  search: '',
  manualProviderType: GITHUB.type,
  manualBaseURL: GITHUB.baseUrl,
  manualCloneURL: '',
  manualName: '',
  manualSlug: '',
  manualDefaultBranch: DEFAULT_BRANCH,
  ticketPrefix: '',
  visibility: 'organization',
});

/** Whether a connection can list repositories. */
export function canBrowse({ is_active, has_identity, has_bot_token }: RepositoryProviderRecord): boolean {
  return is_active && (has_identity || has_bot_token);
}

export function hasNextPage({
  page,
  repositories,
  total,
}: Pick<ImportWizardState, 'page' | 'repositories' | 'total'>): boolean {
  return repositories.length >= REPOSITORIES_PER_PAGE && (!total || page * REPOSITORIES_PER_PAGE < total);
}

/** A repository that the organisation has already keeps its ticket prefix. */
export function pickRepository(
  repository: ProviderRepository,
  provider: RepositoryProviderRecord | undefined,
  existing: readonly CachedRepository[],
): Partial<ImportForm> {
  const known = existing.find(
    ({ http_clone_url, slug }) => http_clone_url === repository.http_clone_url || slug === repository.slug,
  );
  return {
    step: 'confirm',
    selectedRepo: repository,
    manualName: repository.name,
    manualSlug: repository.slug,
    manualDefaultBranch: repository.default_branch || DEFAULT_BRANCH,
    manualCloneURL: repository.http_clone_url,
    manualProviderType: provider?.provider_type ?? GITHUB.type,
    manualBaseURL: provider?.base_url ?? GITHUB.baseUrl,
    ticketPrefix: known?.ticket_prefix ?? '',
  };
}

export function isManualEntryComplete(state: ImportForm): boolean {
  return Boolean(state.manualCloneURL && state.manualName && state.manualSlug);
}

/** Goes back one step and clears what was chosen since. */
export function stepBack(state: ImportForm): Partial<ImportForm> {
  if (state.step === 'confirm') return { step: state.selectedRepo ? 'browse' : 'manual' };
  if (state.step === 'manual') return { step: 'source' };
  return { step: 'source', selectedProvider: undefined, selectedRepo: undefined };
}

export function repositoryToCreate(state: ImportForm): CreateRepositoryInput {
  const { selectedRepo } = state;
  return {
    provider_type: state.manualProviderType,
    provider_base_url: state.manualBaseURL,
    http_clone_url: selectedRepo?.http_clone_url || state.manualCloneURL || undefined,
    ssh_clone_url: selectedRepo?.ssh_clone_url || undefined,
    external_id: selectedRepo?.id || state.manualSlug.replace(/[^A-Za-z0-9]/g, '-'),
    name: state.manualName,
    slug: state.manualSlug,
    default_branch: state.manualDefaultBranch || DEFAULT_BRANCH,
    ticket_prefix: state.ticketPrefix || undefined,
    visibility: state.visibility,
  };
}
