// The user's notification preferences in an organisation.

import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  type NotificationPreference,
  NotificationService,
  type SetPreferenceRequestSchema,
} from '@corvantile/schema/notification';
import { call } from '@/lib/requests/service-call.ts';

export type { NotificationPreference };

/**
 * Unwraps the list from the reply. A failed call rejects, here and in `setPreferenceConnect`, and
 * is left to the caller.
 */
export async function listPreferencesConnect(orgSlug: string): Promise<NotificationPreference[]> {
  return (await call(NotificationService.method.listPreferences, { orgSlug })).items;
}

/**
 * The parameter is the plain form of the request, without the variant that is a finished message.
 * `Required` turns a forgotten field, such as `isMuted`, into a type error instead of a request
 * that lacks it.
 */
export function setPreferenceConnect(
  preference: Required<
    Pick<
      Exclude<MessageInitShape<typeof SetPreferenceRequestSchema>, { $typeName: string }>,
      'orgSlug' | 'source' | 'entityId' | 'isMuted' | 'channels'
    >
  >,
): Promise<NotificationPreference> {
  return call(NotificationService.method.setPreference, preference);
}
