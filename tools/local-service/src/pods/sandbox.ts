// A pod's folder. A repository whose address a user entered is cloned into a folder within: the home of the pod's
// programs, where they leave files of their own, stays outside. In place of any other repository, shells and agents get a
// few files of a sample project, in a git repository that has the pod's branch and no commit yet.
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { PodRecord } from '../records/pods.ts';

/** Where the pod's programs start. */
export function workFolder(folder: string, { origin, repository }: PodRecord): string {
  if (!origin) return folder;
  const name = repository?.slug.split('/').findLast((part) => /[^.]/.test(part)) ?? '';
  return join(folder, name.replace(/[^\p{L}\p{N}._-]+/gu, '-').slice(0, 60) || 'repository');
}

export function prepareSandbox(folder: string, pod: PodRecord): void {
  if (existsSync(folder)) return;
  mkdirSync(folder, { recursive: true });
  if (!pod.repository || pod.origin) return;
  for (const part of ['objects', 'refs']) mkdirSync(join(folder, '.git', part), { recursive: true });
  for (const [path, content] of Object.entries(filesOf(pod.repository.name, pod.branchName || 'main'))) {
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), content);
  }
}

function filesOf(repository: string, branch: string): Record<string, string> {
  return {
    '.git/HEAD': `ref: refs/heads/${branch}\n`,
    'README.md': `# ${repository}\n\nA sample of the repository, on the branch ${branch}.\n\nRun the tests with \`npm test\`.\n`,
    'package.json': `${JSON.stringify(
      { name: repository, private: true, type: 'module', scripts: { test: 'node --test' } },
      null,
      2,
    )}\n`,
    'src/fares.js': `// Fares are counted in cents, so that nothing is lost on the way.
export function total(cents, passengers) {
  return passengers.reduce((sum, { share }) => sum + Math.round(cents * share), 0);
}
`,
    'src/fares.test.js': `import assert from 'node:assert/strict';
import { test } from 'node:test';
import { total } from './fares.js';

test('a child travels for half the fare', () => {
  assert.equal(total(2400, [{ share: 1 }, { share: 0.5 }]), 3600);
});
`,
  };
}
