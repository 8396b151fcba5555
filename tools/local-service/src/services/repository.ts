// Repositories, their branches and merge requests, and the webhook by which a hosting service reports changes.
import { timingSafeEqual } from 'node:crypto';
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import type { HandlerContext } from '@connectrpc/connect';
import {
  type Branch,
  BranchSchema,
  MergeRequestSchema,
  type Repository,
  RepositorySchema,
  RepositoryService,
  RepositoryWebhookConfigSchema,
  type WebhookResultSchema,
} from '@corvantile/schema/repository';
import type { Backend, Service } from '../backend.ts';
import { holds } from '../frame/access.ts';
import { page } from '../frame/paging.ts';
import { invalid, problem } from '../frame/problem.ts';
import { newSecret } from '../frame/sessions.ts';
import type { WebRoute } from '../frame/web-route.ts';
import { acceptsToken, checkCloneAddress, isPickedFrom } from '../records/hosted-repositories.ts';
import { isFull, planOf } from '../records/plans.ts';
import { isLive, pods } from '../records/pods.ts';
import {
  type MergeRequestRecord,
  maySee,
  mergeRequests,
  type RepositoryRecord,
  repositories,
  visibleRepository,
} from '../records/repositories.ts';
import { repositoryProviders } from '../records/repository-providers.ts';
import { ticketBySlug, tickets } from '../records/tickets.ts';
import { seedRepositories } from '../seed/repositories.ts';

/**
 * The same list is stored with the webhook and shown with its secret, so both tell the user the
 * same events.
 */
const WEBHOOK_EVENTS = ['merge_request', 'pipeline'];

/**
 * Requests start from one of two helpers: `visible` for what any user who sees the repository may
 * do, `held` for what changes it or reveals the webhook secret. Creating and listing work on the
 * organization instead. Changes to a repository go through `change`. Hosting services don't use
 * these methods but the route in `web`, which hands their reports to `takeDelivery`.
 */
export const repositoryService: Service = {
  routes(router, backend) {
    const { store, access } = backend;
    const inOrg = (orgId: bigint) => repositories(store).filter((it) => it.organizationId === orgId);
    // Sets `updatedAt` after the given fields, so no caller can forget or override it. The type
    // leaves out `id`, which must stay as it is.
    const change = (id: bigint, fields: Partial<Omit<RepositoryRecord, 'id'>>) =>
      repositories(store).change(id, { ...fields, updatedAt: new Date().toISOString() });
    type OfRepository = { orgSlug: string; id: bigint };
    // Has the shape of a service method, so it also serves as `getRepository` unchanged.
    const visible = ({ orgSlug, id }: OfRepository, context: HandlerContext) => {
      const { org, user } = access.member(context, orgSlug);
      return visibleRepository(store, org.id, user.id, id);
    };
    /** The repository and the caller; refuses users who may not change it. */
    const held = ({ orgSlug, id }: OfRepository, context: HandlerContext) => {
      const { org, user, role } = access.member(context, orgSlug);
      const repository = visibleRepository(store, org.id, user.id, id);
      // The importer may change the repository whatever their role; others need to be admins.
      // Visibility is asked before this, so the role matters only for repositories that the user
      // can see.
      if (repository.importedByUserId !== user.id && !holds(role, 'admin')) {
        throw problem('ADMIN_REQUIRED', 'Only admins and the user who imported a repository may change it');
      }
      return { repository, user };
    };

    router.service(RepositoryService, {
      listRepositories(request, context) {
        const { org, user } = access.member(context, request.orgSlug);
        // Filtered before paging, so that pages are cut from the repositories this user may see.
        return page(
          inOrg(org.id).filter((repository) => maySee(store, user.id, repository)),
          request,
        );
      },

      getRepository: visible,

      createRepository(request, context) {
        const { org, user } = access.member(context, request.orgSlug);
        const name = request.name?.trim() ?? '';
        const slug = request.slug?.trim() ?? '';
        const cloneUrl = request.httpCloneUrl?.trim() ?? '';
        // One clone URL is enough, either http or ssh.
        if (!name || !slug || !(cloneUrl || request.sshCloneUrl)) {
          throw invalid('A repository needs a name, a path and a clone URL');
        }
        checkAddresses(request);
        // All repositories of the organization, including those that this user can't see: they
        // take up slugs and count towards the plan as well.
        const own = inOrg(org.id);
        // The test for a non-empty `cloneUrl` is needed because repositories with only an ssh
        // address store an empty one here. Without it, the second of them would count as a
        // duplicate of the first.
        if (own.some((it) => it.slug === slug || (cloneUrl && it.httpCloneUrl === cloneUrl))) {
          throw problem('ALREADY_EXISTS', `${slug} has been imported already`);
        }
        if (isFull(planOf(org).maxRepositories, own.length)) {
          throw problem('REPOSITORY_QUOTA_EXCEEDED', 'Your plan allows no further repository');
        }
        const now = new Date().toISOString();
        const defaultBranch = request.defaultBranch || 'main';
        // Any visibility other than "private" becomes "organization", and an absent provider type
        // becomes "generic". The prefix is checked while the message is built, before anything is
        // stored.
        const repository = create(RepositorySchema, {
          organizationId: org.id,
          name,
          slug,
          httpCloneUrl: cloneUrl,
          sshCloneUrl: request.sshCloneUrl,
          externalId: request.externalId,
          providerType: request.providerType || 'generic',
          providerBaseUrl: request.providerBaseUrl,
          defaultBranch,
          ticketPrefix: checkedPrefix(request.ticketPrefix),
          visibility: request.visibility === 'private' ? 'private' : 'organization',
          importedByUserId: user.id,
          isActive: true,
          createdAt: now,
          updatedAt: now,
        });
        // The default branch is the only one known at first. Others are added by
        // `syncRepositoryBranches`.
        const branches = [create(BranchSchema, { name: defaultBranch, isDefault: true, isProtected: true })];
        const connections = repositoryProviders(store).filter(({ userId }) => userId === user.id);
        // Records who typed the address in by hand. It stays undefined if the repository matches
        // one picked from the user's own connections.
        const addressEnteredBy = isPickedFrom(connections, repository) ? undefined : user.id;
        return repositories(store).add({ ...repository, branches, addressEnteredBy });
      },

      updateRepository(request, context) {
        const { repository, user } = held(request, context);
        // An absent name means no change, while a blank one is refused.
        if (request.name !== undefined && !request.name.trim()) throw invalid('A repository needs a name');
        checkAddresses(request);
        const httpCloneUrl = request.httpCloneUrl?.trim() ?? repository.httpCloneUrl;
        const sshCloneUrl = request.sshCloneUrl?.trim() ?? repository.sshCloneUrl;
        // Either address being different is enough to make the caller the one who entered it.
        // Otherwise the earlier entry stays, so renaming a repository doesn't alter who answers
        // for its address.
        const hasOtherAddress =
          httpCloneUrl !== repository.httpCloneUrl || sshCloneUrl !== repository.sshCloneUrl;
        // An empty default branch keeps the stored one because of `||`. `isActive: false` is kept
        // because of `??`, and an empty ticket prefix removes the old one.
        return change(repository.id, {
          name: request.name?.trim() ?? repository.name,
          defaultBranch: request.defaultBranch || repository.defaultBranch,
          ticketPrefix:
            request.ticketPrefix === undefined
              ? repository.ticketPrefix
              : checkedPrefix(request.ticketPrefix),
          isActive: request.isActive ?? repository.isActive,
          httpCloneUrl,
          sshCloneUrl,
          addressEnteredBy: hasOtherAddress ? user.id : repository.addressEnteredBy,
        });
      },

      deleteRepository(request, context) {
        const { repository } = held(request, context);
        repositories(store).remove(repository.id);
        // Merge requests go with their repository, since they are found only through its id.
        // Tickets outlive it and just lose the reference.
        mergeRequests(store).removeWhere(({ repositoryId }) => repositoryId === repository.id);
        for (const ticket of tickets(store).filter(({ repositoryId }) => repositoryId === repository.id)) {
          const { slug, status } = tickets(store).change(ticket.id, { repositoryId: undefined });
          // Sent for each ticket after its change, so that clients that reload it on the event
          // find it without the repository.
          backend.events.publish(ticket.orgId, 'ticket:updated', { slug, status });
        }
        return {};
      },

      listRepositoryBranches(request, context) {
        return { items: visible(request, context).branches };
      },

      syncRepositoryBranches(request, context) {
        const repository = visible(request, context);
        // The answer is taken from the changed record, so the client gets exactly the branches
        // that were stored.
        return { items: change(repository.id, { branches: branchesNow(backend, repository) }).branches };
      },

      listRepositoryMergeRequests(request, context) {
        const repository = visible(request, context);
        // An empty or absent branch or state doesn't narrow the result.
        const found = mergeRequests(store).filter(
          (candidate) =>
            candidate.repositoryId === repository.id &&
            (!request.branch || candidate.sourceBranch === request.branch) &&
            (!request.state || candidate.state === request.state),
        );
        // Reversed so that merge requests found last in the store come first.
        return page(found.reverse());
      },

      registerRepositoryWebhook(request, context) {
        const { repository, user } = held(request, context);
        // The webhook can be created at the hosting service only with the user's token for it.
        const byItself = repositoryProviders(store).find(
          (provider) =>
            provider.userId === user.id &&
            provider.isActive &&
            acceptsToken(provider) &&
            provider.providerType === repository.providerType &&
            provider.baseUrl === repository.providerBaseUrl,
        );
        // Registering again keeps the secret, so a webhook that was set up by hand with it goes on
        // being accepted. A new one is made only for a first registration or after
        // `deleteRepositoryWebhook`.
        const webhookSecret = repository.webhookSecret ?? newSecret();
        const url = webhookAddress(backend, repository);
        // Without a usable connection the webhook is stored as inactive and waiting for manual
        // setup. It leaves that state through `markRepositoryWebhookConfigured`, or through
        // registering again once a connection fits.
        change(repository.id, {
          webhookSecret,
          webhookConfig: create(RepositoryWebhookConfigSchema, {
            id: `hook-${repository.id}`,
            url,
            events: WEBHOOK_EVENTS,
            isActive: byItself !== undefined,
            needsManualSetup: !byItself,
            lastError: byItself ? '' : 'No connection to the hosting service allows this',
            createdAt: new Date().toISOString(),
          }),
        });
        const result: MessageInitShape<typeof WebhookResultSchema> = {
          repoId: repository.id,
          registered: byItself !== undefined,
          webhookId: `hook-${repository.id}`,
        };
        // Address and secret are handed out only if the user has to enter them at the hosting
        // service.
        return {
          result: byItself
            ? result
            : {
                ...result,
                needsManualSetup: true,
                manualWebhookUrl: url,
                manualWebhookSecret: webhookSecret,
              },
        };
      },

      deleteRepositoryWebhook(request, context) {
        const { repository } = held(request, context);
        // Both have to go: while a secret is stored, the route in `web` still takes deliveries.
        // Without it, they are answered with 404.
        change(repository.id, { webhookConfig: undefined, webhookSecret: undefined });
        return {};
      },

      getRepositoryWebhookStatus(request, context) {
        const repository = visible(request, context);
        const { webhookConfig } = repository;
        // An empty answer tells the client that no webhook is registered.
        if (!webhookConfig) return {};
        const { id, events, isActive, needsManualSetup, lastError, createdAt } = webhookConfig;
        // The address is worked out anew, not read from the stored config, so it follows the
        // address this service has now. `registeredAt` stays empty until the webhook is active,
        // and then gives the time of registration, not of activation.
        return {
          registered: isActive,
          webhookId: id,
          webhookUrl: webhookAddress(backend, repository),
          events,
          isActive,
          needsManualSetup,
          lastError,
          registeredAt: isActive ? createdAt : '',
        };
      },

      getRepositoryWebhookSecret(request, context) {
        // Uses `held` although it changes nothing, because whoever has the secret can send
        // deliveries for this repository.
        const { repository } = held(request, context);
        if (!repository.webhookSecret) throw problem('FAILED_PRECONDITION', 'Register the webhook first');
        return {
          webhookUrl: webhookAddress(backend, repository),
          webhookSecret: repository.webhookSecret,
          events: WEBHOOK_EVENTS,
        };
      },

      markRepositoryWebhookConfigured(request, context) {
        const { repository } = held(request, context);
        if (!repository.webhookConfig) throw problem('FAILED_PRECONDITION', 'Register the webhook first');
        // Spreads the stored config first, so that id, address, events and creation time survive
        // and only the state changes.
        change(repository.id, {
          webhookConfig: {
            ...repository.webhookConfig,
            isActive: true,
            needsManualSetup: false,
            lastError: '',
          },
        });
        return {};
      },
    });
  },

  // The route has no signed-in user. The caller identifies itself by the repository's secret in
  // the `x-webhook-token` header.
  web(backend): WebRoute[] {
    return [
      {
        method: 'POST',
        path: '/webhooks/repositories/:id',
        async answer({ params, headers, body }) {
          // `BigInt` throws on a text such as "abc", so only digits get that far. Anything else is
          // treated like an unknown repository.
          const repository = /^\d+$/.test(params.id ?? '')
            ? repositories(backend.store).get(BigInt(params.id ?? 0))
            : undefined;
          // An unknown repository and one without a webhook get the same answer. Past this line
          // the secret is a non-empty text, so a missing header, read as an empty one, can't match
          // it.
          if (!repository?.webhookSecret) return new Response(null, { status: 404 });
          if (!isSecret(headers.get('x-webhook-token') ?? '', repository.webhookSecret)) {
            return new Response(null, { status: 401 });
          }
          // The body is read only after the secret has matched.
          const delivery = readDelivery((await body()).toString());
          if (!delivery) return new Response('Not a delivery that this service knows', { status: 400 });
          takeDelivery(backend, repository, delivery);
          return new Response(null, { status: 204 });
        },
      },
    ];
  },

  seed: seedRepositories,
};

/**
 * Shared by registration, status and secret, so that all three show the address under which the
 * route in `web` answers.
 */
function webhookAddress({ address }: Backend, { id }: Repository): string {
  return `${address}/webhooks/repositories/${id}`;
}

/**
 * Skips absent and empty addresses; whether one is required is for the caller to decide.
 */
function checkAddresses(urls: { httpCloneUrl?: string; sshCloneUrl?: string }): void {
  for (const url of [urls.httpCloneUrl, urls.sshCloneUrl]) if (url) checkCloneAddress(url.trim());
}

/**
 * An absent or empty prefix passes and means none. "CORE2" is fine, while "core", "2CORE" and
 * anything over ten characters are refused.
 */
function checkedPrefix(prefix = ''): string {
  if (prefix && !/^[A-Z][A-Z0-9]{0,9}$/.test(prefix)) {
    throw invalid('A ticket prefix has up to 10 capital letters and digits, a letter first');
  }
  return prefix;
}

/** The branches known so far and those that pods have made since. */
function branchesNow({ store }: Backend, repository: RepositoryRecord): Branch[] {
  // Only branches that aren't listed yet are added, and none is dropped. With "main" known and
  // live pods on "main", "fix-1" and "fix-1", the result is "main" and "fix-1".
  const known = new Set(repository.branches.map(({ name }) => name));
  const made = pods(store)
    .filter((pod) => isLive(pod) && pod.repository?.id === repository.id)
    .flatMap((pod) => (pod.branchName && !known.has(pod.branchName) ? [pod.branchName] : []));
  // The set is needed because several pods may work on the same new branch.
  return [...repository.branches, ...[...new Set(made)].map((name) => create(BranchSchema, { name }))];
}

/** What a hosting service reports, in a form of this service's own. */
interface Delivery {
  /**
   * The one field that must be there: together with the repository it identifies the merge
   * request, stored as `mrIid`.
   */
  iid: number;
  title?: string;
  state?: 'opened' | 'merged' | 'closed';
  url?: string;
  source_branch?: string;
  target_branch?: string;
  /**
   * Its presence decides which event `takeDelivery` publishes.
   */
  pipeline?: { status: string; url?: string };
}

/**
 * Answers undefined both for text that isn't JSON and for JSON of another form, so the route needs
 * a single check. `{"iid": 7}` is accepted, because a state may be absent; `{"iid": "7"}` and
 * `{"iid": 7, "state": "locked"}` are not. The optional chaining covers the valid JSON text
 * `null`.
 */
function readDelivery(text: string): Delivery | undefined {
  try {
    const value = JSON.parse(text);
    const isKnownState = [undefined, 'opened', 'merged', 'closed'].includes(value?.state);
    return Number.isInteger(value?.iid) && isKnownState ? value : undefined;
  } catch {
    return undefined;
  }
}

/**
 * Creates or updates the merge request first and publishes events afterwards, so that events carry
 * the stored values. A delivery may be partial: what it leaves out is taken from the earlier
 * record, and only then from a default.
 */
function takeDelivery({ store, events }: Backend, repository: RepositoryRecord, delivery: Delivery): void {
  const orgId = repository.organizationId;
  const before = mergeRequests(store).find(
    (candidate) => candidate.repositoryId === repository.id && candidate.mrIid === delivery.iid,
  );
  const sourceBranch = delivery.source_branch ?? before?.sourceBranch ?? '';
  // Looks for a ticket in the branch name first, then in the title, and takes the first match. The
  // branch "feature/core-12-login" gives "CORE-12", as case is ignored and then raised.
  const slug = /[A-Z][A-Z0-9]{0,50}-\d+/i.exec(`${sourceBranch} ${delivery.title ?? ''}`)?.[0].toUpperCase();
  // A ticket once linked stays linked, even if a later title names another. While there is none,
  // each delivery tries again, so a ticket created after the merge request can still be found.
  const fields: Omit<MergeRequestRecord, 'id'> = {
    ...(before ??
      create(MergeRequestSchema, { mrIid: delivery.iid, targetBranch: repository.defaultBranch })),
    repositoryId: repository.id,
    ticketId: before?.ticketId ?? (slug ? ticketBySlug(store, orgId, slug)?.id : undefined),
    title: delivery.title ?? before?.title ?? sourceBranch,
    state: delivery.state ?? before?.state ?? 'opened',
    mrUrl: delivery.url ?? before?.mrUrl ?? '',
    sourceBranch,
    targetBranch: delivery.target_branch ?? before?.targetBranch ?? repository.defaultBranch,
    pipelineStatus: delivery.pipeline?.status ?? before?.pipelineStatus ?? '',
    pipelineUrl: delivery.pipeline?.url ?? before?.pipelineUrl ?? '',
  };
  const after = before ? mergeRequests(store).change(before.id, fields) : mergeRequests(store).add(fields);
  // The slug is empty if no ticket is linked or the linked one is gone. The pod is the first one
  // on the source branch and may be absent.
  const common = {
    ticketSlug: (after.ticketId && tickets(store).get(after.ticketId)?.slug) || '',
    podId: pods(store).find((pod) => pod.repository?.id === repository.id && pod.branchName === sourceBranch)
      ?.id,
    repositoryId: repository.id,
  };
  // For a merge request known before, a pipeline report ends here with this one event. For a new
  // one it goes on, so that clients also hear of its creation.
  if (delivery.pipeline) {
    const { pipelineStatus, pipelineUrl } = after;
    events.publish(orgId, 'pipeline:updated', { ...common, mrId: after.id, pipelineStatus, pipelineUrl });
    if (before) return;
  }
  // Only a change to merged or closed has an event of its own. From opened to merged gives
  // `mr:merged`; merged reported twice, or closed to opened, gives `mr:updated`.
  const isNewState = before?.state !== after.state && after.state !== 'opened';
  // A new merge request is announced as created, whatever its state. The cast only satisfies the
  // type checker; at run time the name can also be `mr:closed`.
  const type = !before ? 'mr:created' : !isNewState ? 'mr:updated' : (`mr:${after.state}` as 'mr:merged');
  events.publish(orgId, type, { ...common, sourceBranch });
}

/**
 * `timingSafeEqual` throws on buffers of unequal length, so the lengths are compared first. Its
 * running time doesn't depend on where the two differ, which `===` doesn't promise.
 */
function isSecret(given: string, secret: string): boolean {
  const [a, b] = [Buffer.from(given), Buffer.from(secret)];
  return a.length === b.length && timingSafeEqual(a, b);
}
