// Loads the message catalogs of a language, each file once and only when the language is used.
import { defaultLocale } from './locales.ts';
import { deepMergeMessages, type MessageTree } from './message-text.ts';

/** The catalogs that the application's screens use. */
const SCREEN_NAMESPACES = [
  'app',
  'auth',
  'blockstore',
  'channels',
  'common',
  'extensions',
  'ide',
  'infra',
  'loops',
  'repositories',
  'runners',
  'settings',
] as const;

export const MESSAGE_NAMESPACES = [...SCREEN_NAMESPACES, 'content', 'docs', 'landing'] as const;
export type MessageNamespace = (typeof MESSAGE_NAMESPACES)[number];

const catalogs = import.meta.glob<MessageTree>('../../messages/*/*.json', { import: 'default' });

/** Whether there are translations. Without any, the language shows English. */
export function hasMessages(locale: string): boolean {
  return Object.keys(catalogs).some((path) => path.startsWith(`../../messages/${locale}/`));
}

async function loadCatalog(locale: string, namespace: MessageNamespace): Promise<MessageTree> {
  const load = catalogs[`../../messages/${locale}/${namespace}.json`];
  if (!load) return {};
  try {
    return await load();
  } catch (error) {
    console.error(`The texts "${namespace}" of the language "${locale}" could not be loaded:`, error);
    return {};
  }
}

/** The texts of a language. Never rejects: a catalog that is missing or can't be loaded counts as empty. */
export async function loadLocaleMessages(
  locale: string,
  namespaces: readonly MessageNamespace[] = MESSAGE_NAMESPACES,
): Promise<MessageTree> {
  const loaded = await Promise.all(namespaces.map((namespace) => loadCatalog(locale, namespace)));
  return Object.assign({}, ...loaded);
}

const shown = new Map<string, MessageTree>();

/** The texts of a language, with English ones where a translation is missing. */
export async function loadMessages(locale: string): Promise<MessageTree> {
  const known = shown.get(locale);
  if (known) return known;
  const [fallback, chosen] = await Promise.all([
    loadLocaleMessages(defaultLocale, SCREEN_NAMESPACES),
    locale === defaultLocale ? undefined : loadLocaleMessages(locale, SCREEN_NAMESPACES),
  ]);
  const messages = chosen ? deepMergeMessages(fallback, chosen) : fallback;
  shown.set(locale, messages);
  return messages;
}

/** The same texts without waiting, if they have been loaded. */
export function loadedMessages(locale: string): MessageTree | undefined {
  return shown.get(locale);
}
