// The narrow window's tabs: four activities, and "more" for the others.
import { Ellipsis } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { getMobileActivities } from '@/lib/layout/activities.ts';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { activityRoute } from '@/lib/navigation/activity-routes.ts';
import { Link } from '@/lib/navigation/Link.tsx';
import { ACTIVITY_ICONS } from '../activity-icons.ts';
import { useOrganizationSlug } from '../use-organization-slug.ts';

/**
 * Draws a row of equally wide tabs at the bottom, with extra space below them for the device's
 * safe area. The tabs for activities are links built from the activity's id and the organisation's
 * slug, and the marked one follows the active activity in the layout store. The last tab is a
 * button, since it leads to no address and only sets the flag that opens the sheet with the other
 * activities.
 */
const tabLook =
  'focus-ring-inset flex min-w-0 flex-1 flex-col items-center justify-center gap-0.5 text-muted-foreground text-xs [&_svg]:size-5';

export function MobileTabBar({ className }: { className?: string }) {
  const t = useTranslations();
  const slug = useOrganizationSlug();
  const active = useIDEStore((state) => state.activeActivity);
  // Called on a tap in addition to following the link. The mark depends on the store and not on
  // the address, so the chosen tab is marked without waiting for the page.
  const setActiveActivity = useIDEStore((state) => state.setActiveActivity);
  const setMoreOpen = useIDEStore((state) => state.setMobileMoreMenuOpen);
  return (
    <nav
      aria-label={t('common.regions.activities')}
      className={cn('shrink-0 border-t pb-[env(safe-area-inset-bottom)]', className)}
    >
      <div className="flex h-14">
        {getMobileActivities().map(({ id, icon }) => {
          const Icon = ACTIVITY_ICONS[icon];
          return (
            <Link
              key={id}
              href={activityRoute(id, slug)}
              aria-current={id === active ? 'page' : undefined}
              onClick={() => setActiveActivity(id)}
              className={cn(tabLook, id === active && 'font-medium text-primary')}
            >
              <Icon />
              <span className="max-w-full truncate">{t(`ide.activities.${id}`)}</span>
            </Link>
          );
        })}
        <button type="button" onClick={() => setMoreOpen(true)} className={tabLook}>
          <Ellipsis />
          {t('mobile.more')}
        </button>
      </div>
    </nav>
  );
}
