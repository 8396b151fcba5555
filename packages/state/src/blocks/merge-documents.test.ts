import { expect, it } from 'vitest';
import { lacksAdditions, mergeDocuments, withIds } from './merge-documents.ts';

/** "a:Hello b" is a part named a with a text, and one named b. */
const parts = (text: string) =>
  text
    .split(' ')
    .filter(Boolean)
    .map((part) => ({ id: part.split(':')[0]!, text: part.split(':')[1] ?? '' }));

it.each([
  ['changes of different paragraphs', 'a b c', 'a:1 b c', 'a b c:2', 'a:1 b c:2'],
  ['changes of the same one: the own', 'a b', 'a:1 b', 'a:2 b', 'a:1 b'],
  ['new ones on both sides', 'a b', 'a x b', 'a b y', 'a x b y'],
  ['the place of a new one below what the other has deleted', 'a b c', 'a c', 'a b y c', 'a y c'],
  ['new ones at the top', 'a', 'a:1', 'y a', 'y a:1'],
  ['what one has deleted', 'a b c', 'a:1 b c', 'a c', 'a:1 c'],
  ['what one has deleted and the other goes on with', 'a b c', 'a c', 'a b:2 c', 'a b:2 c'],
  ['the own when nobody else has written', 'a b', 'b a', 'a b', 'b a'],
])('keeps %s', (_what, base, mine, theirs, merged) => {
  expect(mergeDocuments(parts(base), parts(mine), parts(theirs))).toEqual(parts(merged));
});

it('takes what the editor fills in for no change', () => {
  const filled = (id: string, text: string) => ({
    id,
    props: { textColor: 'default' },
    content: [{ type: 'text', text, styles: {} }],
    children: [],
  });
  const base = ['a', 'b'].map((id) => ({ id, props: {}, content: id }));
  const theirs = [base[0]!, { ...base[1]!, content: 'b of theirs' }];
  const mine = [filled('a', 'a of mine'), filled('b', 'b')];
  expect(mergeDocuments(base, mine, theirs)).toEqual([mine[0], theirs[1]]);
});

it('calls parts without ids the same for everybody, and after somebody has added others', () => {
  const said = (...texts: string[]) => texts.map((content) => ({ type: 'paragraph', content }));
  const base = withIds(said('a', 'b', 'b'));
  const mine = [base[0]!, { ...base[1]!, content: 'b of mine' }, base[2]!];
  const merged = mergeDocuments(base, mine, withIds(said('new', 'a', 'b', 'b')));
  expect(merged.map(({ content }) => content)).toEqual(['new', 'a', 'b of mine', 'b']);
});

it('keeps what two people wrote into one paragraph', () => {
  const saying = (text: string) => [{ id: 'a', content: [{ type: 'text', text, styles: {} }] }];
  const merged = mergeDocuments(saying('tide'), saying('low tide'), saying('tide at noon'));
  expect(merged).toEqual(saying('low tide at noon'));
});

it('keeps what two people wrote below one paragraph, and how it was marked while somebody wrote in it', () => {
  const item = (text: string, checked: boolean, below: [string, string][] = []) => [
    {
      id: 'a',
      type: 'checkListItem',
      props: { checked },
      content: [{ type: 'text', text, styles: {} }],
      children: below.map(([id, content]) => ({ id, content })),
    },
  ];
  const base = item('tide', false, [
    ['b', 'one'],
    ['c', 'two'],
  ]);
  const mine = item('low tide', false, [
    ['b', 'one of mine'],
    ['c', 'two'],
  ]);
  const theirs = item('tide', true, [
    ['b', 'one'],
    ['c', 'two of theirs'],
    ['d', 'three'],
  ]);
  const both = item('low tide', true, [
    ['b', 'one of mine'],
    ['c', 'two of theirs'],
    ['d', 'three'],
  ]);
  expect(mergeDocuments(base, mine, theirs)).toEqual(both);
});

it.each([
  ['saved by somebody who had not seen it', 'a:one b', 'a:one,more b', 'a:one b:theirs', true],
  ['written into the same words', 'a:one b', 'a:one,more b', 'a:yes,one b', true],
  ['a new paragraph that is not there', 'a', 'a x:new', 'a y:other', true],
  ['gone on with by somebody who had', 'a:one b', 'a:one,more b', 'a:one,more,still b', false],
  ['there in part', 'a b', 'a:1 b:2', 'a:1 b', false],
  ['nothing: something was only deleted', 'a:one b', 'a b', 'a:one b:theirs', false],
])('knows a text that was %s', (_what, base, mine, theirs, lacks) => {
  const versions = [base, mine, theirs].map((text) =>
    parts(text).map(({ id, text: content }) => ({ id, content })),
  );
  expect(lacksAdditions(versions[0]!, versions[1]!, versions[2]!)).toBe(lacks);
});
