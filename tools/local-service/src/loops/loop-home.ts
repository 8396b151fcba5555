// Where the runs of a persistent loop go on: the loop owns one folder, with the files of one repository and branch.
import type { Store } from '../frame/store.ts';
import type { LoopRecord } from '../records/loops.ts';
import { conversationLeftBy, isLive, type PodRecord, pods } from '../records/pods.ts';
import { repositories } from '../records/repositories.ts';

/** The run's pod that made the folder; none when nothing was done yet in the loop's repository and branch. */
export function homeOf(store: Store, loop: LoopRecord): PodRecord | undefined {
  const ofLoop = pods(store).filter((pod) => pod.loop?.id === loop.id);
  // Loops of an older version went on where their last run had been.
  const home = ofLoop.find(({ podKey }) => podKey === loop.homePodKey) ?? ofLoop.at(-1);
  return home && holdsWorkOf(store, home, loop) ? home : undefined;
}

/** What a run's pod goes on with. A run beside another one has a folder of its own, which nothing goes on with. */
export function takeUpHome(store: Store, loop: LoopRecord, home: PodRecord): Partial<PodRecord> {
  const { sandboxPath } = home;
  if (pods(store).find((pod) => isLive(pod) && pod.sandboxPath === sandboxPath)) return {};
  return loop.sessionPersistence
    ? { sandboxPath, conversationOf: conversationLeftBy(store, home) }
    : { sandboxPath };
}

function holdsWorkOf(store: Store, pod: PodRecord, { repositoryId, branchName }: LoopRecord): boolean {
  if (pod.repository?.id !== repositoryId) return false;
  const repository = repositoryId === undefined ? undefined : repositories(store).get(repositoryId);
  return !repository || pod.branchName === (branchName || repository.defaultBranch);
}
