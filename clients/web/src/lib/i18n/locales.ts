// The languages of the user interface, and which one a window starts in.

export const locales = ['en', 'de', 'es', 'fr', 'pt', 'ja', 'ko', 'zh'] as const;
export type Locale = (typeof locales)[number];

export const defaultLocale: Locale = 'en';

/** The name of each language in that language, for the picker. */
export const localeNames: Readonly<Record<Locale, string>> = {
  en: 'English',
  de: 'Deutsch',
  es: 'Español',
  fr: 'Français',
  pt: 'Português',
  ja: '日本語',
  ko: '한국어',
  zh: '中文',
};

export const LOCALE_STORAGE_KEY = 'app_locale';
/** Sent within the window. Other windows get the change through their shared storage. */
export const LOCALE_CHANGE_EVENT = 'app-locale-change';

export function isValidLocale(value: unknown): value is Locale {
  return locales.includes(value as Locale);
}

export function detectSystemLocale(): Locale {
  const language = navigator.language.split('-')[0];
  return isValidLocale(language) ? language : defaultLocale;
}

export function getSavedLocale(): Locale {
  const saved = localStorage.getItem(LOCALE_STORAGE_KEY);
  return isValidLocale(saved) ? saved : detectSystemLocale();
}

/** Saves the choice and tells this window. An unsupported code changes nothing. */
export function setLocale(code: string): void {
  if (!isValidLocale(code)) return;
  localStorage.setItem(LOCALE_STORAGE_KEY, code);
  document.documentElement.lang = code;
  window.dispatchEvent(new CustomEvent(LOCALE_CHANGE_EVENT, { detail: code }));
}

export function useSetLocale(): (code: string) => void {
  return setLocale;
}
