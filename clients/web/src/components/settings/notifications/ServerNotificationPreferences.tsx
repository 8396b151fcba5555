// For each source of notifications in an organisation: whether it is on, and how it is delivered.
import { BellOff } from 'lucide-react';
import { useId } from 'react';
import { toast } from 'sonner';
import { Switch } from '@/components/ui/Switch.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { Delivery } from '@/lib/notifications/delivery.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { LoadedCard } from '../LoadedCard.tsx';
import { NotificationPreferenceItem } from './NotificationPreferenceItem.tsx';
import { channelLabel, NOTIFICATION_SOURCES } from './notification-kinds.ts';
import { useDeliveryPreferences } from './use-delivery-preferences.ts';

/**
 * Draws a row for each notification source, with a main switch and, while that is on, a switch for
 * each delivery channel. The hook `useDeliveryPreferences` owns the state: rows read a source's
 * delivery from it and report each move back as a partial change. Nothing here waits for a save,
 * as the hook sends the changes and calls back when one is lost.
 */
export function ServerNotificationPreferences() {
  const orgSlug = useCurrentOrg()?.slug ?? '';
  // Another organisation gets a state of its own.
  return <DeliveryPreferences key={orgSlug} orgSlug={orgSlug} />;
}

/**
 * The `key` above keeps `orgSlug` the same for the life of this component, so unsaved changes of
 * one organisation can't be sent to another.
 */
function DeliveryPreferences({ orgSlug }: { orgSlug: string }) {
  const t = useTranslations('settings.notifications');
  // Called only when a save failed and no newer change of that source is left to send, so quick
  // clicks don't raise a toast each.
  const preferences = useDeliveryPreferences(orgSlug, () => toast.error(t('failedToSave')));
  // A prefix for the rows' element ids, which keeps them unique in the document even if this card
  // is shown twice.
  const ids = useId();
  return (
    <LoadedCard
      flush
      title={t('deliveryPreferences')}
      isLoading={!preferences.isLoaded}
      hasFailed={preferences.hasFailed}
      failedText={t('failedToLoad')}
      onRetry={() => void preferences.reload()}
    >
      {() => (
        <ul className="divide-y">
          {NOTIFICATION_SOURCES.map(({ source, text }) => {
            // Already includes the changes that aren't saved yet, which is why a switch moves at
            // once and moves back after a failure.
            const delivery = preferences.deliveryOf(source);
            return (
              <NotificationPreferenceItem
                key={source}
                id={`${ids}-${source}`}
                label={t(text)}
                description={t(`${text}Desc`)}
                checked={!delivery.isMuted}
                onChange={(isOn) => preferences.change(source, { isMuted: !isOn })}
                mark={
                  delivery.isMuted && <BellOff aria-hidden="true" className="size-4 text-muted-foreground" />
                }
              >
                {!delivery.isMuted && (
                  <ChannelSwitches
                    channels={delivery.channels}
                    onChange={(channel, isOn) =>
                      preferences.change(source, { channels: { [channel]: isOn } })
                    }
                    source={t(text)}
                  />
                )}
              </NotificationPreferenceItem>
            );
          })}
        </ul>
      )}
    </LoadedCard>
  );
}

/**
 * Only the moved channel is reported, not the whole set. Turning "browser" off becomes `{
 * channels: { browser: false } }`, which the hook merges with the source's other unsaved moves.
 */
interface ChannelSwitchesProps {
  channels: Delivery['channels'];
  onChange: (channel: string, isOn: boolean) => void;
  /** The translated label. */
  source: string;
}

function ChannelSwitches({ channels, onChange, source }: ChannelSwitchesProps) {
  const entries = Object.entries(channels);
  // A source without channels gets no empty box, whose margin would still take up room.
  if (entries.length === 0) return null;
  return (
    <div className="mt-2 flex flex-wrap gap-x-6 gap-y-2">
      {entries.map(([channel, isOn]) => (
        // biome-ignore lint/a11y/noLabelWithoutControl: the switch is the kit's, a button inside of the label
        <label key={channel} className="flex items-center gap-2 text-xs">
          <Switch
            aria-label={`${source}: ${channelLabel(channel)}`}
            checked={isOn}
            onCheckedChange={(next) => onChange(channel, next)}
          />
          {channelLabel(channel)}
        </label>
      ))}
    </div>
  );
}
