// "/settings/git": the personal git settings on a page of their own.
import { ChevronLeft } from 'lucide-react';
import { SettingsTabContent } from '@/components/settings/SettingsTabContent.tsx';
import { PageHeader } from '@/components/ui/PageHeader.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { Link } from '@/lib/navigation/Link.tsx';

/**
 * Shows the shared settings content fixed to the personal scope and its git tab, under a header
 * and a link back to the settings.
 */
export default function GitSettingsPage() {
  // The group is the whole of "settings", because the back link's text lies directly in it while
  // the header's texts lie in its gitSettings part.
  const t = useTranslations('settings');
  return (
    <div data-column className="mx-auto flex w-full max-w-3xl flex-col gap-4 p-6">
      <Link
        href="/settings"
        className="focus-ring flex items-center gap-1 self-start rounded-sm text-muted-foreground hover:text-foreground"
      >
        <ChevronLeft className="size-4" />
        {t('backToSettings')}
      </Link>
      <PageHeader title={t('gitSettings.title')} description={t('gitSettings.description')} />
      <SettingsTabContent scope="personal" tab="git" />
    </div>
  );
}
