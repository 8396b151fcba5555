// The user's environment bundles: named sets of variables for an agent.

import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  type CreateEnvBundleRequestSchema,
  type EnvBundle,
  EnvBundleService,
  type UpdateEnvBundleRequestSchema,
} from '@corvantile/schema/env_bundle';
import { call } from '@/lib/requests/service-call.ts';

export type { EnvBundle };
export type EnvBundleKind = 'credential' | 'runtime';

type Fields<Message> = Omit<Message, '$typeName' | '$unknown'>;

/** Leave `description` out when it is empty. */
export type CreateEnvBundleInput = Fields<MessageInitShape<typeof CreateEnvBundleRequestSchema>>;

/** Variables change only with `hasData`. */
export type UpdateEnvBundleInput = Omit<Fields<MessageInitShape<typeof UpdateEnvBundleRequestSchema>>, 'id'>;

export async function listEnvBundles(
  filter: { kind?: EnvBundleKind; agentSlug?: string } = {},
): Promise<{ items: EnvBundle[]; total: number }> {
  const reply = await call(EnvBundleService.method.listEnvBundles, {
    kind: filter.kind,
    agentSlug: filter.agentSlug,
  });
  return { items: reply.items, total: Number(reply.total) };
}

export function createEnvBundle(input: CreateEnvBundleInput): Promise<EnvBundle> {
  return call(EnvBundleService.method.createEnvBundle, { ...input });
}

export function updateEnvBundle(id: bigint, input: UpdateEnvBundleInput): Promise<EnvBundle> {
  return call(EnvBundleService.method.updateEnvBundle, { ...input, id });
}

export async function deleteEnvBundle(id: bigint): Promise<void> {
  await call(EnvBundleService.method.deleteEnvBundle, { id });
}

/** Makes it the primary bundle of its agent and kind in place of the former one. */
export async function setPrimaryEnvBundle(id: bigint): Promise<void> {
  await call(EnvBundleService.method.setPrimaryEnvBundle, { id });
}
