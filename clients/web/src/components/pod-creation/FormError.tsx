// Why a form could not do what it was asked to. Assistive technology reads it at once.
import type { ReactNode } from 'react';

export function FormError({ text }: { text: ReactNode }) {
  if (!text) return null;
  return (
    <p
      role="alert"
      className="break-words rounded-md border border-destructive/40 bg-destructive/10 px-3 py-2 text-control text-destructive"
    >
      {text}
    </p>
  );
}
