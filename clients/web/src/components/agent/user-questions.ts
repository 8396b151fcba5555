// The questions that an agent puts to the user, and the answers as the agent gets them.
import { isJsonObject, parseJsonObject } from '@corvantile/state/messages/json-text.ts';

export interface UserQuestion {
  /** Names the question within its form. */
  readonly question: string;
  readonly options?: readonly { readonly label: string; readonly description?: string }[];
  readonly multiSelect?: boolean;
}

/** Nothing when the arguments hold no questions that can be asked. */
export function parseQuestions(argumentsJson: string): UserQuestion[] | undefined {
  const questions = parseJsonObject(argumentsJson)?.questions;
  if (!Array.isArray(questions) || !questions.every(isQuestion)) return undefined;
  return questions;
}

function isQuestion(value: unknown): value is UserQuestion {
  return (
    isJsonObject(value) &&
    typeof value.question === 'string' &&
    (value.options === undefined || isOptionList(value.options))
  );
}

function isOptionList(value: unknown): boolean {
  return (
    Array.isArray(value) && value.every((option) => isJsonObject(option) && typeof option.label === 'string')
  );
}

export interface Answer {
  /** Labels, in the order in which they were chosen. */
  readonly chosen: readonly string[];
  /** Replaces the chosen options, unless it is empty. */
  readonly typed: string;
}

export const NO_ANSWER: Answer = { chosen: [], typed: '' };

/** Choosing takes back what was typed; among several choices it also takes back an earlier choice. */
export function choose({ multiSelect }: UserQuestion, { chosen }: Answer, label: string): Answer {
  if (!multiSelect) return { chosen: [label], typed: '' };
  const others = chosen.filter((other) => other !== label);
  return { chosen: others.length < chosen.length ? others : [...chosen, label], typed: '' };
}

export function answerText({ chosen, typed }: Answer): string {
  return typed || chosen.join(', ');
}
