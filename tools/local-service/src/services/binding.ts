// Bindings between pods: one pod may read or write another, once the other side agrees.
import { create } from '@bufbuild/protobuf';
import type { HandlerContext } from '@connectrpc/connect';
import { BindingService, PodBindingSchema } from '@corvantile/schema/binding';
import type { Service } from '../backend.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import { type BindingRecord, bindings } from '../records/bindings.ts';
import { steerablePod } from '../records/pod-access.ts';
import { podByKey, podMessage } from '../records/pods.ts';

/**
 * Also the wording of the refusal in knownScopes, which joins these names with "or".
 */
const SCOPES = ['pod:read', 'pod:write'];

/**
 * A binding starts as pending in requestBinding, becomes active through acceptBinding or
 * approveScopes, and ends as revoked through rejectBinding or unbind. Ending it changes the status
 * and keeps the record, so listBindings can still return it.
 */
export const bindingService: Service = {
  routes(router, backend) {
    const { store, access } = backend;
    const now = () => new Date().toISOString();
    // The new updatedAt is spread in last, so it wins over one given in fields. The id is shut out
    // by the type, since it is what the record is found by.
    const change = (binding: BindingRecord, fields: Partial<Omit<BindingRecord, 'id'>>) =>
      bindings(store).change(binding.id, { ...fields, updatedAt: now() });

    /** The binding; refuses users who may not steer the pod at that end of it. */
    const bindingAt = (
      end: 'sourcePodKey' | 'targetPodKey',
      { orgSlug, bindingId }: { orgSlug: string; bindingId: bigint },
      context: HandlerContext,
    ) => {
      const { org } = access.member(context, orgSlug);
      const binding = bindings(store).get(bindingId);
      // A missing binding gives undefined here, which differs from the organisation's id as well,
      // so an unknown id and one of another organisation get the same answer.
      if (binding?.orgId !== org.id) throw notFound('Binding');
      // Called for its refusal alone; the pod it returns is not needed. The value of end decides
      // whose consent counts: the target's side answers requests, the source's side asks for more
      // scopes.
      steerablePod(backend, context, { orgSlug, podKey: binding[end] });
      return binding;
    };
    // Direction matters: a binding from A to B is not found when asked for B to A. Revoked
    // bindings are passed over, so a pair can be bound again after a rejection or an unbind.
    const between = (orgId: bigint, source: string, target: string) =>
      bindings(store).find(
        (binding) =>
          binding.orgId === orgId &&
          binding.sourcePodKey === source &&
          binding.targetPodKey === target &&
          (binding.status === 'active' || binding.status === 'pending'),
      );

    router.service(BindingService, {
      requestBinding({ orgSlug, sourcePodKey, targetPodKey, scopes }, context) {
        const source = steerablePod(backend, context, { orgSlug, podKey: sourcePodKey });
        // The caller need not be able to steer the target, which only has to exist in the source's
        // organisation. Its side has its say later, in acceptBinding.
        const target = podByKey(store, source.orgId, targetPodKey);
        if (!target) throw notFound(`Pod "${targetPodKey}"`);
        if (source.id === target.id) throw invalid('A pod cannot be bound to itself');
        if (between(source.orgId, sourcePodKey, targetPodKey)) {
          throw problem('ALREADY_EXISTS', 'These pods are already bound');
        }
        // The scopes asked for wait in pendingScopes and grant nothing yet. Fields left out here
        // take their protobuf defaults, so grantedScopes begins as an empty list that
        // requestScopes can search without a check.
        return bindings(store).add({
          ...create(PodBindingSchema, {
            sourcePodKey,
            targetPodKey,
            status: 'pending',
            pendingScopes: knownScopes(scopes),
            createdAt: now(),
            updatedAt: now(),
          }),
          orgId: source.orgId,
        });
      },

      acceptBinding(request, context) {
        const binding = bindingAt('targetPodKey', request, context);
        // Only the first answer counts: once the binding is active or revoked, a second accept or
        // reject fails here.
        if (binding.status !== 'pending')
          throw problem('FAILED_PRECONDITION', 'This binding does not wait for an answer');
        // Grants the whole pending list at once; approveScopes is the way to grant a part of it.
        return change(binding, { status: 'active', grantedScopes: binding.pendingScopes, pendingScopes: [] });
      },

      rejectBinding(request, context) {
        const binding = bindingAt('targetPodKey', request, context);
        if (binding.status !== 'pending')
          throw problem('FAILED_PRECONDITION', 'This binding does not wait for an answer');
        return change(binding, { status: 'revoked', pendingScopes: [] });
      },

      unbind({ orgSlug, sourcePodKey, targetPodKey }, context) {
        const source = steerablePod(backend, context, { orgSlug, podKey: sourcePodKey });
        // Finds pending bindings as well as active ones, so the source's side can also withdraw a
        // request that nobody has answered.
        const binding = between(source.orgId, sourcePodKey, targetPodKey);
        if (!binding) throw notFound('Binding');
        change(binding, { status: 'revoked', grantedScopes: [], pendingScopes: [] });
        return {};
      },

      requestScopes(request, context) {
        const binding = bindingAt('sourcePodKey', request, context);
        // Scopes already granted are not asked for again. With 'pod:read' granted, a request for
        // both scopes leaves only 'pod:write' to wait.
        const wanted = knownScopes(request.scopes).filter((scope) => !binding.grantedScopes.includes(scope));
        // The Set keeps a scope from waiting twice when it is requested again before an answer.
        // The status stays as it is, so an active binding goes on working meanwhile.
        return change(binding, { pendingScopes: [...new Set([...binding.pendingScopes, ...wanted])] });
      },

      approveScopes(request, context) {
        const binding = bindingAt('targetPodKey', request, context);
        // The target's side can grant only what was asked for. If both scopes wait and 'pod:read'
        // is approved, that one moves to grantedScopes and 'pod:write' stays pending.
        const approved = knownScopes(request.scopes).filter((scope) => binding.pendingScopes.includes(scope));
        return change(binding, {
          status: 'active',
          grantedScopes: [...binding.grantedScopes, ...approved],
          pendingScopes: binding.pendingScopes.filter((scope) => !approved.includes(scope)),
        });
      },

      checkBinding({ orgSlug, sourcePodKey, targetPodKey }, context) {
        const { org } = access.member(context, orgSlug);
        const binding = between(org.id, sourcePodKey, targetPodKey);
        // A pending binding is returned too, but with isBound false; without any binding the field
        // is undefined.
        return { isBound: binding?.status === 'active', binding };
      },

      getBoundPods({ orgSlug, podKey }, context) {
        const { org } = access.member(context, orgSlug);
        // Either end counts. With active bindings A to B and C to A, asking for A gives B and C.
        const keys = bindings(store)
          .filter((binding) => binding.orgId === org.id && binding.status === 'active')
          .flatMap(({ sourcePodKey, targetPodKey }) =>
            sourcePodKey === podKey ? [targetPodKey] : targetPodKey === podKey ? [sourcePodKey] : [],
          );
        // Two pods bound in both directions would appear twice without the Set. Keys whose pod
        // can't be found turn into an empty list and drop out.
        const bound = [...new Set(keys)].flatMap((key) => podByKey(store, org.id, key) ?? []);
        return { pods: bound.map((pod) => podMessage(store, pod)) };
      },

      getPendingBindings({ orgSlug, podKey }, context) {
        const { org } = access.member(context, orgSlug);
        // Goes by waiting scopes and not by status, so an active binding whose source asked for
        // more is listed as well. Rejecting and unbinding empty pendingScopes, which takes a
        // binding off this list.
        const items = bindings(store).filter(
          (binding) =>
            binding.orgId === org.id && binding.targetPodKey === podKey && binding.pendingScopes.length > 0,
        );
        return { items };
      },

      listBindings({ orgSlug, podKey, status }, context) {
        const { org } = access.member(context, orgSlug);
        // An empty status or podKey switches its condition off; with neither, all bindings of the
        // organisation are returned, revoked ones included.
        const items = bindings(store).filter(
          (binding) =>
            binding.orgId === org.id &&
            (!status || binding.status === status) &&
            (!podKey || binding.sourcePodKey === podKey || binding.targetPodKey === podKey),
        );
        return { items };
      },
    });
  },
};

function knownScopes(scopes: string[]): string[] {
  const unknown = scopes.find((scope) => !SCOPES.includes(scope));
  if (unknown) throw invalid(`"${unknown}" is no scope: use ${SCOPES.join(' or ')}`);
  // An empty list stands for read access, in requests and approvals alike.
  return scopes.length ? scopes : ['pod:read'];
}
