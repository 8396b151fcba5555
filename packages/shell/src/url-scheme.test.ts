/*
 * Registers a scheme three times with a fake `xdg-mime` that logs its calls, then checks the log
 * and the desktop entry. All of it stays in a temporary folder, which the stubbed variables put in
 * place of the user's data folder and first in `PATH`.
 */
import { chmod, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterEach, expect, it, vi } from 'vitest';
import { registerUrlScheme } from './url-scheme.ts';

afterEach(() => vi.unstubAllEnvs());

it.runIf(process.platform === 'linux')(
  'tells the system of the scheme until it has heard, and then no more',
  async () => {
    const folder = await mkdtemp(join(tmpdir(), 'url-scheme-'));
    const calls = join(folder, 'calls');
    vi.stubEnv('XDG_DATA_HOME', folder);
    vi.stubEnv('PATH', folder + delimiter + process.env.PATH);
    const start = async (status: number) => {
      await writeFile(
        join(folder, 'xdg-mime'),
        `#!/bin/sh\necho "$3" ${status} >> "${calls}"\nexit ${status}\n`,
      );
      await chmod(join(folder, 'xdg-mime'), 0o755);
      return registerUrlScheme({
        appName: 'Sample',
        scheme: 'sample',
        command: ['/Größe/sample', '--', 'a "b" $c'],
      });
    };
    // The failed call removes the entry again, so the second start registers anew; the third finds
    // the same content and calls nothing. Hence two lines in the log.
    await expect(start(1)).rejects.toThrow('xdg-mime ended with status 1');
    await start(0);
    await start(0);
    expect(await readFile(calls, 'utf8')).toBe('x-scheme-handler/sample 1\nx-scheme-handler/sample 0\n');
    // xdg-open takes quotes for part of a program's name, so only what needs them has them.
    const entry = await readFile(join(folder, 'applications', 'sample-link.desktop'), 'utf8');
    // `a "b" $c` is escaped twice: first a backslash goes before each quote and the dollar sign,
    // then each backslash is doubled.
    expect(entry).toContain(String.raw`Exec=/Größe/sample -- "a \\"b\\" \\$c" %u`);
    await rm(folder, { recursive: true });
  },
);
