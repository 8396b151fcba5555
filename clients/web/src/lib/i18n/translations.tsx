// Gives every screen its texts: `const t = useTranslations(); t('ide.activities.workspace')`.
import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { defaultLocale, type Locale } from './locales.ts';
import {
  getNestedRaw,
  getNestedString,
  interpolateMessage,
  type MessageTree,
  type MessageValues,
} from './message-text.ts';

export interface IntlContextValue {
  locale: Locale;
  messages: MessageTree;
}

export const IntlContext = createContext<IntlContextValue>({ locale: defaultLocale, messages: {} });

export interface IntlProviderProps extends IntlContextValue {
  children?: ReactNode;
}

export function IntlProvider({ locale, messages, children }: IntlProviderProps) {
  const value = useMemo(() => ({ locale, messages }), [locale, messages]);
  return <IntlContext value={value}>{children}</IntlContext>;
}

export function useLocale(): Locale {
  return useContext(IntlContext).locale;
}

export interface Translator {
  /** The text for the key, with values inserted. If it is missing, the key's full path. */
  (key: string, values?: MessageValues): string;
  rich: (key: string, values?: MessageValues) => string;
  /** The catalog's text without values inserted. */
  raw: (key: string) => string;
  has: (key: string) => boolean;
}

export function createTranslator(messages: MessageTree, namespace = ''): Translator {
  const scope = namespace ? getNestedRaw(messages, namespace) : messages;
  const translate = (key: string, values?: MessageValues) => {
    const text = getNestedString(scope, key);
    if (text === undefined) return namespace ? `${namespace}.${key}` : key;
    return interpolateMessage(text, values);
  };
  return Object.assign(translate, {
    rich: translate,
    raw: (key: string) => getNestedString(scope, key) ?? key,
    has: (key: string) => getNestedString(scope, key) !== undefined,
  });
}

const translators = new WeakMap<MessageTree, Map<string | undefined, Translator>>();

/** Cached, since every row of a long list needs one. */
function translatorOf(messages: MessageTree, namespace: string | undefined): Translator {
  const known = translators.get(messages) ?? new Map<string | undefined, Translator>();
  translators.set(messages, known);
  const translator = known.get(namespace) ?? createTranslator(messages, namespace);
  known.set(namespace, translator);
  return translator;
}

/** Stable until the texts change, so effects may depend on it. */
export function useTranslations(namespace?: string): Translator {
  return translatorOf(useContext(IntlContext).messages, namespace);
}
