// The window's left edge: organisation, activities, reminders, help and settings.
import { CircleHelp } from 'lucide-react';
import { Fragment, memo } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { chosenRowLook, rowLook } from '@/components/ui/row-look.ts';
import { Tooltip, TooltipProvider } from '@/components/ui/Tooltip.tsx';
import { useTotalUnreadCount } from '@/lib/channels/channel-message-store.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { ACTIVITIES, type Activity } from '@/lib/layout/activities.ts';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { activityRoute } from '@/lib/navigation/activity-routes.ts';
import { Link } from '@/lib/navigation/Link.tsx';
import { serviceAddress } from '@/lib/session/server-url.ts';
import { ActivityOfAddress } from './ActivityOfAddress.tsx';
import { ACTIVITY_ICONS } from './activity-icons.ts';
import { OrgSwitcher } from './OrgSwitcher.tsx';
import { ReminderArea } from './ReminderArea.tsx';
import { useOrganizationSlug } from './use-organization-slug.ts';

const TOOLTIP_DELAY_MS = 300;
/**
 * A count of 99 is still shown as it is; from 100 on the badge says "99+", so that it grows no
 * wider.
 */
const MOST_SHOWN = 99;

/** Narrow padding on the right, so that "Einstellungen" and "Configurações" fit on one line. */
const entryLook = cn(rowLook, 'h-auto min-h-8 py-1 pr-0.5 text-muted-foreground hover:text-foreground');
/** Labels that are wider than the bar wrap to a second line. */
const labelLook = 'line-clamp-2 min-w-0 hyphens-auto break-words leading-4';

/**
 * Settings is taken out of the scrolling list because its link stands at the bottom, below the
 * help link, where it stays in view.
 */
const mainActivities: readonly Activity[] = ACTIVITIES.filter(({ id }) => id !== 'settings');
/**
 * The `!` relies on ACTIVITIES having an entry with the id 'settings'. Without one, ActivityLink
 * would take `id` from undefined and the whole bar would fail to render.
 */
const settingsActivity = ACTIVITIES.find(({ id }) => id === 'settings')!;

/**
 * The shell passes no props, so `memo` spares the bar a new render when a dialog opens or the
 * activity changes there. The list draws a line wherever an activity's group differs from the one
 * before it, so the activities of a group must be neighbours in ACTIVITIES: the groups a, a, b
 * give one line, but a, b, a give two.
 */
export const ActivityBar = memo(function ActivityBar({ className }: { className?: string }) {
  const t = useTranslations();
  const help = t('ide.activities.help');
  return (
    <TooltipProvider delayDuration={TOOLTIP_DELAY_MS}>
      <ActivityOfAddress />
      <nav
        aria-label={t('common.regions.activities')}
        className={cn('isolate flex h-full w-[136px] shrink-0 flex-col pl-2', className)}
      >
        <div className="flex h-12 shrink-0 items-center">
          <OrgSwitcher />
        </div>
        <div className="flex min-h-0 flex-1 flex-col gap-1 overflow-y-auto py-1">
          {mainActivities.map((activity, index) => (
            <Fragment key={activity.id}>
              {index > 0 && mainActivities[index - 1]?.group !== activity.group && (
                <hr className="mx-2 mt-1 mb-[3px] shrink-0" />
              )}
              <ActivityLink activity={activity} />
            </Fragment>
          ))}
        </div>
        <ReminderArea />
        <div className="flex flex-col gap-1 border-t py-2">
          <Tooltip content={help} side="right">
            <a href={serviceAddress('/help')} target="_blank" rel="noreferrer" className={entryLook}>
              <CircleHelp className="text-current" />
              <span className={labelLook}>{help}</span>
            </a>
          </Tooltip>
          <ActivityLink activity={settingsActivity} />
        </div>
      </nav>
    </TooltipProvider>
  );
});

/**
 * The click sets the active activity in the store itself, so that the mark doesn't wait for the
 * address. ActivityOfAddress sets it from the path as well, which covers navigation that didn't
 * start at this link.
 */
function ActivityLink({ activity: { id, icon } }: { activity: Activity }) {
  const t = useTranslations();
  const slug = useOrganizationSlug();
  // Selecting a boolean instead of the id means that a change of activity renders just the link
  // that loses the mark and the one that gains it.
  const active = useIDEStore((state) => state.activeActivity === id);
  const setActiveActivity = useIDEStore((state) => state.setActiveActivity);
  const Icon = ACTIVITY_ICONS[icon];
  // The id is part of the key, so a new activity needs a text under `ide.activities`; PageName
  // reads the same keys.
  const label = t(`ide.activities.${id}`);
  return (
    <Tooltip content={label} side="right">
      <Link
        href={activityRoute(id, slug)}
        aria-current={active ? 'page' : undefined}
        onClick={() => setActiveActivity(id)}
        className={cn(entryLook, active && chosenRowLook, active && 'text-foreground')}
      >
        <span className="relative">
          <Icon className="size-4" />
          {id === 'channels' && <UnreadBadge />}
        </span>
        <span className={labelLook}>{label}</span>
      </Link>
    </Tooltip>
  );
}

/**
 * Subscribes to the count in a component of its own, so that a new message renders the badge again
 * but not the link around it.
 */
function UnreadBadge() {
  const count = useTotalUnreadCount();
  if (count <= 0) return null;
  return (
    <span className="-top-2.5 absolute left-2 min-w-3.5 rounded-full bg-primary px-0.5 text-center font-semibold text-[10px] text-primary-foreground tabular-nums leading-3.5 ring-1 ring-chrome">
      {count > MOST_SHOWN ? `${MOST_SHOWN}+` : count}
    </span>
  );
}
