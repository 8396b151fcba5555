/*
 * Merges small documents and checks what comes out, mostly in a short notation in which a whole
 * document fits into one string. `parts` reads that notation and `textOf` writes it again, while
 * styled lines, tables and pictures are built as plain objects. Each merge goes through
 * `mergeEverywhere`, so a case that names one outcome also proves that neither the order of the
 * two users nor a repeated merge changes it. The tests of `withIds` stand apart, since merging
 * relies on the ids it gives.
 */
import { expect, it } from 'vitest';
import { type DocumentPart, mergeDocuments, withIds } from './merge-documents.ts';

type Parts = readonly DocumentPart[];

/** Lines set apart by "/": a dot for each level, the id, then the words. */
function parts(text: string): DocumentPart[] {
  const top: DocumentPart[] = [];
  // The list at index n takes the lines with n dots. In `a/.b b/.c`, both b and c land in the
  // children of a.
  const lists = [top];
  for (const line of text.split('/')) {
    // A space before the slash belongs to the words: `a one /x two` gives a the content "one " and
    // x the content "two", which together are the "one two" of the base.
    const [, dots = '', id, content] = /^(\.*)(\S+) ?(.*)$/s.exec(line) ?? [];
    if (!id) continue;
    const children: DocumentPart[] = [];
    lists[dots.length]!.push({ id, content, children });
    // The next line with one more dot goes into this part. The list of an earlier part at the same
    // level is replaced.
    lists[dots.length + 1] = children;
  }
  return top;
}

/**
 * The reverse of `parts`. Children are added only when there are some, as an empty list would
 * leave a slash at the end.
 */
const textOf = (document: Parts, dots = ''): string =>
  document
    .flatMap(({ id, content, children }) => [
      `${dots}${id}${content ? ` ${content}` : ''}`,
      ...((children as Parts).length > 0 ? [textOf(children as Parts, `${dots}.`)] : []),
    ])
    .join('/');

/** In both windows, and once more when either merges what came out. */
function mergeEverywhere(base: Parts, mine: Parts, theirs: Parts): Parts {
  const merged = mergeDocuments(base, mine, theirs);
  // Nothing tells the windows who comes first, so words put at one place must come out in one
  // order: "of mine by theirs", whichever of the two is passed as `mine`.
  expect(mergeDocuments(base, theirs, mine)).toEqual(merged);
  // A window may get the merged version while it still holds its own. Words already taken in must
  // not be added a second time.
  expect(mergeDocuments(base, mine, merged)).toEqual(merged);
  expect(mergeDocuments(base, merged, theirs)).toEqual(merged);
  return merged;
}

// Each row holds the base, both versions and the outcome. Where `a one two` is cut into `a one /x
// two` while the other user adds "three" at the end, the new word follows "two" into line x,
// though the other user has never seen that line.
it.each([
  ['changes of different lines', 'a/b/c', 'a 1/b/c', 'a/b/c 2', 'a 1/b/c 2'],
  ['words of both in one line', 'a low tide', 'a at low tide', 'a low tide today', 'a at low tide today'],
  ['words of both at one place', 'a boat', 'a boat of mine', 'a boat by theirs', 'a boat of mine by theirs'],
  ['other words for the same', 'a a boat', 'a a ship', 'a a raft', 'a a raft ship'],
  ['the same word for another, once', 'a a boat', 'a a ship', 'a a ship', 'a a ship'],
  ['words without spaces between them', 'a 低潮', 'a 今低潮', 'a 低潮好', 'a 今低潮好'],
  ['new lines on both sides', 'a/b', 'a/x/b', 'a/b/y', 'a/x/b/y'],
  ['new lines at one place', 'a one/b', 'a one/x mine/b', 'a one/y other/b', 'a one/x mine/y other/b'],
  [
    'a word that both happen to write',
    'a',
    'a/x Mira begins',
    'a/y Jonas begins',
    'a/x Mira begins/y Jonas begins',
  ],
  ['a new text that both have written, once', 'a', 'a low tide', 'a low tide today', 'a low tide today'],
  ['a new line below one that the other deletes', 'a/b b/c', 'a/c', 'a/b b/y new/c', 'a/y new/c'],
  ['a line in which one writes while the other deletes it', 'a/b b/c', 'a/c', 'a/b b 2/c', 'a/b b 2/c'],
  [
    'Enter above a line while the other writes in it',
    'a/b one two',
    'a/b/x one two',
    'a/b one, two',
    'a/b/x one, two',
  ],
  [
    'Enter in a line while the other writes in it',
    'a one two',
    'a one /x two',
    'a one two three',
    'a one /x two three',
  ],
  [
    'Enter of both in one line',
    'a one two three',
    'a one /x two three',
    'a one two /y three',
    'a one /x two /y three',
  ],
  ['a word that Enter cuts', 'a boathouse', 'a boat/x house', 'a my boathouse', 'a my boat/x house'],
  [
    'joined lines while the other writes in one',
    'a one/b two',
    'a onetwo',
    'a one/b two three',
    'a onetwo three',
  ],
  [
    'words at the end of a line that the other joins',
    'a one/b two',
    'a onetwo',
    'a one more/b two',
    'a one more two',
  ],
  ['a line that one indents and the other goes on', 'a a/b b', 'a a/.b b', 'a a/b b 2', 'a a/.b b 2'],
  ['a list item and what is nested in it', 'a a/.b b', 'a a 1/.b b', 'a a/.b b 2/.c', 'a a 1/.b b 2/.c'],
  [
    'a new line in one that the other cuts',
    'a one two',
    'a one /x two',
    'a one two/.y new',
    'a one /x two/.y new',
  ],
  [
    'a new list item below one that the other moves out',
    'a a/.b b',
    'a a/.b b/.x new',
    'a a/b b',
    'a a/b b/x new',
  ],
  ['lines that are nested in each other', 'a a/b b', 'a a/.b b', 'b b/.a a', 'a a/.b b'],
  ['a moved line in which the other writes', 'a a/b b/c c', 'c c/a a/b b', 'a a/b b/c c 2', 'c c 2/a a/b b'],
  ['a moved line that the other joins', 'a a/b b/c c', 'a a/c c/b b', 'a a/b bc c', 'a a/b bc c'],
])('keeps %s', (_what, base, mine, theirs, merged) => {
  expect(textOf(mergeEverywhere(parts(base), parts(mine), parts(theirs)))).toBe(merged);
});

const text = (words: string, styles = {}) => ({ type: 'text', text: words, styles });
const link = (words: string) => ({ type: 'link', href: 'https://x.example/', content: [text(words)] });
const saying = (...content: unknown[]) => [{ id: 'a', type: 'paragraph', content }];

// One user changes words outside and inside the link; the other only splits the last run to make
// "today" bold. The outcome needs the words of the first and the runs of the second.
it('keeps a link and a bold word in a line in which the other writes', () => {
  const base = saying(text('see '), link('the notes'), text(' of today'));
  const mine = saying(text('see all '), link('the long notes'), text(' of today'));
  const theirs = saying(text('see '), link('the notes'), text(' of '), text('today', { bold: true }));
  expect(mergeEverywhere(base, mine, theirs)).toEqual(
    saying(text('see all '), link('the long notes'), text(' of '), text('today', { bold: true })),
  );
});

// In the last row each table row is deleted by one of the users. The first one stays, so that the
// table doesn't end up without rows.
it.each([
  ['two cells', ['ab', 'cd'], ['a1b', 'cd'], ['ab', 'cd2'], ['a1b', 'cd2']],
  ['one cell', ['ab'], ['a1b'], ['a2b'], ['a12b']],
  ['a cell, and a row above it', ['ab', 'cd'], ['ab', '--', 'cd'], ['ab', 'cd2'], ['ab', '--', 'cd2']],
  ['a cell, and a column before it', ['ab', 'cd'], ['a-b', 'c-d'], ['ab', 'cd2'], ['a-b', 'c-d2']],
  ['a row and a column', ['ab'], ['ab', 'cd'], ['abe'], ['abe', 'cd-']],
  ['a row that the other deletes', ['ab', 'cd'], ['ab'], ['ab', 'cd2'], ['ab', 'cd2']],
  ['nothing: each deletes one of two rows', ['ab', 'cd'], ['ab'], ['cd'], ['ab']],
])('keeps what two users write in a table: %s', (_where, base, mine, theirs, merged) => {
  // A letter is a cell, with the digits behind it; a dash is an empty one.
  const table = (rows: string[]) => {
    // Each digit becomes a word of its own: `a1b` is the cells "a 1" and "b", and merging "a 1"
    // with "a 2" gives "a 1 2", written `a12b`. A dash gives an empty string.
    const cells = rows.map((row) =>
      Array.from(
        row.matchAll(/(.)(\d*)/g),
        ([, word, digits]) =>
          `${word === '-' ? '' : word}${Array.from(digits!, (digit) => ` ${digit}`).join('')}`,
      ),
    );
    // The id is the same in all versions, so that they count as one table that has changed and not
    // as several tables.
    return [
      {
        id: 't',
        type: 'table',
        content: { type: 'tableContent', rows: cells.map((row) => ({ cells: row })) },
      },
    ];
  };
  expect(mergeEverywhere(table(base), table(mine), table(theirs))).toEqual(table(merged));
});

// `mine` differs from the base only in form: default props, the words as a run, an empty list of
// children. So the colour and words of the other user win, but in the form that the editor gave.
it('takes what the editor fills in for no change, and gives a line of another kind what belongs to it', () => {
  const base = [{ id: 'a', type: 'checkListItem', props: { checked: true }, content: 'one' }];
  const filled = { textColor: 'default', textAlignment: 'left' };
  const mine = [
    {
      id: 'a',
      type: 'checkListItem',
      props: { ...filled, checked: true },
      content: [text('one')],
      children: [],
    },
  ];
  const theirs = [{ ...base[0]!, props: { checked: true, textColor: 'red' }, content: 'one of theirs' }];
  // `checked` belongs to a check list item and `level` to a heading. After the change of type the
  // outcome has `level` and no `checked`, while the colour, which both types have, still comes
  // from the other user.
  const heading = [{ ...mine[0]!, type: 'heading', props: { ...filled, level: 2 } }];
  const props = { ...filled, textColor: 'red' };
  expect(mergeEverywhere(base, mine, theirs)).toEqual([
    { ...mine[0]!, props: { ...props, checked: true }, content: [text('one of theirs')] },
  ]);
  expect(mergeEverywhere(base, heading, theirs)).toEqual([
    { ...heading[0]!, props: { ...props, level: 2 }, content: [text('one of theirs')] },
  ]);
});

// Windows can only agree on ids that follow from the document itself. Equal paragraphs still need
// different ones, as the two "b" show.
it('gives parts without ids the same ids in every window, all the way down', () => {
  const said = (...texts: string[]) => texts.map((content) => ({ type: 'paragraph', content }));
  const nested = [{ type: 'paragraph', content: 'top', children: said('a', 'b') }];
  // Stored drafts hold these.
  expect(withIds(said('a', 'b', 'b')).map(({ id }) => id)).toEqual([
    '1emqhrs-34-1',
    '1emqiih-34-1',
    '1emqiih-34-2',
  ]);
  // What is nested in a part changes neither its own id nor those of the parts after it.
  const [top, ...others] = withIds([...nested, ...said('a', 'b')]);
  expect(others).toEqual(withIds(said('a', 'b')));
  expect(top!.id).toBe(withIds(said('top'))[0]!.id);
  // The nested "a" and "b" have the same words as the two at the top, yet all four ids must
  // differ.
  const ids = [...(top!.children as Parts), ...others].map(({ id }) => id);
  expect(new Set(ids).size).toBe(4);
  // Each step wraps the list so far in one more part, which makes 3000 levels. A walk that calls
  // itself for each level could run out of stack here.
  const deep = Array.from({ length: 3000 }).reduce<Parts>((children) => [{ content: 'in', children }], []);
  expect(() => withIds(deep)).not.toThrow();
});

// The rewritten version gets its ids from `withIds` and not from the base, so its longer first
// line has to be recognised by its words. Otherwise the old and the new line would both stay, and
// the heading would miss "or so".
it('recognises the line in which a user writes after an agent has rewritten it without ids', () => {
  const said = (...texts: string[]) => texts.map((content) => ({ type: 'paragraph', content }));
  const base = withIds(said('low tide at noon', 'wind', 'wind'));
  const mine = [{ ...base[0]!, type: 'heading', content: 'very low tide at noon' }, ...base.slice(1)];
  const merged = mergeEverywhere(base, mine, withIds(said('new', 'low tide at noon or so', 'wind', 'wind')));
  expect(merged.map(({ type, content }) => `${type} ${content}`)).toEqual([
    'paragraph new',
    'heading very low tide at noon or so',
    'paragraph wind',
    'paragraph wind',
  ]);
});

const words = (id: string, content = '') => ({
  id,
  type: 'paragraph',
  content: content ? [text(content)] : [],
});
const picture = (id: string, name: string) => ({ id, type: 'image', props: { name, url: `/${name}` } });
const table = (id: string, cell: string) => ({
  id,
  type: 'table',
  content: { type: 'tableContent', rows: [{ cells: [cell] }] },
});

it.each([
  ['a table, words', table('end', 'Berth'), words('end', 'We pay')],
  ['a picture, words', picture('end', 'mira'), words('end', 'We pay')],
  ['two pictures', picture('end', 'mira'), picture('end', 'jonas')],
  ['a table, a picture', table('end', 'Berth'), picture('end', 'jonas')],
])('keeps what two users put in one empty line: %s', (_what, mine, theirs) => {
  const [one, below] = [words('one', 'For the crew:'), words('below', 'Thanks')];
  // The empty line is either missing from the base, so that both users seem to add a part with the
  // id "end", or it is there and both replace it.
  const before = [[], [one, words('end')]];
  for (const base of before) {
    const above = base.slice(0, 1);
    const merged = mergeEverywhere(base, [...above, mine, below], [...above, theirs]);
    // Both users' parts have the id "end", so ids are left out of the comparison: what counts is
    // that neither content is lost.
    const contents = merged.map(({ id: _id, ...part }) => part);
    for (const { id: _id, ...part } of [...above, mine, theirs, below]) expect(contents).toContainEqual(part);
    // Three parts follow what was above: one of each user and `below`. More would mean that
    // something came out twice.
    expect(merged).toHaveLength(above.length + 3);
  }
});

// The name alone would make the two pictures look the same; only their urls tell them apart. Both
// stay, in the same order in either window.
it('keeps two pictures of the same name that are uploaded at the same time', () => {
  const uploaded = (url: string) => [{ id: 'end', type: 'image', props: { name: 'image.png', url } }];
  const merged = mergeEverywhere(uploaded(''), uploaded('/mira'), uploaded('/jonas'));
  expect(merged.map(({ props }) => props)).toEqual(
    [...uploaded('/jonas'), ...uploaded('/mira')].map(({ props }) => props),
  );
  // With only one upload there is nothing to keep beside it, so a single picture comes out.
  expect(mergeEverywhere(uploaded(''), uploaded(''), uploaded('/mira'))).toEqual(uploaded('/mira'));
});
