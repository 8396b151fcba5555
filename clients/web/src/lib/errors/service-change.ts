// For store actions that change something at the service: a failure is stored in `error` as text, and the action rejects.

import { errorMessageOr } from './api-error.ts';

/** `fallback` is the text for a failure without a message. */
export type ServiceChange = <Result>(fallback: string, work: () => Promise<Result>) => Promise<Result>;

export function serviceChange(keep: (state: { error: string }) => void): ServiceChange {
  return async (fallback, work) => {
    try {
      return await work();
    } catch (error) {
      keep({ error: errorMessageOr(error, fallback) });
      throw error;
    }
  };
}
