// The repositories of the demonstration organisation, with branches, merge requests and webhooks in every state.
import { create } from '@bufbuild/protobuf';
import {
  BranchSchema,
  MergeRequestSchema,
  RepositorySchema,
  RepositoryWebhookConfigSchema,
} from '@corvantile/schema/repository';
import type { Backend } from '../backend.ts';
import { newSecret } from '../frame/sessions.ts';
import { mergeRequests, repositories } from '../records/repositories.ts';
import type { DemoWorld } from './demo-world.ts';

/**
 * A field left out has a meaning: no webhook leaves the repository without a webhook
 * configuration, no isPrivate makes it visible to the organisation, and no mergeRequests adds
 * none.
 */
interface Example {
  name: string;
  /**
   * Becomes ticketPrefix, by which seedTickets finds the repository of a ticket. An empty prefix
   * is skipped there, so such a repository gets no demonstration tickets.
   */
  prefix: string;
  provider: 'github' | 'gitlab' | 'generic';
  host: string;
  branches: string[];
  webhook?: 'active' | 'by hand';
  isPrivate?: boolean;
  /**
   * A title that opens with a ticket key, such as "WEB-7: ", is read again by seedTickets, which
   * links the merge request to that ticket. A title without a key stays unlinked.
   */
  mergeRequests?: [title: string, branch: string, state: string, pipeline: string][];
}

/**
 * The position of an entry counts: it sets the external id and both dates, so a new entry in the
 * middle shifts those of all that follow. The keys in the titles have to agree with the numbers
 * that the order of ROWS in the ticket seed produces.
 */
const EXAMPLES: Example[] = [
  {
    name: 'booking-web',
    prefix: 'WEB',
    provider: 'github',
    host: 'https://github.com',
    branches: ['main', 'release/24', 'web-7-seat-map', 'web-11-timetable-cache'],
    webhook: 'active',
    mergeRequests: [
      ['WEB-7: Draw the deck plan from the ship’s own data', 'web-7-seat-map', 'opened', 'running'],
      ['WEB-11: Keep timetables for offline use', 'web-11-timetable-cache', 'opened', 'success'],
      ['WEB-3: Round fares once, at the end', 'web-3-fares', 'merged', 'success'],
      ['Try the new bundler', 'try-bundler', 'closed', 'failed'],
    ],
  },
  {
    name: 'fares-api',
    prefix: 'API',
    provider: 'github',
    host: 'https://github.com',
    branches: ['main', 'api-4-refunds', 'api-8-idempotency'],
    webhook: 'by hand',
    mergeRequests: [
      ['API-4: Refund to the card that paid', 'api-4-refunds', 'opened', 'failed'],
      ['API-2: One currency a booking', 'api-2-currency', 'merged', 'success'],
    ],
  },
  {
    name: 'crew-app',
    prefix: 'APP',
    provider: 'gitlab',
    host: 'https://gitlab.com',
    branches: ['main', 'app-2-scanner'],
    mergeRequests: [['APP-2: Scan tickets without a network', 'app-2-scanner', 'opened', 'success']],
  },
  {
    name: 'quay-infra',
    prefix: 'OPS',
    provider: 'generic',
    host: 'https://git.harbor.example',
    branches: ['main'],
  },
  {
    name: 'mira-notes',
    prefix: '',
    provider: 'github',
    host: 'https://github.com',
    branches: ['main'],
    isPrivate: true,
  },
];

/**
 * Has to run before seedTickets, which looks up repositories by their prefix and goes through the
 * merge requests stored here.
 */
export function seedRepositories({ store, address }: Backend, world: DemoWorld): void {
  const { org, owner, otherOrg, colleague, minutesAgo } = world;
  for (const [index, example] of EXAMPLES.entries()) {
    const slug = `harbor-labs/${example.name}`;
    // minutesAgo counts in minutes and 1440 minutes are a day, so the five entries are 180, 160,
    // 140, 120 and 100 days old.
    const createdAt = minutesAgo((180 - index * 20) * 1440);
    const message = create(RepositorySchema, {
      organizationId: org.id,
      providerType: example.provider,
      providerBaseUrl: example.host,
      httpCloneUrl: `${example.host}/${slug}.git`,
      sshCloneUrl: `git@${new URL(example.host).host}:${slug}.git`,
      externalId: String(48_210 + index),
      name: example.name,
      slug,
      defaultBranch: 'main',
      ticketPrefix: example.prefix,
      visibility: example.isPrivate ? 'private' : 'organization',
      importedByUserId: owner.id,
      isActive: true,
      createdAt,
      updatedAt: minutesAgo(index * 700 + 40),
    });
    // The branches replace the empty list that the message brings along, so they must come after
    // the spread. The stored record carries the id that the webhook and the merge requests below
    // refer to.
    const repository = repositories(store).add({
      ...message,
      branches: example.branches.map((name) =>
        create(BranchSchema, { name, isDefault: name === 'main', isProtected: name === 'main' }),
      ),
    });
    // A second step, because the id and the address of the webhook contain the id that the
    // repository has only once it is stored. 'by hand' gives an inactive webhook with an error
    // text, 'active' one with an empty text.
    if (example.webhook) {
      repositories(store).change(repository.id, {
        webhookSecret: newSecret(),
        webhookConfig: create(RepositoryWebhookConfigSchema, {
          id: `hook-${repository.id}`,
          url: `${address}/webhooks/repositories/${repository.id}`,
          events: ['merge_request', 'pipeline'],
          isActive: example.webhook === 'active',
          needsManualSetup: example.webhook === 'by hand',
          lastError:
            example.webhook === 'by hand'
              ? 'The connection may not register webhooks for this repository'
              : '',
          createdAt,
        }),
      });
    }
    // Counting starts again at 0 for each repository, so booking-web and fares-api both have a
    // merge request 140. The number identifies one only together with its repository.
    for (const [number, [title, sourceBranch, state, pipelineStatus]] of (
      example.mergeRequests ?? []
    ).entries()) {
      const mrIid = 140 + number;
      // GitLab puts merge requests under another path than the rest: crew-app gets
      // /-/merge_requests/140, booking-web /pull/140.
      const mrUrl = `${example.host}/${slug}/${example.provider === 'gitlab' ? '-/merge_requests' : 'pull'}/${mrIid}`;
      // No ticketId yet, since the tickets are looked up by the key in the title once they exist.
      mergeRequests(store).add({
        ...create(MergeRequestSchema, {
          mrIid,
          title,
          state,
          mrUrl,
          sourceBranch,
          targetBranch: 'main',
          pipelineStatus,
          pipelineUrl: `${mrUrl}/checks`,
        }),
        repositoryId: repository.id,
      });
    }
  }
  // Belongs to the other organisation. Its prefix SITE is the one that the two tickets of that
  // organisation in seedTickets ask for.
  const paper = create(RepositorySchema, {
    organizationId: otherOrg.id,
    providerType: 'github',
    providerBaseUrl: 'https://github.com',
    httpCloneUrl: 'https://github.com/paper-boats/site.git',
    name: 'site',
    slug: 'paper-boats/site',
    defaultBranch: 'main',
    ticketPrefix: 'SITE',
    visibility: 'organization',
    importedByUserId: colleague.id,
    isActive: true,
    createdAt: minutesAgo(40 * 1440),
    updatedAt: minutesAgo(3 * 1440),
  });
  repositories(store).add({
    ...paper,
    branches: [create(BranchSchema, { name: 'main', isDefault: true, isProtected: true })],
  });
}
