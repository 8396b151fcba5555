// The control agent of the demonstration. It hands the task on as it is, once; the pod that does it is real.
import { commandIn } from '../pods/agent-script.ts';

/** The thinking that clients show, in its own JSON form. */
export interface Thinking {
  iteration: number;
  /**
   * The driver acts on TASK_COMPLETED and NEED_HUMAN_HELP by name. For the others it goes by the
   * type of the action.
   */
  decision_type: 'CONTINUE' | 'TASK_COMPLETED' | 'NEED_HUMAN_HELP' | 'GIVE_UP';
  reasoning: string;
  confidence: number;
  action: { type: 'observe' | 'send_input' | 'wait' | 'none'; content: string; reason: string };
  help_request?: { reason: string; context: string; terminal_excerpt: string };
  progress: { summary: string; completed_steps: string[]; remaining_steps: string[]; percent: number };
}

export interface Situation {
  iteration: number;
  task: string;
  mode: string;
  /** The pod has done what it was given. */
  isDone: boolean;
}

/** What it decides before an iteration. */
export function nextMove({ iteration, task, mode, isDone }: Situation): Thinking {
  // An agent takes the whole task, or a fixed sentence if it is empty. A terminal takes only a
  // command named in the task, and `undefined` means that there is none to type.
  const input = mode === 'acp' ? task || 'Go on where you are' : commandIn(task);
  const progress = progressOf(task, isDone);
  if (input !== undefined && !isDone) {
    return {
      iteration,
      decision_type: 'CONTINUE',
      reasoning: 'The pod is ready for the task.',
      confidence: 0.8,
      action: { type: 'send_input', content: input, reason: 'This is the task' },
      progress,
    };
  }
  // Matches the whole word only: "a stuck build" does, "unstuck" doesn't. As this comes before the
  // check for completion, such a task is observed even after the pod has done it, until the
  // driver's threshold asks for help.
  if (/\bstuck\b/i.test(task)) {
    return {
      iteration,
      decision_type: 'CONTINUE',
      reasoning: 'No file has changed since the last look. I wait a little longer.',
      confidence: 0.4,
      action: { type: 'observe', content: '', reason: 'Look whether a file has changed' },
      progress,
    };
  }
  if (!isDone) {
    const reason =
      'This autopilot only demonstrates: in a terminal it types a command that the task names, as in: run `npm test`';
    return needsHelp(iteration, reason, task);
  }
  // The caller passes the number of the iteration that would come next. Completion begins none, so
  // it is counted to the last one: asked for 2, it answers 1.
  return {
    iteration: iteration - 1,
    decision_type: 'TASK_COMPLETED',
    reasoning: 'The pod has done the task.',
    confidence: 0.95,
    action: { type: 'none', content: '', reason: '' },
    progress,
  };
}

export function needsHelp(iteration: number, reason: string, task: string): Thinking {
  return {
    iteration,
    decision_type: 'NEED_HUMAN_HELP',
    reasoning: reason,
    confidence: 0.3,
    action: { type: 'wait', content: '', reason },
    help_request: { reason, context: 'This is the task', terminal_excerpt: task },
    progress: progressOf(task, false),
  };
}

/**
 * There is a single step, so progress is either 0 or 100 percent.
 */
function progressOf(task: string, isDone: boolean): Thinking['progress'] {
  const steps = [task || 'Go on'];
  return {
    summary: isDone ? 'The task is done' : 'The task is not done yet',
    completed_steps: isDone ? steps : [],
    remaining_steps: isDone ? [] : steps,
    percent: isDone ? 100 : 0,
  };
}
