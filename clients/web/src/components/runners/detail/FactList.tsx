// Labels with their values, one below the other.
import type { ReactNode } from 'react';

export type Fact = readonly [label: string, value: ReactNode];

/** Facts that aren't there are left out. */
export function FactList({ facts }: { facts: readonly (Fact | false | undefined)[] }) {
  return (
    <dl className="grid grid-cols-[minmax(7rem,auto)_minmax(0,1fr)] gap-x-4 gap-y-2">
      {facts
        .filter((fact) => fact !== undefined && fact !== false)
        .map(([label, value]) => (
          <div key={label} className="contents">
            <dt className="text-muted-foreground">{label}</dt>
            <dd className="min-w-0 select-text break-words tabular-nums">{value}</dd>
          </div>
        ))}
    </dl>
  );
}
