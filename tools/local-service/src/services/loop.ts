// Loops: agent tasks that run on a schedule, on demand, or through the API.
import { create } from '@bufbuild/protobuf';
import { LoopSchema, LoopService } from '@corvantile/schema/loop';
import type { Backend, Service } from '../backend.ts';
import { holds, type Member } from '../frame/access.ts';
import { page } from '../frame/paging.ts';
import { checkedName, invalid, notFound, problem } from '../frame/problem.ts';
import { slugOf } from '../frame/slug.ts';
import type { WebRoute } from '../frame/web-route.ts';
import { CronSchedule } from '../loops/cron.ts';
import { cancelRun, closeInterruptedRuns, followPod, readObject, triggerLoop } from '../loops/loop-runner.ts';
import { organizations } from '../records/accounts.ts';
import { BUILTIN_AGENTS } from '../records/agents.ts';
import { refuseApiKey } from '../records/api-keys.ts';
import {
  activeRuns,
  isUnderWay,
  type LoopRecord,
  loopMessage,
  loopNamed,
  loopRuns,
  loops,
  scheduleOf,
} from '../records/loops.ts';
import { visibleRepository } from '../records/repositories.ts';
import { runners } from '../records/runners.ts';
import { seedLoops } from '../seed/loops.ts';

/**
 * Serves the settings and runs of loops over RPC and also lets them be started by an HTTP route
 * and by a clock. All three entrances end in the imported triggerLoop, which hands back either a
 * run or a reason for skipping. Settings take one path on create and update: requireParts checks
 * that what they refer to exists, checked refuses unusable values, and then the record is stored.
 * Each RPC method resolves the organisation through access.member first and looks up the loop
 * inside it, so a slug has a meaning only within its organisation.
 */
export const loopService: Service = {
  routes(router, backend) {
    const { store, access } = backend;
    // Guards updating, deleting, enabling and disabling. The loop is looked up before the role is
    // compared, because authorship can allow a change that the role alone would not. Triggering a
    // loop and cancelling a run don't pass through here: for those, membership is enough.
    const editable = (member: Member, slug: string) => {
      const loop = loopNamed(store, member.org.id, slug);
      if (loop.createdById !== member.user.id && !holds(member.role, 'admin')) {
        throw problem('INSUFFICIENT_PERMISSIONS', 'Only its author and admins may change a loop');
      }
      return loop;
    };
    // The time stamp comes after the spread, so it wins over an updatedAt among the fields. What
    // comes back is the message form, ready to be the reply.
    const change = (loop: LoopRecord, fields: Partial<Omit<LoopRecord, 'id'>>) =>
      loopMessage(store, loops(store).change(loop.id, { ...fields, updatedAt: new Date().toISOString() }));

    router.service(LoopService, {
      listLoops(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const wanted = request.query.trim().toLowerCase();
        // An unset filter lets every loop pass, and so does a blank query, since any text includes
        // ''. The cron filter has three states: undefined ignores schedules, true wants loops with
        // one, false wants loops without.
        const found = loops(store).filter(
          (loop) =>
            loop.orgId === org.id &&
            (!request.status || loop.status === request.status) &&
            (!request.executionMode || loop.executionMode === request.executionMode) &&
            (request.cronEnabled === undefined || request.cronEnabled === Boolean(scheduleOf(loop))) &&
            `${loop.name} ${loop.slug} ${loop.description}`.toLowerCase().includes(wanted),
        );
        return page(
          found.map((loop) => loopMessage(store, loop)),
          request,
        );
      },

      getLoop({ orgSlug, loopSlug }, context) {
        const { org } = access.member(context, orgSlug);
        return loopMessage(store, loopNamed(store, org.id, loopSlug));
      },

      createLoop(request, context) {
        const { org, user } = access.member(context, request.orgSlug);
        requireParts(backend, org.id, user.id, request);
        // The protobuf bookkeeping fields and the organisation's slug are taken off here, so that
        // only settings are spread into the new loop.
        const { $typeName: _type, $unknown: _unknown, orgSlug: _slug, ...wished } = request;
        const now = new Date().toISOString();
        // Texts fall back with || because an unset one may arrive as ''. The numbers use ??
        // instead, so an explicit 0 is kept and then refused by checked, whose range for both
        // begins at 1, rather than silently turning into 1 or 60.
        const fields = checked({
          ...wished,
          name: checkedName(request.name, 'A loop'),
          slug: freeSlug(backend, org.id, request.slug || request.name),
          executionMode: request.executionMode || 'direct',
          sandboxStrategy: request.sandboxStrategy || 'persistent',
          concurrencyPolicy: request.concurrencyPolicy || 'skip',
          maxConcurrentRuns: request.maxConcurrentRuns ?? 1,
          timeoutMinutes: request.timeoutMinutes ?? 60,
        });
        // Building a message first gives plain fields missing from the request their protobuf
        // defaults. The fields added below are the record's own and come after the spread.
        const message = create(LoopSchema, { ...fields, status: 'enabled', createdAt: now, updatedAt: now });
        const loop = loops(store).add({
          ...message,
          orgId: org.id,
          createdById: user.id,
          lastRunNumber: 0,
        });
        return loopMessage(store, loop);
      },

      updateLoop(request, context) {
        const member = access.member(context, request.orgSlug);
        // Permission is settled before the references are checked, so somebody who may not change
        // the loop gets that answer first.
        const loop = editable(member, request.loopSlug);
        requireParts(backend, member.org.id, member.user.id, request);
        const {
          orgSlug: _org,
          loopSlug: _loop,
          $typeName: _type,
          $unknown: _unknown,
          usedEnvBundles,
          ...wished
        } = request;
        // An absent field means "leave as it is". Without this filter its undefined would be
        // passed on as a new value.
        const given = Object.fromEntries<unknown>(
          Object.entries(wished).filter(([, value]) => value !== undefined),
        );
        // For these four an empty text also counts as not given, so the key is dropped and the
        // stored value stays. An empty cronExpression isn't listed and is passed on as ''.
        for (const name of [
          'agentSlug',
          'promptVariablesJson',
          'configOverridesJson',
          'autopilotConfigJson',
        ]) {
          if (given[name] === '') delete given[name];
        }
        // Zero stands for "none" here: the key stays, with undefined as its value, so the change
        // names the field it empties. This has to follow the filter above, which would otherwise
        // throw the key away. requireParts has already let 0n pass, as it skips falsy ids.
        for (const name of ['repositoryId', 'runnerId', 'ticketId', 'credentialProfileId']) {
          if (given[name] === 0n) given[name] = undefined;
        }
        // The bundle names come wrapped in a message, which tells "not given" from "none": without
        // the wrapper the list is left alone, with an empty one it becomes empty.
        return change(
          loop,
          checked({ ...given, ...(usedEnvBundles ? { usedEnvBundles: usedEnvBundles.names } : {}) }),
        );
      },

      deleteLoop({ orgSlug, loopSlug }, context) {
        const loop = editable(access.member(context, orgSlug), loopSlug);
        // The runs are removed along with the loop below, so none may still be under way at that
        // point.
        if (activeRuns(store, loop.id).length > 0) {
          throw problem('FAILED_PRECONDITION', 'The loop has active runs: cancel them first');
        }
        loops(store).remove(loop.id);
        loopRuns(store).removeWhere(({ loopId }) => loopId === loop.id);
        return {};
      },

      enableLoop({ orgSlug, loopSlug }, context) {
        return change(editable(access.member(context, orgSlug), loopSlug), { status: 'enabled' });
      },

      disableLoop({ orgSlug, loopSlug }, context) {
        return change(editable(access.member(context, orgSlug), loopSlug), { status: 'disabled' });
      },

      triggerLoop({ orgSlug, loopSlug, variablesJson }, context) {
        const { org } = access.member(context, orgSlug);
        const loop = loopNamed(store, org.id, loopSlug);
        if (loop.status !== 'enabled') throw problem('FAILED_PRECONDITION', 'The loop is disabled');
        // This calls the imported function, not the method around it: a method in an object
        // literal doesn't bind its own name.
        const result = triggerLoop(backend, loop, 'manual', variablesJson);
        return 'skipped' in result ? { skipped: true, reason: result.skipped } : { run: result };
      },

      listRuns(request, context) {
        const { org } = access.member(context, request.orgSlug);
        const { id } = loopNamed(store, org.id, request.loopSlug);
        const found = loopRuns(store).filter(
          (run) => run.loopId === id && (!request.status || run.status === request.status),
        );
        // Reversed before paging, so the first page starts from the end of the stored order.
        return page(found.reverse(), request);
      },

      cancelRun({ orgSlug, loopSlug, runId }, context) {
        const { org } = access.member(context, orgSlug);
        const run = loopRuns(store).get(runId);
        // Run ids are looked up across all loops, so the run must be tied to the loop named in the
        // request. A run that doesn't exist gives undefined here and gets the same answer as one
        // of another loop.
        if (run?.loopId !== loopNamed(store, org.id, loopSlug).id) throw notFound('Run');
        if (!isUnderWay(run)) throw problem('FAILED_PRECONDITION', 'The run has ended already');
        cancelRun(backend, run);
        return {};
      },
    });
  },

  web: (backend): WebRoute[] => [
    {
      method: 'POST',
      path: '/api/v1/ext/orgs/:org/loops/:slug/trigger',
      // Answers with plain JSON and a status code instead of thrown problems for the refusals it
      // makes itself. The key is checked before the loop is looked up, so a refused key gets the
      // same reply whether or not the loop exists. An unknown organisation reaches that check as
      // an undefined id.
      async answer({ params, headers, body }) {
        const { store } = backend;
        const org = organizations(store).find(({ slug }) => slug === params.org);
        const refusal = refuseApiKey(store, headers.get('x-api-key') ?? '', org?.id, 'loops:write');
        if (refusal) return Response.json({ code: refusal.code }, { status: refusal.status });
        const loop = loops(store).find(({ orgId, slug }) => orgId === org?.id && slug === params.slug);
        if (!loop) return Response.json({ code: 'RESOURCE_NOT_FOUND' }, { status: 404 });
        if (loop.status !== 'enabled') return Response.json({ code: 'FAILED_PRECONDITION' }, { status: 409 });
        // The body is read only once the loop is known to be enabled. The variables go on as JSON
        // text, the form triggerLoop takes: {"variables":{"a":1}} becomes {"a":1} as text, and a
        // body without variables becomes {}.
        const { variables = {} } = readObject((await body()).toString());
        const result = triggerLoop(backend, loop, 'api', JSON.stringify(variables));
        // A skipped trigger is a normal answer with status 200, whereas a run that was created
        // gives 202, since the reply doesn't wait for its end.
        return 'skipped' in result
          ? Response.json({ skipped: true, reason: result.skipped })
          : Response.json({ run_number: Number(result.runNumber), status: result.status }, { status: 202 });
      },
    },
  ],

  seed: seedLoops,

  // Runs left over from before are closed first, ahead of following pods and starting the clock,
  // so that runs started from now on aren't among them. The returned function undoes both
  // subscriptions when the service stops.
  start(backend) {
    closeInterruptedRuns(backend);
    const ignorePods = backend.pods.onChange((pod) => followPod(backend, pod));
    // Beginning with the current minute means that schedules due in the minute of the start are
    // not run; the first check comes with the next minute.
    let lastMinute = minuteOf(new Date());
    // Ticks come about every 5 seconds, but only the first one in a new minute does any work, so a
    // loop isn't started twice for the same minute. Timers may drift, and a tick exactly at the
    // full minute can't be relied on. If the process is held up for several minutes, the ones in
    // between are not made up for.
    const clock = setInterval(() => {
      const now = new Date();
      if (minuteOf(now) === lastMinute) return;
      lastMinute = minuteOf(now);
      runDueLoops(backend, now);
    }, 5000);
    return () => {
      clearInterval(clock);
      ignorePods();
    };
  },
};

export function runDueLoops(backend: Backend, now: Date): void {
  for (const loop of loops(backend.store).filter(({ status }) => status === 'enabled')) {
    const schedule = scheduleOf(loop);
    // Reading the expression and starting the run are both inside the try, so a loop that fails is
    // logged and the remaining loops still get their turn.
    try {
      if (schedule && new CronSchedule(schedule).isDue(now)) triggerLoop(backend, loop, 'cron');
    } catch (error) {
      backend.log(`Loop "${loop.slug}" cannot run on its schedule: ${(error as Error).message}`);
    }
  }
}

/**
 * Whole minutes since the epoch: 119,999 ms gives 1 and 120,000 ms gives 2. Counting from the
 * epoch also tells apart the same minute of different hours.
 */
function minuteOf(time: Date): number {
  return Math.floor(time.getTime() / 60_000);
}

/**
 * The references that creating and updating have in common. On an update each may be absent, and
 * then it isn't checked.
 */
interface Parts {
  agentSlug?: string | undefined;
  runnerId?: bigint | undefined;
  repositoryId?: bigint | undefined;
}

/** Refuses what a loop cannot run with, since it isn't there (any more). */
function requireParts({ store }: Backend, orgId: bigint, userId: bigint, parts: Parts): void {
  const { agentSlug, runnerId, repositoryId } = parts;
  // The repository itself isn't needed; the call is made for what it refuses. It also takes the
  // user, as visibility can differ between members.
  if (repositoryId) visibleRepository(store, orgId, userId, repositoryId);
  const ofOrg = runners(store).filter(({ organizationId }) => organizationId === orgId);
  if (runnerId && !ofOrg.some(({ id }) => id === runnerId)) throw notFound('Runner');
  // An agent counts as known if it is built in or if at least one runner of the organisation
  // offers it, whichever runner the loop names.
  const isAgent =
    BUILTIN_AGENTS.some(({ slug }) => slug === agentSlug) ||
    ofOrg.some(({ availableAgents }) => availableAgents.includes(agentSlug ?? ''));
  if (agentSlug && !isAgent) throw notFound(`Agent "${agentSlug}"`);
}

/** The ranges that the form offers, enforced here as well. */
const LIMITS = [
  { field: 'maxConcurrentRuns', name: 'Runs at a time', from: 1, to: 10 },
  { field: 'maxRetainedRuns', name: 'Runs to keep', from: 0, to: 10_000 },
  { field: 'timeoutMinutes', name: 'The timeout in minutes', from: 1, to: 1440 },
] as const;

/** The settings as they are kept; refuses those with which a loop could not run. */
function checked<T extends Partial<LoopRecord>>(fields: T): T {
  // Undefined passes, because an update may leave the prompt alone. A prompt that is given must
  // have more than white space.
  if (fields.promptTemplate !== undefined && !fields.promptTemplate.trim())
    throw invalid('A loop needs a prompt');
  // The schedule is constructed just to have a bad expression refused now, not later when the
  // clock comes to it. An empty expression skips this and is kept as ''.
  const cronExpression = fields.cronExpression?.trim();
  if (cronExpression) {
    try {
      new CronSchedule(cronExpression);
    } catch (error) {
      throw invalid((error as Error).message);
    }
  }
  // The results are dropped: reading serves only to let unusable text fail before anything is
  // stored. An absent value is read as ''.
  for (const json of [fields.promptVariablesJson, fields.configOverridesJson, fields.autopilotConfigJson]) {
    readObject(json ?? '');
  }
  if (fields.callbackUrl && !/^https?:\/\//.test(fields.callbackUrl)) {
    throw invalid('A webhook address begins with https:// or http://');
  }
  for (const { field, name, from, to } of LIMITS) {
    // An absent value is replaced by the lower bound and so passes. Both ends belong to the range:
    // a timeout of 1440 is accepted, 1441 is refused.
    const value = fields[field] ?? from;
    if (value < from || value > to) throw invalid(`${name}: ${from} to ${to}`);
  }
  // The trimmed expression is added only if one was given. Adding the key regardless would make an
  // update that doesn't mention the schedule carry cronExpression: undefined.
  return cronExpression === undefined ? fields : { ...fields, cronExpression };
}

/**
 * Slugs are unique per organisation, not overall. With "nightly" and "nightly-2" taken the result
 * is "nightly-3", as counting begins at 2. A text that leaves nothing for a slug starts from
 * "loop".
 */
function freeSlug({ store }: Backend, orgId: bigint, from: string): string {
  const base = slugOf(from) || 'loop';
  const isTaken = (slug: string) => loops(store).find((loop) => loop.orgId === orgId && loop.slug === slug);
  let slug = base;
  for (let number = 2; isTaken(slug); number++) slug = `${base}-${number}`;
  return slug;
}
