// The runner calls for the current organisation, and the approval of a runner that was started with a key.

import { RunnerService } from '@corvantile/schema/runner_api';
import { optionalNumber } from '@corvantile/state/messages/ids.ts';
import { type ListPodsOptions, listPods } from '@/lib/pods/pod-client.ts';
import { call, type Id } from '@/lib/requests/service-call.ts';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';
import {
  type CreateRunnerTokenInput,
  createRunnerToken,
  deleteRunner,
  getRunner,
  listAvailableRunners,
  listRunnerLogs,
  listRunners,
  querySandboxes,
  requestLogUpload,
  type UpdateRunnerInput,
  updateRunner,
  upgradeRunner,
} from './runner-client.ts';

/**
 * Renames the page's `items` to `runners` and passes every other field of the page through,
 * `latest_runner_version` among them.
 */
async function list(status?: string) {
  const { items, ...page } = await listRunners(currentOrgSlug(), { status });
  return { runners: items, ...page };
}

const get = (id: Id) => getRunner(currentOrgSlug(), id);

/**
 * `fetchRunners` and `fetchRunner` are second names for the same functions as `list` and `get`.
 * Each method reads the organisation's slug when it is called, so a call made after a switch goes
 * to the new organisation.
 */
export const runnerApi = {
  list,
  fetchRunners: list,
  get,
  fetchRunner: get,
  async fetchAvailableRunners() {
    const { items, total } = await listAvailableRunners(currentOrgSlug());
    return { runners: items, total };
  },
  update: (id: Id, input: UpdateRunnerInput) => updateRunner(currentOrgSlug(), id, input),
  delete: (id: Id) => deleteRunner(currentOrgSlug(), id),
  createToken: (input?: CreateRunnerTokenInput) => createRunnerToken(currentOrgSlug(), input),
  async listLogs(id: Id) {
    const { items, ...page } = await listRunnerLogs(currentOrgSlug(), id);
    return { logs: items, ...page };
  },
  async listPods(id: Id, filters: Pick<ListPodsOptions, 'status' | 'limit' | 'offset'> = {}) {
    // `runner_id` comes after the spread, so no filter can replace the runner that was asked for.
    const { items, total } = await listPods(currentOrgSlug(), { ...filters, runner_id: id });
    return { items, total };
  },
  querySandboxes: (id: Id, podKeys: string[]) => querySandboxes(currentOrgSlug(), id, podKeys),
  async requestLogUpload(id: Id): Promise<void> {
    // The name means the imported function here, not this method, so nothing calls itself. The
    // acknowledgement is dropped: the promise resolves once the command is accepted, which says
    // nothing about the upload itself.
    await requestLogUpload(currentOrgSlug(), id);
  },
  upgrade: (id: Id, input?: { target_version?: string }) =>
    upgradeRunner(currentOrgSlug(), id, input?.target_version),
};

export interface RunnerAuthStatusRecord {
  /** "expired", "authorized", or anything else for a key that awaits approval. */
  status: string;
  runner_id?: number;
  node_id: string;
  /** The slug of the organisation that the key belongs to. */
  organization_name: string;
}

export const runnerAuthApi = {
  // No organisation is sent, because the key alone identifies the request; the reply names the
  // organisation.
  async getAuthStatus(authKey: string): Promise<RunnerAuthStatusRecord> {
    const status = await call(RunnerService.method.getRunnerAuthStatus, { authKey });
    return {
      status: status.status,
      runner_id: optionalNumber(status.runnerId),
      node_id: status.nodeId,
      organization_name: status.orgSlug,
    };
  },
  /** Approves the runner for the organisation chosen on screen, which need not be the current one. */
  async authorize(input: { auth_key: string; node_id?: string; org_slug?: string }): Promise<void> {
    // `??` replaces only a missing value. An `org_slug` of '' is therefore sent as it is and
    // doesn't fall back to the current organisation.
    await call(RunnerService.method.authorizeRunner, {
      authKey: input.auth_key,
      nodeId: input.node_id ?? '',
      orgSlug: input.org_slug ?? currentOrgSlug(),
    });
  },
};
