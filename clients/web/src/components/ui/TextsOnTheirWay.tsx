// Texts that the user has sent and the service has not confirmed yet. On a good line they never show.
import { type ReactNode, useEffect, useState } from 'react';
import { type ArrivedMessage, type DraftRecord, stillUnconfirmed } from '@/lib/drafts/draft-record.ts';

export interface TextsOnTheirWayProps {
  draft: DraftRecord;
  readArrived: () => readonly ArrivedMessage[];
  /** How long an answer may take before they show. By default a second, since what stands below them moves then. */
  patienceMs?: number;
  /** Stands above the first. */
  heading?: ReactNode;
  /** Of each text. */
  className?: string;
}

export function TextsOnTheirWay({
  draft,
  readArrived,
  patienceMs = 1000,
  heading,
  className = '',
}: TextsOnTheirWayProps) {
  if (draft.sending.length === 0) return null;
  const waiting = stillUnconfirmed(draft, readArrived()).filter(({ text }) => text);
  return waiting.map(({ id, text }, index) => (
    <Late key={id} patienceMs={patienceMs}>
      {index === 0 && heading}
      <p className={`whitespace-pre-line break-words ${className}`}>{text}</p>
    </Late>
  ));
}

function Late({ patienceMs, children }: { patienceMs: number; children: ReactNode }) {
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), patienceMs);
    return () => clearTimeout(timer);
  }, [patienceMs]);
  return isLate && <div className="opacity-50">{children}</div>;
}
