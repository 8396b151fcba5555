// The user's notification preferences in an organisation.

import type { MessageInitShape } from '@bufbuild/protobuf';
import { getNotificationService } from '@corvantile/desktop-adapter/service-registry.ts';
import {
  type NotificationPreference,
  NotificationService,
  type SetPreferenceRequestSchema,
} from '@corvantile/schema/notification';
import { call } from '@/lib/requests/service-call.ts';

export type { NotificationPreference };

export async function listPreferencesConnect(orgSlug: string): Promise<NotificationPreference[]> {
  const { listPreferences } = NotificationService.method;
  return (await call(getNotificationService(), 'listPreferencesConnect', listPreferences, { orgSlug })).items;
}

export function setPreferenceConnect(
  preference: Required<
    Pick<
      Exclude<MessageInitShape<typeof SetPreferenceRequestSchema>, { $typeName: string }>,
      'orgSlug' | 'source' | 'entityId' | 'isMuted' | 'channels'
    >
  >,
): Promise<NotificationPreference> {
  const { setPreference } = NotificationService.method;
  return call(getNotificationService(), 'setPreferenceConnect', setPreference, preference);
}
