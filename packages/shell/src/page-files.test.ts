/*
 * Writes a small page and its script to a temporary folder, lets `PageFiles` read them ahead, then
 * overwrites both and compares the answers from before and after.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, it } from 'vitest';
import { PageFiles } from './page-files.ts';
import { StartFunctions } from './start-functions.ts';

it('every window gets the page with which the application started, whatever was built since', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'page-files-'));
  const pages = pathToFileURL(`${folder}/`);
  const build = (version: string) =>
    Promise.all([
      writeFile(join(folder, 'index.html'), `<script src="./first.js"></script>${version}`),
      writeFile(join(folder, 'first.js'), version),
    ]);
  await build('old');
  const files = new PageFiles(pages, new StartFunctions(join(folder, 'functions.json'), pages));
  await files.prepare();
  const shown = async () => {
    const answers = await Promise.all(['/', '/first.js'].map((path) => files.answer(path)));
    return answers.map(({ body }) => Buffer.from(body, 'base64').toString());
  };
  // `prepare` waits for the page alone, not for `/first.js`, which it found in the `src`. Asking
  // here waits for that read too, so the second build can't overtake it.
  const first = await shown();
  await build('new');
  // Neither path begins with `/assets/`, so the first round left both prepared answers in place.
  expect(await shown()).toEqual(first);
  await rm(folder, { recursive: true });
});
