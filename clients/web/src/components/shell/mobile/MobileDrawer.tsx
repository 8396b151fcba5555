// The menu of the narrow window: the user, the organisations, the activities and signing out.
import { ChevronRight, LogOut } from 'lucide-react';
import { Avatar } from '@/components/ui/Avatar.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { chosenRowLook } from '@/components/ui/row-look.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { ACTIVITIES } from '@/lib/layout/activities.ts';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { getDefaultRoute } from '@/lib/navigation/default-route.ts';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useAuthOrganizations, useCurrentOrg, useCurrentUser } from '@/lib/session/auth-store.ts';
import { ACTIVITY_ICONS } from '../activity-icons.ts';
import { useSignOut } from '../use-sign-out.ts';
import { panelRowLook } from './panel-row-look.ts';
import { SlidingPanel } from './SlidingPanel.tsx';
import { useOpenActivity } from './use-open-activity.ts';

/**
 * Draws a panel on the left whose open state lives in the layout store, so that a button elsewhere
 * can open it by setting the flag. The session store supplies the user, the organisations and the
 * current one, while the layout store tells which activity's row to mark. Organisation rows and
 * the sign-out row close the panel first and then act. Activity rows leave both to a shared hook,
 * which is given the same closing function.
 */
const headingLook = 'px-2 pt-4 pb-1 font-medium text-muted-foreground text-xs';

export function MobileDrawer({ className }: { className?: string }) {
  const t = useTranslations();
  const router = useRouter();
  const open = useIDEStore((state) => state.mobileDrawerOpen);
  const setOpen = useIDEStore((state) => state.setMobileDrawerOpen);
  const activeActivity = useIDEStore((state) => state.activeActivity);
  // The user can be missing: then the avatar is drawn for the name "U" and both text lines stay
  // empty. An empty username also gives "U", because || is used and not ??.
  const user = useCurrentUser();
  // Without a current organisation the comparison below is with undefined, so no row is marked and
  // none gets the arrow.
  const current = useCurrentOrg();
  const organizations = useAuthOrganizations();
  const signOut = useSignOut();
  const close = () => setOpen(false);
  const openActivity = useOpenActivity(close);

  return (
    <SlidingPanel
      from="left"
      open={open}
      onOpenChange={setOpen}
      title={t('mobile.drawer.navigationMenu')}
      className={cn('w-[280px]', className)}
    >
      <div className="flex items-center gap-3 border-b p-4">
        <Avatar name={user?.username || 'U'} picture={user?.avatar_url} className="size-10" />
        <div className="min-w-0">
          <p className="truncate font-medium">{user?.username}</p>
          <p className="truncate text-muted-foreground text-xs">{user?.email}</p>
        </div>
      </div>
      <div className="min-h-0 flex-1 overflow-y-auto px-2 pb-2">
        <h3 className={headingLook}>{t('mobile.drawer.organization')}</h3>
        {organizations.map(({ id, name, slug }) => (
          <button
            key={id}
            type="button"
            className={cn(panelRowLook, id === current?.id && chosenRowLook)}
            onClick={() => {
              // The row of the current organisation is not excluded: tapping it also closes the
              // panel and goes to that organisation's default route.
              close();
              // The address makes the organisation the current one before its page is shown.
              router.push(getDefaultRoute(slug), { flushSync: true });
            }}
          >
            <Avatar kind="organization" name={name} className="size-6" />
            <span className="min-w-0 flex-1 truncate">{name}</span>
            {id === current?.id && <ChevronRight />}
          </button>
        ))}
        <h3 className={headingLook}>{t('mobile.drawer.navigation')}</h3>
        {ACTIVITIES.map(({ id, icon }) => {
          // The icon table's type demands an entry for each icon key an activity can have, so the
          // lookup needs no fallback.
          const Icon = ACTIVITY_ICONS[icon];
          return (
            <button
              key={id}
              type="button"
              className={cn(panelRowLook, id === activeActivity && chosenRowLook)}
              onClick={() => openActivity(id)}
            >
              <Icon />
              {t(`ide.activities.${id}`)}
            </button>
          );
        })}
      </div>
      <div className="border-t p-2">
        <button
          type="button"
          className={panelRowLook}
          onClick={() => {
            close();
            // The promise is deliberately not awaited, so the click handler returns while signing
            // out goes on.
            void signOut();
          }}
        >
          <LogOut />
          {t('mobile.drawer.signOut')}
        </button>
      </div>
    </SlidingPanel>
  );
}
