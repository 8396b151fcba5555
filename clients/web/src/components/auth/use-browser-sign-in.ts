// Opens a sign-in page in the browser, and tells when that failed.
import { useState } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';

export function useBrowserSignIn() {
  const t = useTranslations();
  const [failed, setFailed] = useState(false);
  const start = async (openPage: () => Promise<void>) => {
    setFailed(false);
    try {
      await openPage();
    } catch (error) {
      console.warn('The sign-in page did not open in the browser:', error);
      setFailed(true);
    }
  };
  return { start, error: failed ? t('auth.loginPage.browserNotOpened') : undefined };
}
