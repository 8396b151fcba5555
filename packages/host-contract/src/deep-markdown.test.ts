/*
 * Holds `isDeepMarkdown` to both sides of its limits: texts that have to be stopped, each built to
 * pass one of them, and long or odd-looking ones that have to get through.
 */
import { expect, it } from 'vitest';
import { isDeepMarkdown } from './deep-markdown.ts';

/**
 * About 300,000 characters. `repeat` drops the fraction, so a part of 7 characters comes 42,857
 * times.
 */
const long = (part: string) => part.repeat(300_000 / part.length);
const table = (columns: number, rows: string) =>
  `${'|a'.repeat(columns)}|\n${'|-'.repeat(columns)}|\n${rows}`;
/**
 * Two more blanks on each line make one more level. The line with 200 blanks is level 101, so 300
 * lines pass the limit of 100, while 20 stay at 20 levels.
 */
const nested = (levels: number) =>
  Array.from({ length: levels }, (_, level) => `${'  '.repeat(level)}- x`).join('\n');

// An open mark outside code weighs 10, so the 101st `*a ` brings 1010, over the limit of 1000.
// Cells add up across tables: each of the nine small ones counts 50 for the line below its head
// and 2500 for its rows, and the eighth reaches 20,400, over 20,000.
it.each([
  ['quotes in quotes', `${'>'.repeat(3000)} x`],
  ['lists in lists, on one line', `${'- '.repeat(4000)}x`],
  ['numbered ones', `${'1. '.repeat(200)}x`],
  ['a list that goes in line by line', nested(300)],
  ['footnotes in footnotes', `${'[^a]: '.repeat(3000)}x`],
  ['quotes around a rule', `${'> '.repeat(3000)}- - -`],
  ['emphasis in emphasis', `${'*a '.repeat(200)}${'a* '.repeat(200)}`],
  ['bold in bold', `${'*'.repeat(3000)}a${'*'.repeat(3000)}`],
  ['links that never end', long('[a](')],
  ['titles of links that never end', '[a](b (c\n'.repeat(1000)],
  ['comments that never end', `a${'<!-- > '.repeat(1000)}`],
  ['marks of two kinds that nothing closes', long('*a_ ')],
  ['ends without a beginning', long('a~ ')],
  ['the same in what only looks like code', `\`${long('*a_ ')}`],
  ['lines that are no list below a text', `a\n${long('2. *a_\n')}`],
  ['lines without a mark below an item', `- \n\t${'a\n'.repeat(15_000)}`],
  ['the same in quotes, again and again', '> a\nb\n'.repeat(15_000)],
  ['underlined headlines', long('a\n===\n')],
  ['a wide table with short rows', table(200, 'b\n'.repeat(200))],
  [
    'many smaller ones, in a quote',
    `> ${table(50, 'b\n'.repeat(50)).replaceAll('\n', '\n> ')}\n\n`.repeat(9),
  ],
])('is not parsed: %s', (_what, text) => expect(isDeepMarkdown(text)).toBe(true));

// These come close to the cases above but differ in what counts. The long table has 8 × 2001 =
// 16,008 cells, and the blank line after it keeps the 9000 lines of text from being counted as
// rows.
it.each([
  ['rows of stars and lines', `${'* '.repeat(3000)}\n\n${'- '.repeat(3000)}\n\n${'*'.repeat(3000)}`],
  ['a headline between stars', `${'*'.repeat(60)}WARNING${'*'.repeat(60)}`],
  ['a form to fill in', 'Name: __________ Date: __________ Place:__________\n'.repeat(200)],
  ['a nested list', nested(20)],
  [
    'a long table, and text below',
    `${table(8, '| text | text | text | |\n'.repeat(2000))}\n\n${'a\n'.repeat(9000)}`,
  ],
  ['a long list', long('- **Why**: [here](https://example.com)\n')],
  ['a long paragraph', long('The quick *brown* fox_jumps over [the](https://example.com) `lazy` dog. ')],
  ['emphasis without blanks around it', long('これは**太字**です。\n\n')],
  ['items with code at the margin', `- a\n\`\`\`\n${'code\n'.repeat(9000)}\`\`\`\n`],
  ['a long text below a list', `- a\n- b\n\n${'text\n'.repeat(9000)}`],
  ['a log', long('2026-01-01 [INFO] some_thing took x_y_z\n')],
  ['pages between rules', long('text\n\n---\n\n')],
  ['remarks and smileys', long('That (the second) is done :) ')],
  ['code with many pointers', `\`\`\`c\n${'char *a, *b[2];\n'.repeat(300)}\`\`\`\n\nThat is *all*.`],
  ['patterns that are marked as code', '`src/*.ts` '.repeat(300)],
])('is parsed: %s', (_what, text) => expect(isDeepMarkdown(text)).toBe(false));
