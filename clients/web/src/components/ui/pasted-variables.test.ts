import { expect, test } from 'vitest';
import { pastedAssignments } from './pasted-variables.ts';

test.each([
  [
    'A=1\r\nexport b="x=y"\n# note\n',
    [
      { key: 'A', value: '1' },
      { key: 'b', value: 'x=y' },
    ],
  ],
  ['XAI_API_KEY', undefined],
  ['two words = 3', undefined],
])('pasted %j', (text, rows) => {
  expect(pastedAssignments(text)).toEqual(rows);
});
