// How each source of notifications reaches the user.

export interface Delivery {
  source: string;
  isMuted: boolean;
  /** By delivery channel, in the order in which they are shown. */
  channels: Readonly<Record<string, boolean>>;
}

/** The fields of a stored preference that decide about delivery. */
interface StoredPreference extends Delivery {
  /** The channel or pod that it is for; empty for the whole organisation. */
  entityId: string;
}

/** The organisation-wide preference of a source, or the default. */
export function deliveryOf(preferences: readonly StoredPreference[], source: string): Delivery {
  const own = preferences.find((preference) => preference.source === source && !preference.entityId);
  return own
    ? { source, isMuted: own.isMuted, channels: own.channels }
    : { source, isMuted: false, channels: { toast: true, browser: true } };
}

/** Replaces the former preference by the saved one. */
export function withPreference<Preference extends StoredPreference>(
  preferences: readonly Preference[],
  saved: Preference,
): Preference[] {
  const isSame = ({ source, entityId }: Preference) => source === saved.source && entityId === saved.entityId;
  return [...preferences.filter((preference) => !isSame(preference)), saved];
}
