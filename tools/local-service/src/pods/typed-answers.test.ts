/*
 * Checks through typedPermission and typedChoice how text typed in a terminal becomes an answer,
 * with undefined for text that gives none.
 */
import { expect, test } from 'vitest';
import { typedChoice, typedPermission } from './typed-answers.ts';

test.each([
  ['yes', 'yes'],
  [' N ', 'no'],
  ['Always', 'always'],
  ['not yet', undefined],
])('a permission typed as "%s"', (typed, meant) => {
  expect(typedPermission(typed)).toBe(meant);
});

const options = ['Errors', 'Speed', 'Look, and feel'].map((label) => ({ label }));
// In "1, speed,1" the repeated option counts once. One unknown name makes the whole text a free
// answer, but an unknown number gives undefined.
test.each([
  [false, '2', 'Speed'],
  [false, 'errors', 'Errors'],
  [false, 'look, and feel', 'Look, and feel'],
  [false, 'Neither of them', 'Neither of them'],
  [false, '4', undefined],
  [false, 'Skip ', 'skip'],
  [true, '1, speed,1', 'Errors, Speed'],
  [true, 'Errors, and the rest later', 'Errors, and the rest later'],
  [true, '1,7', undefined],
])('a choice among options (several: %s) typed as "%s"', (multiSelect, typed, answer) => {
  expect(typedChoice({ question: 'Which?', options, multiSelect }, typed)).toBe(answer);
});
