// What to fetch whenever the realtime connection is established. Stores register their refetch here; the realtime provider
// runs them.

export type ReconnectPriority = 'immediate' | 'deferred' | 'low';

export interface ReconnectJob {
  name: string;
  /** Starts the refetch and returns at once. It has to handle its failures itself. */
  fn: () => void;
  priority: ReconnectPriority;
}

export const PRIORITY_DELAY: Readonly<Record<ReconnectPriority, number>> = {
  immediate: 0,
  deferred: 200,
  low: 500,
};

export class ReconnectRegistry {
  readonly #jobs = new Set<ReconnectJob>();

  /** Returns the function to unregister. */
  register(job: ReconnectJob): () => void {
    const registered = { ...job };
    this.#jobs.add(registered);
    return () => {
      this.#jobs.delete(registered);
    };
  }

  /** Runs every job after the delay of its priority. Returns the function that cancels the jobs that have not started. */
  execute(): () => void {
    const timers: ReturnType<typeof setTimeout>[] = [];
    for (const [priority, jobs] of Map.groupBy(this.#jobs, (job) => job.priority)) {
      const run = () => {
        for (const job of jobs) runJob(job);
      };
      if (PRIORITY_DELAY[priority] === 0) run();
      else timers.push(setTimeout(run, PRIORITY_DELAY[priority]));
    }
    return () => {
      for (const timer of timers) clearTimeout(timer);
    };
  }
}

/** An error in one job must not stop the others. */
function runJob(job: ReconnectJob): void {
  try {
    job.fn();
  } catch (error) {
    console.error(`[ReconnectRegistry] ${job.name} failed:`, error);
  }
}

export const reconnectRegistry = new ReconnectRegistry();
