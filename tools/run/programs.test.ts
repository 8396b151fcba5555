/*
 * Checks the PATH and spawn helpers for Windows and POSIX rules on any machine, since each call is
 * given its platform instead of reading the real one. The PATH cases make a round trip: what one
 * helper puts in front, the other has to strip again.
 */
import { expect, it } from 'vitest';
import { callOf, ownNode, withOwnPrograms, withoutOwnPrograms } from './programs.mjs';

/**
 * Each `user` starts with a sibling project's `.bin`, where stripping must stop; the later
 * root-level `.bin` therefore stays, although the same folder within `npm` goes.
 */
const systems = [
  {
    system: 'win32',
    root: String.raw`C:\Users\John Doe\corvantile`,
    node: String.raw`C:\Users\John Doe\corvantile\node_modules\node\bin\node.exe`,
    npm: String.raw`C:\Users\John Doe\corvantile\node_modules\.bin;C:\Users\node_modules\.bin;C:\node_modules\.bin;C:\Program Files\nodejs\node_modules\npm\node_modules\@npmcli\run-script\lib\node-gyp-bin`,
    user: String.raw`C:\Users\John Doe\mine\node_modules\.bin;C:\Program Files\nodejs;C:\node_modules\.bin`,
  },
  {
    system: 'darwin',
    root: '/Users/john doe/corvantile/',
    node: '/Users/john doe/corvantile/node_modules/node/bin/node',
    npm: '/Users/john doe/corvantile/node_modules/.bin:/Users/node_modules/.bin:/node_modules/.bin:/usr/local/lib/node_modules/npm/node_modules/@npmcli/run-script/lib/node-gyp-bin',
    user: '/Users/john doe/mine/node_modules/.bin:/usr/local/bin:/node_modules/.bin',
  },
] as const;

it.each(systems)(
  "on $system the project's own programs come first in PATH, and the user's own get theirs back",
  ({ system, root, node, npm, user }) => {
    expect(ownNode(root, system)).toBe(node);
    const separator = system === 'win32' ? ';' : ':';
    const path = withOwnPrograms(root, `${npm}${separator}${user}`, system);
    // The leading dot matches either kind of slash, so `/bin/node` becomes `/bin:` and the first
    // entry must be exactly that folder.
    expect(path.startsWith(node.replace(/.node(\.exe)?$/, separator))).toBe(true);
    expect(withoutOwnPrograms(root, path, system)).toBe(user);
  },
);

it('starts npm through a shell on Windows alone, also for a folder with a space', () => {
  const args = ['run', 'build', '--', '--outDir', String.raw`C:\Users\John Doe\release`];
  expect(callOf('npm', args, 'linux')).toEqual(['npm', args, { shell: false }]);
  // Only the argument with a space gets quotes.
  expect(callOf('npm', args, 'win32')).toEqual([
    String.raw`npm run build -- --outDir "C:\Users\John Doe\release"`,
    [],
    { shell: true },
  ]);
});
