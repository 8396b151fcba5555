// The messages of a settings page about its last action: an error, which stays, and a success, which disappears by itself.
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
  /** A new object each time, so that the same text is shown again for its full time. */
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
      setError(text) {
        setError(text);
        // It was about an earlier action.
        setSuccess(undefined);
      },
      setSuccess: (text) => setSuccess(text === undefined ? undefined : { text }),
    }),
    [error, success],
  );
}
