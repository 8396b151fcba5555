import { expect, it } from 'vitest';
import { readShellArguments } from './shell-arguments.ts';

it('takes its own arguments out, and none that stands behind "--", where addresses from outside do', () => {
  expect(readShellArguments(['--headless', 'a', '--', 'app://x', '--user-data-dir=/elsewhere'])).toEqual({
    userDataFolder: undefined,
    headless: true,
    developerPort: undefined,
    rest: ['a', 'app://x', '--user-data-dir=/elsewhere'],
  });
});
