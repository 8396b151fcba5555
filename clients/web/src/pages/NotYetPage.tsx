// Stands for a page that this version doesn't have yet.
import { NotYetPanel } from '@/components/shell/NotYetPanel.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';

/** `titleKey` is a catalog key; a text that is none shows as it stands. */
export function NotYetPage({ titleKey }: { titleKey: string }) {
  const t = useTranslations();
  return (
    <div className="grid h-full place-items-center">
      <NotYetPanel size="full" title={t(titleKey)} />
    </div>
  );
}
