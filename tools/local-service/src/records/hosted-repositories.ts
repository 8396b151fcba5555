// What a git hosting service would list for somebody. None is asked: the lists are made up, long enough to page.
import { create } from '@bufbuild/protobuf';
import { type ProviderRepository, ProviderRepositorySchema } from '@corvantile/schema/user_credential';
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
