// One numbered step of the set-up.
import type { ReactNode } from 'react';

/**
 * Lays out a step as a list item, with its number in a circle beside the title and content.
 * Callers must place it inside a list and pass `num` themselves, since nothing here counts.
 */
export interface SetupStepProps {
  num: number;
  title: string;
  children: ReactNode;
}

export function SetupStep({ num, title, children }: SetupStepProps) {
  return (
    <li className="flex gap-4">
      <StepNumber num={num} />
      <section className="min-w-0 flex-1">
        <h2 className="mb-3 font-semibold text-base leading-7">{title}</h2>
        {children}
      </section>
    </li>
  );
}

function StepNumber({ num }: { num: number }) {
  return (
    <span className="grid size-7 shrink-0 place-items-center rounded-full bg-primary font-semibold text-control text-primary-foreground">
      {num}
    </span>
  );
}
