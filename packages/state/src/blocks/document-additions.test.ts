/*
 * Runs additionsFound on small documents in three versions: the common base, what one user wrote,
 * and what is stored. A helper turns a short string into paragraphs, so that a row of the table
 * holds a whole case; links, tables and pictures are built by hand. The expected list answers for
 * the added texts, longest first, then for inserted things such as pictures.
 */
import { expect, it } from 'vitest';
import { additionsFound } from './document-additions.ts';

/** Lines by their ids: "a one" says "one". */
const parts = (text: string) =>
  text.split('/').map((line) => {
    const [id = '', ...words] = line.split(' ');
    return { id, type: 'paragraph', content: words.join(' ') };
  });

// In the case of the short word, "words of mine" is longer than "the", so its false comes first.
it.each([
  ['saved by a user who had not seen it', 'a one/b', 'a one more/b', 'a one/b theirs', [false]],
  ['written into the same words', 'a one/b', 'a one more/b', 'a yes one/b', [false]],
  ['a new paragraph that is not there', 'a', 'a/x new', 'a/y other', [false]],
  ['continued by a user who had seen it', 'a one/b', 'a one more/b', 'a one more still/b', [true]],
  ['corrected by a user who had seen it', 'a one', 'a one for teh team', 'a one for the team', [true]],
  ['changed in the middle', 'a one', 'a Some one here', 'a Some one too here', [true, true]],
  ['there in part', 'a/b', 'a 1/b 2', 'a 1/b', [true, false]],
  ['only there by chance, in a short word', 'a/b', 'a the/b words of mine', 'a the others/b', [false, true]],
  ['in another line since', 'a', 'a more', 'a/b more', [true]],
  ['nothing: something was only deleted', 'a one/b', 'a/b', 'a one/b theirs', []],
])('knows a text that was %s', (_what, base, mine, theirs, found) => {
  expect(additionsFound(parts(base), parts(mine), parts(theirs))).toEqual(found);
});

it('looks into links and tables, and for pictures', () => {
  const text = (words: string) => ({ type: 'text', text: words, styles: {} });
  const link = { type: 'link', href: '/', content: [text('the notes')] };
  const withLink = (words: string) => [{ id: 'a', content: [text(words), link] }];
  expect(additionsFound(withLink('see '), withLink('see all '), withLink('see '))).toEqual([false]);
  // The base has this table too, so it isn't an inserted thing: the single false is for the words
  // added to its cell.
  const table = (cell: string) => [{ id: 't', type: 'table', content: { rows: [{ cells: [cell, 'b'] }] } }];
  expect(additionsFound(table('a'), table('a of mine'), table('a'))).toEqual([false]);
  const picture = (name: string) => [{ id: 'a', type: 'image', props: { name, url: `/${name}` } }];
  // Line a held text in the base, so a picture under its id counts as inserted.
  expect(additionsFound(parts('a'), picture('mine'), picture('theirs'))).toEqual([false]);
  expect(additionsFound(parts('a'), picture('mine'), [...picture('theirs'), ...picture('mine')])).toEqual([
    true,
  ]);
});
