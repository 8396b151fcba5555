// Loads the texts of the window's language, and again when the language changes. Renders nothing before the first texts.
import { type ReactNode, useEffect, useState } from 'react';
import { loadedMessages, loadMessages } from './load-messages.ts';
import { getSavedLocale, isValidLocale, LOCALE_CHANGE_EVENT, LOCALE_STORAGE_KEY } from './locales.ts';
import { setTextsForStores } from './texts-for-stores.ts';
import { IntlProvider } from './translations.tsx';

export function DesktopIntlProvider({ children }: { children?: ReactNode }) {
  const [locale, setLocale] = useState(getSavedLocale);
  const [messages, setMessages] = useState(() => loadedMessages(locale));

  useEffect(() => {
    const follow = (event: Event) => {
      const code: unknown = (event as CustomEvent).detail;
      if (isValidLocale(code)) setLocale(code);
    };
    const followOtherWindow = ({ key }: StorageEvent) => {
      if (key === LOCALE_STORAGE_KEY) setLocale(getSavedLocale());
    };
    window.addEventListener(LOCALE_CHANGE_EVENT, follow);
    window.addEventListener('storage', followOtherWindow);
    return () => {
      window.removeEventListener(LOCALE_CHANGE_EVENT, follow);
      window.removeEventListener('storage', followOtherWindow);
    };
  }, []);

  useEffect(() => {
    let wanted = true;
    void loadMessages(locale).then((tree) => {
      if (!wanted) return;
      setTextsForStores(tree);
      setMessages(tree);
      // Decides about hyphenation, the glyphs of Han characters and the voice of screen readers.
      document.documentElement.lang = locale;
    });
    return () => {
      wanted = false;
    };
  }, [locale]);

  if (!messages) return null;
  return (
    <IntlProvider locale={locale} messages={messages}>
      {children}
    </IntlProvider>
  );
}
