import { mkdtemp, readdir, rm, utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { sweepFormerFiles } from './former-files.ts';

it('keeps the files of the last build, however old it is, and those that were replaced in the last days', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'former-files-'));
  const daysAgo = (days: number) => Date.now() - days * 24 * 3600 * 1000;
  const build = async (name: string, days: number) => {
    await writeFile(join(folder, name), '');
    await utimes(join(folder, name), new Date(), new Date(daysAgo(days)));
  };
  await build('first', 30);
  await build('second', 20);
  // The second build replaced the first one 20 days ago; a third one begins.
  await sweepFormerFiles(folder, daysAgo(21));
  expect(await readdir(folder)).toEqual(['second']);
  // And at once a fourth: an application that was started from the second is still open.
  await sweepFormerFiles(folder, Date.now());
  expect(await readdir(folder)).toEqual(['second']);
  await rm(folder, { recursive: true });
});
