// Names the page for people who go from heading to heading. A page with a heading of its own needs none from the frame.

import { useHasPageHeading } from '@/components/ui/PageHeading.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useIDEStore } from '@/lib/layout/ide-store.ts';

export function PageName() {
  const t = useTranslations();
  const activity = useIDEStore((state) => state.activeActivity);
  const hasHeading = useHasPageHeading();
  // Headings in the workspace are those of its panels.
  if (hasHeading && activity !== 'workspace') return null;
  return <h1 className="sr-only">{t(`ide.activities.${activity}`)}</h1>;
}
