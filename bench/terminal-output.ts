// What programs print all day, to measure terminals with: build logs, test runs, listings, diffs, tables, progress
// bars, in colours, with wide and combined characters. The same bytes at every call.

const ESC = '\x1b[';
/**
 * `colour` holds the parameters of the escape sequence, from `32` to `48;2;30;60;90`. The end
 * resets everything, so painted text must not be nested: the outer colour would stop with the
 * inner one.
 */
const paint = (colour: string, text: string) => `${ESC}${colour}m${text}${ESC}0m`;

const FILES = [
  'src/session/renew-token.ts',
  'src/terminal/output-queue.ts',
  'packages/core/relay/connection.ts',
  'lib/i18n/messages/ja.json',
  'cmd/runner/main.go',
  'internal/worktree/checkout_test.go',
];
const SENTENCES = [
  'resolved 1284 packages, 17 of them are looking for funding',
  'warning: unused variable `deadline`, help: prefix it with an underscore',
  '構築が完了しました。テストを実行しています。',
  '正在下载依赖项，请稍候……已完成',
  '의존성 설치가 끝났습니다',
  'naïve café — “quoted” text, 12 µs ± 3 %, ① ② ③',
  '🚀 deployed to staging ✅  👩‍💻 reviewed  🇯🇵 region',
  'e\u0301tat pre\u0301ce\u0301dent: a\u0308ndern, n\u0303',
];

/** About `size` bytes, whole lines only. */
export function mixedOutput(size: number): Buffer {
  const lines: Buffer[] = [];
  let length = 0;
  // `length` counts bytes, not characters, and is looked at before each block: the result reaches
  // `size` and passes it by less than the last block. A size of 0 gives an empty buffer.
  for (let i = 0; length < size; i++) {
    const line = Buffer.from(`${block(i)}\r\n`);
    lines.push(line);
    length += line.length;
  }
  return Buffer.concat(lines);
}

function block(i: number): string {
  const file = FILES[(i * 7) % FILES.length]!;
  const sentence = SENTENCES[(i * 5) % SENTENCES.length]!;
  // Spreads neighbouring `i` far apart within 32 bits: 1 gives 2654435761, 2 gives 1013904226.
  // Without the shift the value would outgrow the 32 binary digits printed below.
  const number = (i * 2654435761) >>> 0;
  switch (i % 12) {
    case 0:
      return `${paint('1;34', `[${i % 900}/900]`)} Compiling ${file} (${number % 4000} lines)`;
    case 1:
      return `${paint('32', '✓')} ${file} ${paint('2', `(${number % 90} tests)`)} ${paint('33', `${number % 999}ms`)}`;
    case 2:
      return `2026-03-${String((i % 28) + 1).padStart(2, '0')}T09:${String(i % 60).padStart(2, '0')}:07.${number % 1000}Z INFO  relay: accepted connection from 10.0.${i % 255}.${number % 255}, stream ${number.toString(16)}`;
    case 3:
      return `drwxr-xr-x  ${i % 30} build staff ${String(number % 99999).padStart(7)} Mar ${(i % 28) + 1} 14:02 ${paint('1;34', file)}`;
    // Two lines in one block, so the break between them is written here; `mixedOutput` adds only
    // the last.
    case 4:
      return `${paint('31', `- const previous = queue.take(${i});`)}\r\n${paint('32', `+ const next = await queue.take({ limit: ${i}, signal });`)}`;
    case 5:
      return sentence;
    case 6:
      // Back to the first column and clear the line, then a bar of 40 cells: 54 gives 14 full, 26
      // light and 54%.
      return `\r${ESC}K${paint('36', '█'.repeat(i % 40))}${'░'.repeat(40 - (i % 40))} ${i % 100}% ${sentence}`;
    case 7:
      // The number is padded inside `paint`, since `padStart` would count the escape sequences as
      // width.
      return `│ ${file.padEnd(38)} │ ${paint('38;5;208', String(number % 10000).padStart(8))} │ ${paint('48;2;30;60;90', ' ok ')} │`;
    case 8:
      return `    at async Session.renew (${paint('4', file)}:${i % 400}:${i % 80}) { code: 'E${number % 100}', retry: true }`;
    case 9:
      return `${number.toString(2).padStart(32, '0')} ${number.toString(16)} the quick brown fox jumps over the lazy dog, again and again, until the line is full`;
    case 10:
      return `${paint('1;33', 'warning')}${paint('1', `: ${sentence}`)}\r\n  ${paint('34', '-->')} ${file}:${i % 300}:${i % 60}`;
    default:
      return `PASS ${file} > keeps what was typed while the connection was away > case ${i}`;
  }
}
