// The second line of a runner in a list: its load, its system, and anything that the caller adds.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import type { ReactNode } from 'react';
import { hostSystem } from './detail/machine-facts.ts';

export function RunnerFacts({ runner, children }: { runner: CachedRunner; children?: ReactNode }) {
  const system = runner.host_info && hostSystem(runner.host_info);
  return (
    <span className="flex min-w-0 gap-1 truncate font-normal text-muted-foreground text-xs tabular-nums">
      <span>
        {runner.current_pods}/{runner.max_concurrent_pods} pods
      </span>
      {system && <span className="truncate">· {system}</span>}
      {children}
    </span>
  );
}
