// Names the page for people who go from heading to heading. A page with a heading of its own needs none from the frame.

import { cn } from '@/components/ui/class-names.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useIDEStore } from '@/lib/layout/ide-store.ts';

/** Stands directly in the `main` element, beside the page. */
export function PageName() {
  const t = useTranslations();
  const activity = useIDEStore((state) => state.activeActivity);
  return (
    <h1
      className={cn(
        'sr-only',
        // The workspace has none, and its terminals change too often to be searched for one.
        activity !== 'workspace' && '[main:has(div_h1)>&]:hidden',
      )}
    >
      {t(`ide.activities.${activity}`)}
    </h1>
  );
}
