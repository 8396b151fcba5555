/*
 * Runs the archive reader on archives built in memory and on ones that the system's `tar` writes,
 * so both the rules for paths and the formats are covered. The path cases go through `packedFiles`
 * before `leadsOut`, because a link's target is joined to its folder while the archive is read.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { type FileToPack, tarGz, zip } from '../testing/packed.ts';
import { leadsOut, packedFiles } from './packed-files.ts';

const MB = 1024 * 1024;

// Depth decides: 'skill/../../SKILL.md' goes 1, 0, -1 and is out. The link '../SKILL.md' in
// skill/docs ends within skill, while '../../secrets' in skill climbs above the top.
test.each<[boolean, FileToPack]>([
  [false, { name: 'skill/SKILL.md' }],
  [false, { name: 'skill/../SKILL.md' }],
  [false, { name: 'skill/notes..md' }],
  [true, { name: '../SKILL.md' }],
  [true, { name: 'skill/../../SKILL.md' }],
  [true, { name: '/etc/passwd' }],
  [true, { name: 'skill\\..\\..\\SKILL.md' }],
  [true, { name: 'C:\\SKILL.md' }],
  [false, { name: 'skill/docs/latest', link: '../SKILL.md' }],
  [true, { name: 'skill/docs', link: '../../secrets' }],
  [true, { name: 'skill/docs', link: '/etc' }],
])('leads out: %s for %j', (expected, file) => {
  for (const archive of [tarGz(file), zip(file)]) {
    const files = packedFiles(archive, MB);
    expect(Array.isArray(files) && files.map(leadsOut)).toEqual([expected]);
  }
});

test('reads what the system’s tar makes, with a name too long for its header', () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvantile-packed-'));
  // The last part alone has 153 characters and a header's name field holds 100, so each format
  // must put the name into an extra entry.
  const long = `skill/${'deep-'.repeat(30)}.md`;
  mkdirSync(join(folder, 'skill'));
  writeFileSync(join(folder, long), '# Deep');
  for (const format of ['gnu', 'pax']) {
    execFileSync('tar', ['-czf', 'skill.tgz', `--format=${format}`, 'skill'], { cwd: folder });
    const files = packedFiles(readFileSync(join(folder, 'skill.tgz')), MB);
    expect(files).toMatchObject([{ name: 'skill/' }, { name: long, size: 6 }]);
  }
  rmSync(folder, { recursive: true });
});

test('distinguishes archives that unpack to too much from files that are none', () => {
  const large = 'a'.repeat(2 * MB);
  for (const pack of [tarGz, zip])
    expect(packedFiles(pack({ name: 'a', content: large }), MB)).toBe('too large');
  // The second text is exactly as long as the shortest zip end, so the search for its mark runs
  // off the front and throws.
  const broken = [Buffer.from(''), Buffer.from('PK, but only by chance'), gzipSync('# No tar'), tarGz()];
  for (const content of broken) expect(packedFiles(content, MB)).toBeUndefined();
});
