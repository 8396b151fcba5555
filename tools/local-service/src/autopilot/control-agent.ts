// The control agent of the demonstration: what it makes of a task, step by step. It plays a role; the pod that it
// steers is real.

/** The thinking that clients show, in its own JSON form. */
export interface Thinking {
  iteration: number;
  decision_type: 'CONTINUE' | 'TASK_COMPLETED' | 'NEED_HUMAN_HELP' | 'GIVE_UP';
  reasoning: string;
  confidence: number;
  action: { type: 'observe' | 'send_input' | 'wait' | 'none'; content: string; reason: string };
  help_request?: { reason: string; context: string; terminal_excerpt: string };
  progress: { summary: string; completed_steps: string[]; remaining_steps: string[]; percent: number };
}

const STEPS = ['Look at what is there', 'Make the change', 'Check the result'];

/** Natural words for an agent; commands that change nothing for a shell. */
const INPUTS = {
  acp: (task: string) => [
    `Look at the files and plan: ${task}`,
    `Now do it: ${task}`,
    `Check the result: ${task}`,
  ],
  pty: () => ['ls -la', 'git status --short || true', 'echo "All done"'],
};

/** What it decides before an iteration; undefined once the task is complete. */
export function nextMove(
  iteration: number,
  { task, mode }: { task: string; mode: string },
): Thinking | undefined {
  const isStuck = /\bstuck\b/i.test(task);
  const step = isStuck ? 0 : iteration - 1;
  const input = INPUTS[mode === 'acp' ? 'acp' : 'pty'](task || 'go on where you are')[step];
  if (input === undefined) return undefined;
  return {
    iteration,
    decision_type: 'CONTINUE',
    reasoning: isStuck
      ? 'The last attempt changed no file. I try the same step once more.'
      : `${STEPS[step]} comes next. The pod is ready for it.`,
    confidence: isStuck ? 0.4 : 0.7 + step * 0.1,
    action: { type: 'send_input', content: input, reason: STEPS[step] ?? '' },
    progress: progressAfter(step),
  };
}

export function completed(iteration: number): Thinking {
  return {
    iteration,
    decision_type: 'TASK_COMPLETED',
    reasoning: 'Every step is done and the last check was good.',
    confidence: 0.95,
    action: { type: 'none', content: '', reason: '' },
    progress: progressAfter(STEPS.length),
  };
}

export function needsHelp(iteration: number, reason: string, excerpt: string): Thinking {
  return {
    iteration,
    decision_type: 'NEED_HUMAN_HELP',
    reasoning: reason,
    confidence: 0.3,
    action: { type: 'wait', content: '', reason },
    help_request: { reason, context: `Iteration ${iteration}`, terminal_excerpt: excerpt },
    progress: progressAfter(Math.min(iteration - 1, STEPS.length - 1)),
  };
}

function progressAfter(done: number): Thinking['progress'] {
  return {
    summary: `${done} of ${STEPS.length} steps`,
    completed_steps: STEPS.slice(0, done),
    remaining_steps: STEPS.slice(done),
    percent: Math.round((done / STEPS.length) * 100),
  };
}
