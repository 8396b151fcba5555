// A hidden heading for screen readers, on pages without a heading of their own.

import { useHasPageHeading } from '@/components/ui/heading-count.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useIDEStore } from '@/lib/layout/ide-store.ts';

export function PageName() {
  const t = useTranslations();
  const activity = useIDEStore((state) => state.activeActivity);
  const hasHeading = useHasPageHeading();
  // In the workspace, the headings belong to its panels.
  if (hasHeading && activity !== 'workspace') return null;
  return <h1 className="sr-only">{t(`ide.activities.${activity}`)}</h1>;
}
