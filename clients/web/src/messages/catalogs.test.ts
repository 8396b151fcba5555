// All languages hold the same texts with the same placeholders, and every text that a screen names is there.
import { globSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { defaultLocale, isValidLocale } from '@/lib/i18n/locales.ts';
import { getNestedString, type MessageTree } from '@/lib/i18n/message-text.ts';

const SOURCES = join(import.meta.dirname, '..');
const languages = readdirSync(import.meta.dirname).filter(isValidLocale);

function catalogsOf(language: string): { file: string; catalog: MessageTree }[] {
  const folder = join(import.meta.dirname, language);
  return readdirSync(folder).map((file) => ({
    file,
    catalog: JSON.parse(readFileSync(join(folder, file), 'utf8')) as MessageTree,
  }));
}

/** "app.json common.save {name}": every text by its file and path, with what is put into it, and every flag. */
function textsOf(language: string): string[] {
  const list = (value: unknown, path: string): string[] => {
    if (typeof value === 'boolean') return [`${path} ${value}`];
    if (typeof value !== 'string') {
      return Object.entries(value ?? {}).flatMap(([member, below]) => list(below, `${path}.${member}`));
    }
    const names = [...value.matchAll(/\{(\w+)(?=\}|,\s*plural)/g)].map(([, name]) => `{${name}}`);
    return [[path, ...new Set(names.sort())].join(' ')];
  };
  return catalogsOf(language)
    .flatMap(({ file, catalog }) => list(catalog, file))
    .sort();
}

test.each(languages)('"%s" holds the texts of the other languages, with their placeholders', (language) => {
  expect(textsOf(language)).toEqual(textsOf(defaultLocale));
});

test.each(languages)('no catalog of "%s" hides a group of another one', (language) => {
  const groups = catalogsOf(language).flatMap(({ catalog }) => Object.keys(catalog));
  expect(groups.filter((group, index) => groups.indexOf(group) !== index)).toEqual([]);
});

test('every text that a screen names is in the catalogs', () => {
  const texts: MessageTree = Object.assign({}, ...catalogsOf(defaultLocale).map(({ catalog }) => catalog));
  const missing = globSync('**/*.{ts,tsx}', { cwd: SOURCES }).flatMap((file) => {
    if (file.includes('.test.')) return [];
    const source = readFileSync(join(SOURCES, file), 'utf8');
    // A translator that is handed in says in its comment which group it reads.
    const scopes = [...source.matchAll(/useTranslations\('([\w.]+)'\)|Over the group "([\w.]+)"/g)].map(
      ([, own, given]) => `${own ?? given}.`,
    );
    const isThere = (key: string) =>
      ['', ...scopes].some((scope) => getNestedString(texts, scope + key) !== undefined);
    // Tables name theirs by the whole path, or by a part that a group is put before.
    const pattern = /\b(?:t|storeText)(?:\.rich|\.raw)?\(\s*'([\w.-]+)'|\blabelKey: '([\w-]+\.[\w.-]+)'/g;
    const named = [...source.matchAll(pattern)].map(([, inCall, inTable]) => inCall ?? inTable ?? '');
    return named.filter((key) => !isThere(key)).map((key) => `${file}: ${key}`);
  });
  expect(missing).toEqual([]);
});
