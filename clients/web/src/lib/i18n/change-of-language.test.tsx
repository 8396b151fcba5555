// @vitest-environment jsdom
import { act, render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { DesktopIntlProvider } from './DesktopIntlProvider.tsx';
import { loadMessages } from './load-messages.ts';
import { getSavedLocale, LOCALE_CHANGE_EVENT, LOCALE_STORAGE_KEY, setLocale } from './locales.ts';
import { useLocale, useTranslations } from './translations.tsx';

// `loadedMessages` gives undefined here, so the provider starts without texts and has to wait for
// the load.
vi.mock('./load-messages.ts', () => ({ loadMessages: vi.fn(), loadedMessages: vi.fn() }));
const load = vi.mocked(loadMessages);

function Greeting() {
  // Shows the language beside the text, so that a mix of the two is visible.
  return `${useLocale()}: ${useTranslations()('hello')}`;
}

beforeEach(() => {
  localStorage.clear();
  vi.spyOn(navigator, 'language', 'get').mockReturnValue('en-GB');
});

test('the old texts stay until the new ones have loaded, and an outdated load changes nothing', async () => {
  // Holds the unfinished load of each language, so that the test decides in which order they end.
  const finish = new Map<string, (text: string) => void>();
  load.mockImplementation(
    (locale) => new Promise((resolve) => finish.set(locale, (hello) => resolve({ hello }))),
  );
  const { container } = render(
    <DesktopIntlProvider>
      <Greeting />
    </DesktopIntlProvider>,
  );
  expect(container.textContent).toBe('');
  await act(async () => finish.get('en')?.('Hello'));
  screen.getByText('en: Hello');

  // The language changes at once, while its texts are still on their way.
  await act(async () => setLocale('de'));
  screen.getByText('de: Hello');
  await act(async () => setLocale('fr'));
  await act(async () => finish.get('fr')?.('Bonjour'));
  // German ends last, but the change to French has already marked its load as unwanted.
  await act(async () => finish.get('de')?.('Hallo'));
  screen.getByText('fr: Bonjour');

  // Another window has chosen it.
  localStorage.setItem(LOCALE_STORAGE_KEY, 'ja');
  // Browsers send this event only to the other windows, so the test sends it itself. It carries
  // just the key; the provider reads the language from the storage.
  await act(async () => window.dispatchEvent(new StorageEvent('storage', { key: LOCALE_STORAGE_KEY })));
  await act(async () => finish.get('ja')?.('こんにちは'));
  screen.getByText('ja: こんにちは');
});

test('only supported languages are saved and announced', () => {
  const heard = vi.fn();
  window.addEventListener(LOCALE_CHANGE_EVENT, heard);
  setLocale('de');
  setLocale('tlh');
  // The second code is refused before anything is written, so "de" stays saved.
  expect(heard).toHaveBeenCalledOnce();
  expect([localStorage.getItem(LOCALE_STORAGE_KEY), document.documentElement.lang]).toEqual(['de', 'de']);
});

// A supported saved code wins over the system. Otherwise the part before the hyphen counts:
// "zh-TW" gives "zh", while "nl" is not supported and ends in English.
test.each([
  ['ja', 'zh-TW', 'ja'],
  ['tlh', 'zh-TW', 'zh'],
  ['', 'nl-NL', 'en'],
])('saved "%s" on a system in %s starts in %s', (saved, system, started) => {
  localStorage.setItem(LOCALE_STORAGE_KEY, saved);
  vi.spyOn(navigator, 'language', 'get').mockReturnValue(system);
  expect(getSavedLocale()).toBe(started);
});
