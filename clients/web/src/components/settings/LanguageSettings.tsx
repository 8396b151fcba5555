// The language of the user interface, as a block of the personal settings.
import { Label } from '@/components/ui/Label.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { LanguageSwitcher } from './LanguageSwitcher.tsx';
import { SettingsCard } from './SettingsCard.tsx';

export function LanguageSettings() {
  const t = useTranslations('settings.language');
  return (
    <SettingsCard title={t('title')} description={t('description')}>
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <div className="min-w-56 flex-1">
          <Label htmlFor="language">{t('selectLabel')}</Label>
          <p className="mt-1 text-muted-foreground text-xs">{t('selectHint')}</p>
        </div>
        <LanguageSwitcher id="language" variant="select" className="w-48 shrink-0" />
      </div>
    </SettingsCard>
  );
}
