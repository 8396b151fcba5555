// Renders LaTeX. This file imports the typesetting library, so it is loaded on demand.

import katex from 'katex';
import { useLayoutEffect, useRef } from 'react';
import 'katex/dist/katex.min.css';

export interface TypesetEquationProps {
  latex: string;
  inline: boolean;
}

/** Limits for sources from other users: no endless macros, and no formula that covers the page. */
const LIMITS = { maxExpand: 1000, maxSize: 20, trust: false };

export default function TypesetEquation({ latex, inline }: TypesetEquationProps) {
  const place = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    const element = place.current;
    if (!element) return;
    try {
      katex.render(latex, element, {
        ...LIMITS,
        displayMode: !inline,
        throwOnError: false,
        errorColor: 'var(--destructive)',
        strict: 'ignore',
      });
    } catch {
      element.textContent = latex;
    }
  }, [latex, inline]);
  return <span ref={place} className="max-h-96 min-w-0 overflow-auto [&_.katex-display]:my-1" />;
}
