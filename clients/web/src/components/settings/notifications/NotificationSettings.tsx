// Push notifications on this machine, and the delivery of an organisation's notifications.
import { Bell, BellOff, Check } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { Card } from '@/components/ui/Card.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { usePushNotifications } from '@/lib/notifications/push/use-push-notifications.ts';
import { NotificationPreferenceItem } from './NotificationPreferenceItem.tsx';
import { PUSH_KINDS } from './notification-kinds.ts';
import { ServerNotificationPreferences } from './ServerNotificationPreferences.tsx';

/**
 * Shows the state of push notifications with a button to turn them on or off, then the kinds of
 * push messages, then the organisation's delivery preferences. One call of the push hook feeds the
 * card, the list of kinds and the button, which gets the result as a prop, so that they can't
 * disagree. The kinds appear only while push is on; the delivery preferences don't depend on that,
 * as long as the browser supports push at all.
 */
type Push = ReturnType<typeof usePushNotifications>;

export function NotificationSettings({ className }: { className?: string }) {
  const t = useTranslations('settings.notifications');
  const push = usePushNotifications();
  // Has to stay below the hooks: React needs the same hooks in the same order at each render.
  if (!push.isSupported) {
    return (
      <Card className={className}>
        <EmptyState size="compact" icon={<BellOff strokeWidth={1.5} />} title={t('notSupported')} />
      </Card>
    );
  }
  // Both are needed. With the permission granted but no subscription, push counts as off and the
  // button offers to enable it.
  const isOn = push.permission === 'granted' && push.subscription !== null;
  return (
    <div className={cn('flex flex-col gap-4', className)}>
      <Card>
        <div className="flex items-center gap-3">
          <span
            className={cn(
              'flex size-8 shrink-0 items-center justify-center rounded-full [&>svg]:size-4',
              isOn ? 'bg-primary text-primary-foreground' : 'bg-secondary text-muted-foreground',
            )}
          >
            {isOn ? <Bell /> : <BellOff />}
          </span>
          <div className="min-w-0 flex-1">
            <h2 className="font-semibold">{t('title')}</h2>
            <p className="text-muted-foreground text-xs">{t(isOn ? 'enabled' : 'disabled')}</p>
          </div>
          <PushButton push={push} isOn={isOn} />
        </div>
        {push.permission === 'denied' && (
          <Notice tone="warning" className="mt-4">
            <p className="font-medium">{t('blockedTitle')}</p>
            <p className="text-xs">{t('blockedHint')}</p>
          </Notice>
        )}
        {push.error && <Notice className="mt-4">{push.error}</Notice>}
      </Card>
      {isOn && (
        <Card flush title={t('types')}>
          <ul className="divide-y">
            {PUSH_KINDS.map(({ id, flag }) => (
              <NotificationPreferenceItem
                key={id}
                id={id}
                label={t(flag)}
                description={t(`${flag}Desc`)}
                checked={push.preferences[flag]}
                onChange={(checked) => void push.updatePreferences({ [flag]: checked })}
              />
            ))}
          </ul>
          <p className="flex items-center gap-2 border-t px-4 py-3 text-success">
            <Check className="size-4" />
            {t('active')}
          </p>
        </Card>
      )}
      <ServerNotificationPreferences />
    </div>
  );
}

function PushButton({ push, isOn }: { push: Push; isOn: boolean }) {
  const t = useTranslations('settings.notifications');
  // Once denied, a page can't bring up the browser's prompt again; the user has to change the
  // browser's own settings. The button is therefore disabled and says so.
  const isBlocked = !isOn && push.permission === 'denied';
  // Turning on takes two steps in this order, since a push subscription needs the permission. If
  // it isn't given, nothing is subscribed.
  const press = async () => {
    if (isOn) await push.unsubscribe();
    else if (await push.requestPermission()) await push.subscribe();
  };
  return (
    <Button
      type="button"
      size="sm"
      variant={isOn ? 'outline' : 'default'}
      loading={push.isLoading}
      disabled={isBlocked}
      onClick={() => void press()}
    >
      {t(isOn ? 'disable' : isBlocked ? 'blocked' : 'enable')}
    </Button>
  );
}
