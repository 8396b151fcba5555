// The language of the user interface, as a block of the personal settings.

import { Card } from '@/components/ui/Card.tsx';
import { Label } from '@/components/ui/Label.tsx';
import { hasMessages } from '@/lib/i18n/load-messages.ts';
import { localeNames } from '@/lib/i18n/locales.ts';
import { useLocale, useTranslations } from '@/lib/i18n/translations.tsx';
import { LanguageSwitcher } from './LanguageSwitcher.tsx';

/**
 * Joins a label and a hint to the drop-down form of LanguageSwitcher. The id 'language' ties the
 * label to the select, so it has to be the same in both places.
 */
export function LanguageSettings() {
  const t = useTranslations('settings.language');
  // Decides the hint: if hasMessages(locale) is false, a fixed English sentence replaces the
  // translated one. The paragraph is a live region, so screen readers can announce the change
  // after a new choice.
  const locale = useLocale();
  return (
    <Card title={t('title')} description={t('description')}>
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <div className="min-w-56 flex-1">
          <Label htmlFor="language">{t('selectLabel')}</Label>
          <p aria-live="polite" className="mt-1 text-muted-foreground text-xs">
            {hasMessages(locale)
              ? t('selectHint')
              : `${localeNames[locale]} is not translated yet: the texts are English until then.`}
          </p>
        </div>
        <LanguageSwitcher id="language" variant="select" className="w-48 shrink-0" />
      </div>
    </Card>
  );
}
