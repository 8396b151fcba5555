// How each source of notifications reaches the user.

export interface Delivery {
  source: string;
  isMuted: boolean;
  /** By delivery channel, in the order in which they are shown. */
  channels: Readonly<Record<string, boolean>>;
}

/** The switches of a source that the user has moved. The others stay as the service has them. */
export interface DeliveryChange {
  isMuted?: boolean | undefined;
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

export function withChange(delivery: Delivery, { isMuted, channels }: DeliveryChange): Delivery {
  return {
    source: delivery.source,
    isMuted: isMuted ?? delivery.isMuted,
    channels: { ...delivery.channels, ...channels },
  };
}

/** The switches that were moved again since `sent`, if any. */
export function changeSince(sent: DeliveryChange, change: DeliveryChange): DeliveryChange | undefined {
  const channels = Object.entries(change.channels).filter(([name, isOn]) => sent.channels[name] !== isOn);
  const isMuted = change.isMuted === sent.isMuted ? undefined : change.isMuted;
  if (isMuted === undefined && channels.length === 0) return undefined;
  return { isMuted, channels: Object.fromEntries(channels) };
}

/** Replaces the former preference by the saved one. */
export function withPreference<Preference extends StoredPreference>(
  preferences: readonly Preference[],
  saved: Preference,
): Preference[] {
  const isSame = ({ source, entityId }: Preference) => source === saved.source && entityId === saved.entityId;
  return [...preferences.filter((preference) => !isSame(preference)), saved];
}
