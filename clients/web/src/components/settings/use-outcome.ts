// What a settings page says about the last thing done there: one error, which stays, and one success, which goes by itself.
import { useEffect, useMemo, useState } from 'react';

const SUCCESS_MS = 3000;

export interface Outcome {
  error: string | undefined;
  success: string | undefined;
  setError: (text: string | undefined) => void;
  setSuccess: (text: string | undefined) => void;
}

export function useOutcome(): Outcome {
  const [error, setError] = useState<string>();
  /** An object of its own each time, so that its time begins anew for the same text too. */
  const [success, setSuccess] = useState<{ text: string }>();

  useEffect(() => {
    if (!success) return;
    const timer = setTimeout(() => setSuccess(undefined), SUCCESS_MS);
    return () => clearTimeout(timer);
  }, [success]);

  return useMemo(
    () => ({
      error,
      success: success?.text,
      setError,
      setSuccess: (text) => setSuccess(text === undefined ? undefined : { text }),
    }),
    [error, success],
  );
}
