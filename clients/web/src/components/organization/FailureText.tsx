// A failure with the service's reason below it.
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';

export function FailureText({ text, cause, t }: { text: string; cause: unknown; t: Translator }) {
  // An undefined cause skips the lookup, and the paragraph appears only when there is a reason to
  // show.
  const reason = cause === undefined ? '' : refusalReason(cause, t, '');
  return (
    <>
      {text}
      {reason && <p className="text-xs">{reason}</p>}
    </>
  );
}
