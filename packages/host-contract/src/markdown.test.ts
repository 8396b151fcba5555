/*
 * Checks what `parseMarkdown` makes of a text. Fixed examples compare the whole tree, which
 * `drawn` turns into one string, while texts that must survive unchanged go through `textOf`
 * alone. Generated texts then look for lost words only, since their right tree isn't known. The
 * last cases cover sizes and depths at which the result is undefined or the nesting is cut.
 */
import { expect, it } from 'vitest';
import { type MarkdownNode, parseMarkdown, textOf } from './markdown.ts';

/** As HTML, for short. */
const drawn = (nodes: readonly MarkdownNode[] | undefined): string =>
  (nodes ?? ['too much'])
    .map((node) => {
      // Text isn't escaped, so a typed "<b>" looks like a tag in the expected strings.
      if (typeof node === 'string') return node;
      const { tag, children, ...attributes } = node;
      // A field that is present but undefined would be drawn too, so an element must leave out
      // what doesn't apply.
      const own = Object.entries(attributes).map(([name, value]) => ` ${name}=${value}`);
      return `<${tag}${own.join('')}>${drawn(children)}</${tag}>`;
    })
    .join('');

// In "2. a, 3. b, 7. c" the list starts at 2 and has two items when 7 comes: 7 is more than 2 + 2,
// so a second list begins.
it.each([
  ['a **b _c_** ~~d~~ `*e*`', '<p>a <strong>b <em>c</em></strong> <s>d</s> <code>*e*</code></p>'],
  [
    '- [x] a\n- [ ] b\n  1. [c]',
    '<ul><li checked=true><p isTight=true>a</p></li><li checked=false><p isTight=true>b</p><ol><li><p isTight=true>[c]</p></li></ol></li></ul>',
  ],
  [
    '|a|\n|-:|\n|<b>|',
    '<table><thead><tr><th align=right>a</th></tr></thead><tbody><tr><td align=right><b></td></tr></tbody></table>',
  ],
  [
    '|a|\n|-|\n|b<br>**c<br/>d** `<br>`|\n\n<br>',
    '<table><thead><tr><th>a</th></tr></thead><tbody><tr><td>b<br></br><strong>c<br></br>d</strong> <code><br></code></td></tr></tbody></table><p><br></p>',
  ],
  [
    'これは**重要：**明日。**릴리스(1.2)**는',
    '<p>これは<strong>重要：</strong>明日。<strong>릴리스(1.2)</strong>는</p>',
  ],
  ['```js\n a\n```\n3) a\n\n   b', '<pre language=js> a</pre><ol start=3><li><p>a</p><p>b</p></li></ol>'],
  [
    '2. a\n3. b\n7. c',
    '<ol start=2><li><p isTight=true>a</p></li><li><p isTight=true>b</p></li></ol><ol start=7><li><p isTight=true>c</p></li></ol>',
  ],
  ['www.a.example/b). README.md', '<p><a address=http://www.a.example/b>www.a.example/b</a>). README.md</p>'],
  [
    'https://a:b@c.example/%20 [x](file:///d) ftp://e.example',
    '<p><a address=https://a:b@c.example/%20>https://a:b@c.example/%20</a> <a address=file:///d>x</a> ftp://e.example</p>',
  ],
  ['[^1] ![a *b*](c)\n\n[^1]: yes', '<p>[^1] <img address=c>a b</img></p><p>[^1]: yes</p>'],
  [
    '[a] [b][c]\n\n[a]: d\n[c]: https://c.example\n[c]: https://d.example\ne',
    '<p>[a] <a address=https://c.example>b</a></p><p>[a]: d</p><p><a address=https://c.example>c</a>: <a address=https://d.example>https://d.example</a>\ne</p>',
  ],
  [
    '- |a|b|\n  |-|-|\n  |c|`d | e` \\| f| |',
    '<ul><li><table><thead><tr><th>a</th><th>b</th></tr></thead><tbody><tr><td>c</td><td><code>d | e</code> | f</td></tr></tbody></table></li></ul>',
  ],
  [
    '|a|b|\n|-|-|\n|`c | d`|e|',
    '<table><thead><tr><th>a</th><th>b</th></tr></thead><tbody><tr><td><code>c | d</code></td><td>e</td></tr></tbody></table>',
  ],
  ['```npm test\nfailed\n```', '<pre>npm test\nfailed</pre>'],
  ['```ts title="a.ts"\nb\n```', '<pre language=ts>b</pre>'],
  [
    '__now__, **src/lib/**. **D:\\logs\\** Java**Script** see[b](c.md)',
    '<p><strong>now</strong>, <strong>src/lib/</strong>. <strong>D:\\logs\\</strong> Java<strong>Script</strong> see<a address=c.md>b</a></p>',
  ],
])('reads %j', (text, expected) => expect(drawn(parseMarkdown(text))).toBe(expected));

// `textOf` drops the elements but keeps their text: an address may become a link here, while a
// mark taken for formatting would be missing.
it.each([
  '[Status]: failed\n[1]: https://ci.example/run/17\nDuration: 3 min',
  'Error: no such file\n    at open (disk.js:3:9)\n\tat main',
  'docker run \\\n  --rm image',
  'C:\\new\\_folder, "\\\\server\\_share\\#1" and D:\\*.log',
  '__init__.py, src/__tests__/a.ts and __FILE__',
  '2*3*4 m, width*height, 2**8 and 2**9',
  'Nutzer*innen und Kolleg*innen',
  'src/**/*.ts and test/**/*.ts',
  'handlers[name](event) or steps[0](...)',
  '---',
  '+',
])('leaves %j as it was written', (text) => expect(textOf(parseMarkdown(text)!)).toBe(text));

it('gives up nothing but the marks, however they are mixed', () => {
  const marks = [
    '*',
    '**',
    '_',
    '~~',
    '`',
    '[',
    '](b)',
    '![',
    '<b>',
    '<!--',
    '&',
    '\\',
    '"',
    '(',
    ' ',
    ' ',
    '\n',
    '\n\n',
  ];
  const starts = [
    '',
    '> ',
    '- ',
    '1. ',
    '  ',
    '    ',
    '\t',
    '# ',
    '```\n',
    '|-|\n',
    '===\n',
    '- [x] ',
    '[^a]: ',
  ];
  let seed = 1;
  const any = (list: readonly string[]) => {
    // A fixed seed gives the same texts in every run. The product stays below 2^53 and is
    // therefore exact, and the seed never becomes 0, as the modulus is prime.
    seed = (seed * 48_271) % 2_147_483_647;
    return list[seed % list.length]!;
  };
  for (let round = 0; round < 300; round++) {
    // The closing "w" keeps "w1w" from being found within "w10w".
    const words = Array.from({ length: 60 }, (_, index) => `w${index}w`);
    const text = words
      .map(
        (word) =>
          any(marks) + any(marks) + (any(marks) === '\n' ? `\n${any(starts)}${any(starts)}` : '') + word,
      )
      .join('');
    // Addresses and languages are drawn as well, so a word that ended up in one counts as kept.
    const shown = drawn(parseMarkdown(text));
    expect(
      words.filter((word) => !shown.includes(word)),
      text,
    ).toEqual([]);
  }
});

// The first two exceed the permitted depth, the others the 10,000 parts: the table has 200 × 200
// cells, the last text about three parts for each of 5000 repetitions.
it.each([
  ['quotes in quotes', `${'>'.repeat(3000)} x`],
  ['lists in lists', `${'- '.repeat(4000)}x`],
  ['a wide table with short rows', `${'|a'.repeat(200)}|\n${'|-'.repeat(200)}|\n${'b\n'.repeat(200)}`],
  ['more parts than wanted', 'a *b* '.repeat(5000)],
])('leaves it to the caller to show %s as typed', (_what, text) =>
  expect(parseMarkdown(text, 10_000)).toBeUndefined(),
);

it('ignores emphasis in emphasis by the thousand', () => {
  const text = `${'*a '.repeat(3000)}${'a* '.repeat(3000)}`;
  const levels = (nodes: readonly MarkdownNode[]): number =>
    Math.max(0, ...nodes.map((node) => (typeof node === 'string' ? 0 : 1 + levels(node.children))));
  // An element is added only while at most 200 are open, so the deepest is the 201st. The bound
  // leaves some room above that.
  expect(levels(parseMarkdown(text)!)).toBeLessThan(300);
});
