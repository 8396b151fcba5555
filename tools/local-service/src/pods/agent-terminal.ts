// The conversation with an agent as plain text, for those who see its pod as a terminal: in a window of its own, or in a
// narrow one. They type tasks there, and the answers to what the agent asks.
import type { AgentEvent, PermissionRequest } from './agent-conversation.ts';
import type { Question } from './agent-script.ts';
import { typedChoice, typedPermission } from './typed-answers.ts';

export interface PermissionAnswer {
  approved: boolean;
  updatedInput?: { answers?: Record<string, string>; updatedPermissions?: { rules?: { tool?: string }[] }[] };
}

export interface TerminalActions {
  print(text: string): void;
  prompt(text: string): void;
  interrupt(): void;
  answer(requestId: string, answer: PermissionAnswer): void;
}

interface OpenRequest extends PermissionRequest {
  /** Those still to be answered; none when a permission is asked for. */
  questions: Question[];
  answers: Record<string, string>;
}

const ASKING = 'AskUserQuestion';
const DIM = '\x1b[2m';
const YELLOW = '\x1b[33m';
const PLAIN = '\x1b[0m';

export class AgentTerminal {
  readonly #actions: TerminalActions;
  #request: OpenRequest | undefined;
  #typed = '';
  /** What stood there, unsent, when the agent asked: it is no answer. */
  #setAside = '';

  constructor(actions: TerminalActions) {
    this.#actions = actions;
    actions.print(`${DIM}This pod runs an agent. Type a task and press Enter.${PLAIN}\n`);
  }

  show(event: AgentEvent): void {
    this.#actions.print(asPlainText(event));
    if (event.type !== 'permissionRequest') return;
    const questions = event.toolName === ASKING ? questionsIn(event.argumentsJson) : [];
    this.#request = { ...event, questions, answers: {} };
    this.#setAside = this.#typed;
    this.#typed = '';
    this.#ask();
  }

  /** The request was answered, here or elsewhere; without an answer it was taken back. */
  close(requestId: string, answer?: PermissionAnswer): void {
    if (this.#request?.requestId !== requestId) return;
    const isQuestion = this.#request.toolName === ASKING;
    this.#request = undefined;
    // Half an answer is there when others were faster.
    this.#typed = [this.#setAside, this.#typed].filter(Boolean).join(' ');
    this.#setAside = '';
    if (!answer) this.tell('Taken back');
    else if (isQuestion) this.tell(answer.approved ? 'Answered' : 'Skipped');
    else this.tell(answer.approved ? 'Allowed' : 'Refused');
  }

  /** In the place of what is being typed. */
  tell(text: string): void {
    this.#actions.print(`\r\x1b[K${DIM}${text}${PLAIN}\n`);
  }

  /** Where the next line is typed, with what stands there already. */
  showPrompt(): void {
    this.#actions.print(`\n> ${this.#typed}`);
  }

  /** A line is a task or an answer, Ctrl+C interrupts. */
  type(text: string): void {
    for (const character of text.replace(KEY_SEQUENCES, '')) {
      if (character === '\x03') this.#actions.interrupt();
      else if (character === '\r') this.#enter();
      else if (character === '\x7f') {
        if (this.#typed) this.#actions.print('\b \b');
        this.#typed = [...this.#typed].slice(0, -1).join('');
      } else if (character >= ' ') {
        this.#typed += character;
        this.#actions.print(character);
      }
    }
  }

  #enter(): void {
    const line = this.#typed;
    if (!line.trim()) return;
    const question = this.#request?.questions[0];
    if (this.#request && question) this.#answerQuestion(this.#request, question, line);
    else if (this.#request) this.#answerPermission(this.#request, line);
    else {
      this.#typed = '';
      this.#actions.print('\r\x1b[K');
      this.#actions.prompt(line);
    }
  }

  #ask(): void {
    if (!this.#request) return;
    const { questions, description } = this.#request;
    const [question] = questions;
    const lines = question
      ? [visible(question.question), ...question.options.map(optionLine), howToChoose(question)]
      : [visible(description), 'May it do that? Type yes, always or no.'];
    this.#actions.print(`\n${YELLOW}${lines.join('\n')}${PLAIN}`);
    this.showPrompt();
  }

  #answerPermission({ requestId, toolName }: OpenRequest, line: string): void {
    const permission = typedPermission(line);
    if (!permission) {
      this.#askAgain('Type yes, always or no.');
      return;
    }
    this.#typed = '';
    const always = { updatedPermissions: [{ rules: [{ tool: toolName }] }] };
    this.#actions.answer(requestId, {
      approved: permission !== 'no',
      ...(permission === 'always' ? { updatedInput: always } : {}),
    });
  }

  #answerQuestion(request: OpenRequest, question: Question, line: string): void {
    const choice = typedChoice(question, line);
    if (choice === undefined) {
      this.#askAgain(howToChoose(question));
      return;
    }
    this.#typed = '';
    const questions = request.questions.slice(1);
    const answers = { ...request.answers, [question.question]: choice };
    this.#request = { ...request, questions, answers };
    if (choice === 'skip') this.#actions.answer(request.requestId, { approved: false });
    else if (questions.length > 0) {
      this.#actions.print('\n');
      this.#ask();
    } else this.#actions.answer(request.requestId, { approved: true, updatedInput: { answers } });
  }

  /** What was typed stays, to be corrected. */
  #askAgain(hint: string): void {
    this.#actions.print(`\n${YELLOW}${hint}${PLAIN}`);
    this.showPrompt();
  }
}

// Arrows and the like arrive as several characters, of which all but the first could be text.
// biome-ignore lint/suspicious/noControlCharactersInRegex: that is how they begin
const KEY_SEQUENCES = /\x1b(?:\[[\d;?<]*[ -/]*[@-~]|O.)?/g;

/** What a person decides by has to look as it is: characters that move, hide or turn text show as their numbers. */
function visible(text: string): string {
  return text.replace(/[\p{Cc}\p{Bidi_Control}]/gu, (character) => {
    if (character === '\n') return '\n';
    return `<U+${character.codePointAt(0)!.toString(16).toUpperCase().padStart(4, '0')}>`;
  });
}

function questionsIn(argumentsJson: string): Question[] {
  return (JSON.parse(argumentsJson) as { questions: Question[] }).questions;
}

const optionLine = ({ label, description }: Question['options'][number], index: number) =>
  `  ${index + 1}  ${visible(label)}${description ? `, ${visible(description)}` : ''}`;

const howToChoose = ({ multiSelect }: Question) =>
  multiSelect
    ? 'Type numbers with commas between, an answer of your own, or skip.'
    : 'Type a number, an answer of your own, or skip.';

function asPlainText(event: AgentEvent): string {
  switch (event.type) {
    case 'contentChunk':
      return event.role === 'user' ? `\x1b[1m> ${event.text}${PLAIN}\n` : event.text;
    case 'toolCallUpdate':
      return `\n\x1b[36m${event.toolName}${PLAIN} ${visible(event.argumentsJson.slice(0, 120))}\n`;
    case 'toolCallResult':
      return event.success ? `\x1b[32mdone${PLAIN}\n` : `\x1b[31m${event.errorMessage}${PLAIN}\n`;
    case 'log':
      return `\n${YELLOW}${event.message}${PLAIN}\n`;
    default:
      return '';
  }
}
