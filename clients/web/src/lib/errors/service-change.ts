// Store actions that change something at the service: a failure stays in the store's `error` as text, and reaches the
// screen that asked as well.

import { errorMessageOr } from './api-error.ts';

/** `fallback` is the text for a failure that carries none. */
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
