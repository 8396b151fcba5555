// Failure on request: tells the service to answer late, with an error, or not at all, so that a client can be
// tried against a bad network. Steered over HTTP at /_control/failures (see the README).

import { invalid } from './problem.ts';

export type Failure =
  | { kind: 'delay'; ms: number }
  | { kind: 'error'; status: number; code?: string; message?: string }
  /** Ends the connection without an answer. */
  | { kind: 'drop' }
  /** Answers, and ends the connection after that many bytes of the body. */
  | { kind: 'cut'; bytes: number };

export interface FailureRule {
  /** Part of the request's path, such as "PodService/ListPods" or "/api/v1/events"; empty matches everything. */
  path: string;
  failure: Failure;
  /** How many requests it strikes; without a number all of them until the rules are cleared. */
  times?: number;
}

export class Failures {
  #rules: FailureRule[] = [];

  get rules(): readonly FailureRule[] {
    return this.#rules;
  }

  add(rule: FailureRule): void {
    this.#rules.push({ ...rule });
  }

  clear(): void {
    this.#rules = [];
  }

  /** What strikes this request: every matching rule, each counted down. The levers themselves always answer. */
  strike(path: string): Failure[] {
    if (path.startsWith('/_control/')) return [];
    const struck = this.#rules.filter((rule) => path.includes(rule.path));
    for (const rule of struck) if (rule.times !== undefined) rule.times--;
    this.#rules = this.#rules.filter((rule) => rule.times === undefined || rule.times > 0);
    return struck.map((rule) => rule.failure);
  }
}

/** Reads a rule that came over HTTP; says what is wrong with one that makes no sense. */
export function parseFailureRule(value: unknown): FailureRule {
  const rule = value as Partial<FailureRule> | null;
  const failure = rule?.failure as Partial<Record<string, unknown>> | undefined;
  const number = (name: string, from: number, to: number) => {
    const given = failure?.[name];
    if (!Number.isInteger(given) || (given as number) < from || (given as number) > to) {
      throw invalid(`"${name}" must be a whole number from ${from} to ${to}`);
    }
    return given as number;
  };
  const text = (name: string) => (typeof failure?.[name] === 'string' ? { [name]: failure[name] } : {});
  const rest = {
    path: typeof rule?.path === 'string' ? rule.path : '',
    ...(rule?.times === undefined ? {} : { times: Math.max(1, Number(rule.times) || 1) }),
  };
  switch (failure?.kind) {
    case 'delay':
      return { ...rest, failure: { kind: 'delay', ms: number('ms', 0, 3_600_000) } };
    case 'error':
      return {
        ...rest,
        failure: { kind: 'error', status: number('status', 400, 599), ...text('code'), ...text('message') },
      };
    case 'drop':
      return { ...rest, failure: { kind: 'drop' } };
    case 'cut':
      return { ...rest, failure: { kind: 'cut', bytes: number('bytes', 0, 1_000_000_000) } };
    default:
      throw invalid('"failure.kind" must be "delay", "error", "drop" or "cut"');
  }
}
