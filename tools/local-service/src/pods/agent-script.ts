// What the demonstration agent does with a prompt. It plays a role, but its tools are real: it lists, reads and writes
// in the pod's folder, and runs commands there.
import { readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { PlanStep } from './agent-conversation.ts';
import { LONGEST_OUTPUT, runProgram } from './program.ts';

/** What the script may do; everything rejects when the user interrupts. */
export interface AgentVoice {
  readonly folder: string;
  readonly environment: Record<string, string>;
  readonly interrupted: AbortSignal;
  say(text: string): Promise<void>;
  think(text: string): Promise<void>;
  plan(steps: PlanStep[]): void;
  /** Asks for permission where the mode wants it, does the work, shows the outcome. */
  tool(name: string, args: object, description: string, work: () => Promise<string>): Promise<ToolOutcome>;
  /** The user's answers by question, undefined when they skipped. */
  ask(questions: Question[]): Promise<Record<string, string> | undefined>;
  warn(message: string): void;
}

/** `failure` is why there is no output: what went wrong, or that it was not allowed. */
export type ToolOutcome = { output: string } | { failure: string };

export interface Question {
  question: string;
  options: { label: string; description?: string }[];
  multiSelect: boolean;
}

/** Gives whether the agent did what it was asked for. */
type Task = (agent: AgentVoice, words: RegExpExecArray) => Promise<boolean>;

const NAMED_COMMAND = /\brun\s+`([^`]+)`/i;

/** The command that a prompt asks for by name. */
export const commandIn = (prompt: string): string | undefined => NAMED_COMMAND.exec(prompt)?.[1];

/** The commands that the agent proposes. */
const [LIST, SHOW] = process.platform === 'win32' ? ['dir', 'type'] : ['ls -l', 'cat'];

/** What the agent does when a prompt holds certain words. */
const TASKS: readonly [words: RegExp, task: Task][] = [
  [NAMED_COMMAND, (agent, [, command = '']) => runCommand(agent, command)],
  [/\bask\b|\bquestion/i, askBack],
  [/\bfail/i, failATool],
  [/\blong\b/i, speakAtLength],
];

export const hasKnownTask = (prompt: string) => TASKS.some(([words]) => words.test(prompt));

export async function answerPrompt(agent: AgentVoice, prompt: string): Promise<boolean> {
  for (const [words, task] of TASKS) {
    const found = words.exec(prompt);
    if (found) return task(agent, found);
  }
  return workOnTask(agent, prompt);
}

/** The agent's answer to a short question in a channel, for which it needs no tools and no permission. */
export async function answerColleague(folder: string): Promise<string> {
  const files = (await readdir(folder)).filter((name) => !name.startsWith('.'));
  if (files.length === 0) return 'There is nothing in my folder yet. What shall I begin with?';
  const listed = files.slice(0, 5).map((name) => `- \`${name}\``);
  return `I have **${counted(files, 'file')}** here:\n\n${listed.join('\n')}\n\nAsk me to run a command, for example: run \`${LIST}\``;
}

const counted = ({ length }: string[], what: string) => `${length} ${what}${length === 1 ? '' : 's'}`;

async function workOnTask(agent: AgentVoice, prompt: string): Promise<boolean> {
  const titles = ['Look at the folder', 'Write down what to do', 'Report back'];
  const plan = (done: number) =>
    agent.plan(
      titles.map((title, index) => ({
        title,
        status: index < done ? 'completed' : index === done ? 'in_progress' : 'pending',
      })),
    );
  await agent.think(
    `The task is: ${prompt.trim()}\nFirst I need to know what is here, then I can plan the change.`,
  );
  plan(0);
  const listing = await agent.tool('ListFiles', { path: '.' }, 'List the files of this pod', async () =>
    (await readdir(agent.folder)).filter((name) => !name.startsWith('.')).join('\n'),
  );
  const files = ('output' in listing ? listing.output : '').split('\n').filter(Boolean);
  plan(1);
  const note = `# Task\n\n${prompt.trim()}\n\n## Files looked at\n\n${files.map((file) => `- ${file}`).join('\n')}\n`;
  const written = await agent.tool('Write', { path: 'TASK.md', content: note }, 'Write TASK.md', async () => {
    const path = join(agent.folder, 'TASK.md');
    // A cloned repository may hold a link of that name, which leads out of the folder.
    await rm(path, { force: true });
    await writeFile(path, note, { flag: 'wx' });
    return `${note.length} characters written`;
  });
  plan(2);
  await agent.say(
    'failure' in written
      ? `I looked at ${counted(files, 'file')} and left everything as it is: ${written.failure}.`
      : `I looked at **${counted(files, 'file')}** and wrote the task down in \`TASK.md\`:\n\n| Step | State |\n|---|---|\n| Look | done |\n| Note | done |\n\nAsk me to run a command in this pod, for example: run \`${SHOW} TASK.md\``,
  );
  plan(3);
  return 'output' in written;
}

async function runCommand(agent: AgentVoice, command: string): Promise<boolean> {
  const outcome = await agent.tool('Bash', { command }, `Run ${command}`, () => runInFolder(command, agent));
  if ('failure' in outcome) {
    await agent.say(`The command did not go through: ${outcome.failure}`);
    return false;
  }
  const { output } = outcome;
  const lines = output.split('\n').filter(Boolean);
  const more = output.length < LONGEST_OUTPUT ? '' : 'more than ';
  const block = `\n\n\`\`\`\n${output.slice(0, 4000).trimEnd()}\n\`\`\``;
  await agent.say(
    lines.length > 0 ? `It printed ${more}${counted(lines, 'line')}.${block}` : 'It printed nothing.',
  );
  return true;
}

async function askBack(agent: AgentVoice): Promise<boolean> {
  const answers = await agent.ask([
    {
      question: 'Which part should I begin with?',
      options: [
        { label: 'Interface', description: 'what people see' },
        { label: 'Service', description: 'what it talks to' },
      ],
      multiSelect: false,
    },
    {
      question: 'What should the tests cover?',
      options: [{ label: 'Errors' }, { label: 'Speed' }, { label: 'Accessibility' }],
      multiSelect: true,
    },
  ]);
  if (!answers) {
    await agent.say('Then I decide by myself and begin with the interface.');
    return true;
  }
  const lines = Object.entries(answers).map(
    ([question, answer]) => `- ${question} **${answer || 'no answer'}**`,
  );
  await agent.say(`Understood:\n\n${lines.join('\n')}`);
  return true;
}

async function failATool(agent: AgentVoice): Promise<boolean> {
  const missing = join(agent.folder, 'no-such-file.txt');
  await agent.tool('Read', { path: 'no-such-file.txt' }, 'Read no-such-file.txt', () =>
    readFile(missing, 'utf8'),
  );
  agent.warn('A tool failed; going on without its result');
  await agent.say('The file is not there, so I could not read it.');
  return false;
}

async function speakAtLength(agent: AgentVoice): Promise<boolean> {
  for (let paragraph = 1; paragraph <= 40; paragraph++) {
    await agent.say(
      `${paragraph}. A longer answer arrives in pieces, and the panel should follow it without jumping or losing a word. `,
    );
    await agent.say('\n\n');
  }
  return true;
}

async function runInFolder(
  command: string,
  { folder, environment, interrupted }: AgentVoice,
): Promise<string> {
  const place = { folder, environment, shell: true };
  // Otherwise Windows prints in the encoding of its language.
  const line = process.platform === 'win32' ? `chcp 65001 >nul & ${command}` : command;
  const { status, output, errors } = await runProgram(line, [], place, interrupted);
  interrupted.throwIfAborted();
  if (status !== 0) throw new Error(errors.trim() || output.trim() || `It ended with status ${status}`);
  return output + errors;
}
