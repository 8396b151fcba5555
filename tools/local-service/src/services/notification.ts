// What a user wants to be notified of in an organisation, and how.
import { NotificationService } from '@corvantile/schema/notification';
import type { Service } from '../backend.ts';
import { invalid } from '../frame/problem.ts';
import { notificationPreferences } from '../records/notifications.ts';

/**
 * Keeps at most one preference for each combination of user, organisation, source and entity, as
 * setPreference looks for an existing one before it adds. Users read and change only their own,
 * since the user id comes from the request's context and not from its fields.
 */
export const notificationService: Service = {
  routes(router, { store, access }) {
    router.service(NotificationService, {
      listPreferences({ orgSlug }, context) {
        const { org, user } = access.member(context, orgSlug);
        return {
          items: notificationPreferences(store).filter(
            (preference) => preference.userId === user.id && preference.orgId === org.id,
          ),
        };
      },

      setPreference({ orgSlug, source, entityId, isMuted, channels }, context) {
        const { org, user } = access.member(context, orgSlug);
        if (!source) throw invalid('Name what the preference is for');
        const preference = notificationPreferences(store).find(
          (candidate) =>
            candidate.userId === user.id &&
            candidate.orgId === org.id &&
            candidate.source === source &&
            candidate.entityId === entityId,
        );
        // The channels are copied into a plain object; if none are given, this is an empty one.
        // Both fields are written on each call, so a caller has to send the full setting and not
        // just what differs.
        const fields = { isMuted, channels: { ...channels } };
        return preference
          ? notificationPreferences(store).change(preference.id, fields)
          : notificationPreferences(store).add({
              userId: user.id,
              orgId: org.id,
              source,
              entityId,
              ...fields,
            });
      },
    });
  },

  // Gives the owner one preference to begin with. Its empty entityId means that a later
  // setPreference with the same source and an empty entityId changes this record instead of adding
  // a second.
  seed({ store }, { org, owner }) {
    notificationPreferences(store).add({
      userId: owner.id,
      orgId: org.id,
      source: 'channel:message',
      entityId: '',
      isMuted: false,
      channels: { toast: true, browser: false, email: false },
    });
  },
};
