// The repositories that a git hosting service would list for a user. No such service is called: the lists are made up,
// long enough to page.
import { create } from '@bufbuild/protobuf';
import { type ProviderRepository, ProviderRepositorySchema } from '@corvantile/schema/user_credential';
import { invalid, problem } from '../frame/problem.ts';
import type { RepositoryProviderRecord } from './repository-providers.ts';

const NAMES =
  'booking-web fares-api crew-app quay-infra design-tokens port-cameras tide-tables ship-registry gate-scanner ' +
  'loyalty-cards route-planner weather-feed cargo-manifest crane-scheduler berth-board pilot-log signal-flags ' +
  'customs-forms harbor-docs shift-roster invoice-printer parking-meter lost-and-found wave-simulator ' +
  'chart-tiles radio-archive buoy-sensors ferry-bot dock-lights status-page load-tests hiring-task';

export function hostedRepositories(provider: RepositoryProviderRecord, search = ''): ProviderRepository[] {
  const wanted = search.trim().toLowerCase();
  return NAMES.split(' ')
    .map((name, index) => {
      const slug = `harbor-labs/${name}`;
      const webUrl = `${provider.baseUrl}/${slug}`;
      return create(ProviderRepositorySchema, {
        id: String(48_210 + index),
        name,
        slug,
        description: index % 4 === 3 ? '' : `${name.replaceAll('-', ' ')} of Harbor Labs`,
        defaultBranch: index % 7 === 6 ? 'develop' : 'main',
        visibility: index % 3 === 0 ? 'public' : 'private',
        httpCloneUrl: `${webUrl}.git`,
        sshCloneUrl: `git@${URL.parse(provider.baseUrl)?.host}:${slug}.git`,
        webUrl,
      });
    })
    .filter(({ slug }) => slug.includes(wanted));
}

/** Whether the user has picked a repository from the list of one of these connections, and not typed its address. */
export function isPickedFrom(
  providers: readonly RepositoryProviderRecord[],
  { externalId, httpCloneUrl }: { externalId?: string; httpCloneUrl?: string },
): boolean {
  return providers
    .flatMap((provider) => hostedRepositories(provider))
    .some((hosted) => hosted.id === externalId && hosted.httpCloneUrl === httpCloneUrl);
}

/** Refuses what pods can't clone. The repository may also lie on this machine. */
export function checkCloneAddress(address: string): void {
  if (!/^file:\/\/\/./.test(address)) checkHosted(address, 'https://, ssh://, git@ or file:///');
}

/**
 * Refuses what is no address of a repository. No hosting service is called: an address with "missing" in it counts as
 * not found.
 */
export function checkHosted(address: string, beginnings = 'https://, ssh:// or git@'): void {
  if (!/^(https?:\/\/|ssh:\/\/|git@)[^\s/:-][^\s]*$/.test(address)) {
    throw invalid(`"${address}" is no address of a git repository. It begins with ${beginnings}.`);
  }
  if (address.includes('missing')) {
    throw invalid(`There is no repository at ${address}. Check the address, and whether it may be read.`);
  }
}

/** The hosting service would refuse a token that says so, to see what a refusal looks like. */
export function acceptsToken({ botToken }: RepositoryProviderRecord): boolean {
  return !/^(bad|wrong|invalid)/i.test(botToken);
}

/** Refuses what needs a token that the hosting service doesn't accept any more. */
export function checkToken(provider: RepositoryProviderRecord): void {
  if (acceptsToken(provider)) return;
  throw problem(
    'FAILED_PRECONDITION',
    `${provider.baseUrl} does not accept the token of “${provider.name}” any more. Enter a new one in your Git settings.`,
  );
}
