// How each source of notifications reaches the user.

export interface Delivery {
  source: string;
  isMuted: boolean;
  /** By the ways of delivery, in the order in which they are shown. */
  channels: Readonly<Record<string, boolean>>;
}

/** As much of a stored preference as decides about delivery. */
interface StoredPreference extends Delivery {
  /** Names the one channel or pod that it is for; empty for the whole organisation. */
  entityId: string;
}

/** The organisation-wide preference of a source, or what holds as long as the user hasn't said anything. */
export function deliveryOf(preferences: readonly StoredPreference[], source: string): Delivery {
  const own = preferences.find((preference) => preference.source === source && !preference.entityId);
  return own
    ? { source, isMuted: own.isMuted, channels: own.channels }
    : { source, isMuted: false, channels: { toast: true, browser: true } };
}

/** With a preference as it was saved, in place of the former one. */
export function withPreference<Preference extends StoredPreference>(
  preferences: readonly Preference[],
  saved: Preference,
): Preference[] {
  const isSame = ({ source, entityId }: Preference) => source === saved.source && entityId === saved.entityId;
  return [...preferences.filter((preference) => !isSame(preference)), saved];
}
