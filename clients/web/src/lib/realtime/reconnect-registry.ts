// What to fetch again whenever the realtime connection is there (again). Stores register their refetch here when
// they load; the realtime provider runs them.

export type ReconnectPriority = 'immediate' | 'deferred' | 'low';

export interface ReconnectJob {
  name: string;
  /** Starts the refetch and returns at once; the job deals with its own failure. */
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

  /** Gives the function that removes exactly this job. */
  register(job: ReconnectJob): () => void {
    const registered = { ...job };
    this.#jobs.add(registered);
    return () => {
      this.#jobs.delete(registered);
    };
  }

  /** Runs every job after the delay of its priority. The result stops the jobs that have not started. */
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

/** A job that throws must not keep the others from running. */
function runJob(job: ReconnectJob): void {
  try {
    job.fn();
  } catch (error) {
    console.error(`[ReconnectRegistry] ${job.name} failed:`, error);
  }
}

export const reconnectRegistry = new ReconnectRegistry();
