// The sheet behind the "more" tab: the activities without a tab, and the theme.
import { Check, ChevronDown, Monitor } from 'lucide-react';
import { useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { getMoreMenuActivities } from '@/lib/layout/activities.ts';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { themeConfigs } from '@/theme/theme-configs.ts';
import { useTheme } from '@/theme/theme-provider.tsx';
import { ACTIVITY_ICONS } from '../activity-icons.ts';
import { panelRowLook } from './panel-row-look.ts';
import { SlidingPanel } from './SlidingPanel.tsx';
import { useOpenActivity } from './use-open-activity.ts';

/**
 * Draws a sheet at the bottom edge whose open state is a flag in the layout store, which the last
 * tab sets. Its upper rows open an activity through the shared hook, which is given a function
 * that closes the sheet. The lower row unfolds a list of themes, whose state is local, and
 * choosing one passes its id to the theme provider. The same provider's current theme decides the
 * icon and name on that row and the check mark in the list.
 */
const discLook = 'flex size-8 shrink-0 items-center justify-center rounded-full bg-secondary [&_svg]:size-4';

export function MobileMoreMenu({ className }: { className?: string }) {
  const t = useTranslations();
  const open = useIDEStore((state) => state.mobileMoreMenuOpen);
  const setOpen = useIDEStore((state) => state.setMobileMoreMenuOpen);
  const openActivity = useOpenActivity(() => setOpen(false));
  // Belongs to this component and not to the sheet's content, so closing the sheet doesn't reset
  // it. A list left unfolded is still unfolded when the sheet opens again, as long as the shell
  // stays mounted.
  const [themesShown, setThemesShown] = useState(false);
  const { theme, setTheme } = useTheme();
  // Undefined when no entry has the id of the theme in use. The row then shows the monitor icon
  // and the name under "theme_system", and no theme in the list is checked.
  const current = themeConfigs.find(({ id }) => id === theme);
  const ThemeIcon = current?.icon ?? Monitor;

  return (
    <SlidingPanel
      from="bottom"
      open={open}
      onOpenChange={setOpen}
      title={t('mobile.more')}
      className={cn('max-h-[80vh]', className)}
    >
      <div aria-hidden="true" className="mx-auto mt-2 h-1 w-10 shrink-0 rounded-full bg-boundary" />
      <p aria-hidden="true" className="px-4 py-2 font-semibold text-base">
        {t('mobile.more')}
      </p>
      <div className="min-h-0 flex-1 overflow-y-auto px-2 pb-2">
        {getMoreMenuActivities().map(({ id, icon }) => {
          const Icon = ACTIVITY_ICONS[icon];
          return (
            <button key={id} type="button" className={panelRowLook} onClick={() => openActivity(id)}>
              <span className={discLook}>
                <Icon />
              </span>
              {t(`ide.activities.${id}`)}
            </button>
          );
        })}
        <hr className="my-2" />
        <button
          type="button"
          aria-expanded={themesShown}
          className={panelRowLook}
          onClick={() => setThemesShown(!themesShown)}
        >
          <span className={discLook}>
            <ThemeIcon />
          </span>
          <span className="flex-1">{t('mobile.menu.theme')}</span>
          <span className="text-muted-foreground">
            {t(`mobile.menu.${current?.nameKey ?? 'theme_system'}`)}
          </span>
          <ChevronDown className={cn('transition-transform', themesShown && 'rotate-180')} />
        </button>
        {themesShown &&
          themeConfigs.map(({ id, nameKey, icon: Icon }) => (
            <button
              key={id}
              type="button"
              className={cn(panelRowLook, 'pl-13')}
              onClick={() => {
                setTheme(id);
                // Folds only the list. The sheet stays open, so the row above shows the new
                // theme's icon and name at once.
                setThemesShown(false);
              }}
            >
              <Icon />
              <span className="flex-1">{t(`mobile.menu.${nameKey}`)}</span>
              {id === theme && <Check />}
            </button>
          ))}
      </div>
    </SlidingPanel>
  );
}
