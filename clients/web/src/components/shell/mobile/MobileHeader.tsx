// The narrow window's top bar: menu, title, actions, and the button that opens the side panel.
import { Menu, PanelRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Logo } from '@/components/ui/Logo.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { Link } from '@/lib/navigation/Link.tsx';
import { useOrganizationSlug } from '../use-organization-slug.ts';

/**
 * Draws the bar and opens two panels by setting flags in the layout store: the left button sets
 * the one for the menu, the right button the one for the side panel. The panels read these flags
 * themselves, so the parent passes no callbacks. Logo and title together form one link to the
 * organisation's workspace.
 */
export interface MobileHeaderProps {
  className?: string;
  title?: string;
  actions?: ReactNode;
}

export function MobileHeader({ className, title, actions }: MobileHeaderProps) {
  const t = useTranslations();
  const slug = useOrganizationSlug();
  // The selector returns a string, which is compared by value, so this subscription causes a new
  // render only when the activity changes.
  const titleKey = useIDEStore((state) => `ide.activities.${state.activeActivity}`);
  const setDrawerOpen = useIDEStore((state) => state.setMobileDrawerOpen);
  const setSidebarOpen = useIDEStore((state) => state.setMobileSidebarOpen);
  // An empty title counts as none. Then the activity's name is used if it has a translation, and
  // otherwise an empty text.
  const shownTitle = title || (t.has(titleKey) ? t(titleKey) : '');
  return (
    <header className={cn('flex h-12 shrink-0 items-center gap-1 border-b px-2', className)}>
      <IconButton size="lg" label={t('mobile.drawer.navigationMenu')} onClick={() => setDrawerOpen(true)}>
        <Menu />
      </IconButton>
      <Link
        href={`/${slug}/workspace`}
        className="focus-ring flex min-w-0 flex-1 items-center gap-2 rounded-md px-1"
      >
        <Logo className="size-6" />
        <span className="truncate font-semibold text-base">{shownTitle}</span>
      </Link>
      {actions}
      <IconButton size="lg" label={`${shownTitle} Panel`} onClick={() => setSidebarOpen(true)}>
        <PanelRight />
      </IconButton>
    </header>
  );
}
