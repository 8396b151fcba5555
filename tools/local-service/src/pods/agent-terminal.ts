// The conversation with an agent as plain text, for windows that show its pod as a terminal, such as narrow ones. Users
// type tasks there, and the answers to the agent's questions.
import type { AgentEvent, PermissionRequest } from './agent-conversation.ts';
import type { Question } from './agent-script.ts';
import { typedChoice, typedPermission } from './typed-answers.ts';
import { TypedLine } from './typed-line.ts';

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
  readonly #line: TypedLine;
  #request: OpenRequest | undefined;
  /** What stood in the line, unsent, when the agent asked: it is no answer. */
  #setAside = '';
  /** The line that is being sent stands there already. */
  #isSending = false;
  #isPasting = false;

  constructor(actions: TerminalActions) {
    this.#actions = actions;
    this.#line = new TypedLine(actions.print);
    const greeting = 'This pod runs an agent. Type a task and press Enter.';
    this.#line.print(`${EDITING_MODES}${DIM}${greeting}${PLAIN}\n`);
  }

  show(event: AgentEvent): void {
    if (event.type === 'contentChunk' && event.role === 'user') {
      if (this.#isSending) return;
      this.#line.hide();
      this.#line.startLine();
    }
    this.#line.print(asPlainText(event));
    if (event.type !== 'permissionRequest') return;
    const questions = event.toolName === ASKING ? questionsIn(event.argumentsJson) : [];
    this.#request = { ...event, questions, answers: {} };
    this.#line.hide();
    this.#setAside = this.#line.text;
    this.#line.text = '';
    this.#ask();
  }

  /** The request was answered, here or elsewhere; without an answer it was taken back. */
  close(requestId: string, answer?: PermissionAnswer): void {
    if (this.#request?.requestId !== requestId) return;
    const isQuestion = this.#request.toolName === ASKING;
    this.#request = undefined;
    this.#line.hide();
    // The user may have typed half an answer when another one was faster.
    this.#line.text = [this.#setAside, this.#line.text].filter(Boolean).join(' ');
    this.#setAside = '';
    if (!answer) this.tell('Taken back');
    else if (isQuestion) this.tell(answer.approved ? 'Answered' : 'Skipped');
    else this.tell(answer.approved ? 'Allowed' : 'Refused');
  }

  tell(text: string): void {
    this.#line.hide();
    this.#line.startLine();
    this.#line.print(`${DIM}${text}${PLAIN}\n`);
  }

  /** Where the next line is typed, with what stands there already. */
  showPrompt(): void {
    this.#line.show();
  }

  /** A line is a task or an answer, Ctrl+C interrupts, Ctrl+U erases the line. */
  type(text: string): void {
    for (const key of text.match(KEYS) ?? []) {
      if (key === PASTE_BEGINS || key === PASTE_ENDS) this.#isPasting = key === PASTE_BEGINS;
      else if (this.#isPasting && /^[\r\n\t]$/.test(key)) this.#line.insert(key === '\r' ? '\n' : key);
      else if (key === '\x03') this.#actions.interrupt();
      else if (key === '\r') this.#enter();
      else if (key === '\x7f') this.#line.eraseLast();
      else if (key === '\x15') this.#line.eraseAll();
      else if (key >= ' ') this.#line.insert(key);
    }
  }

  #enter(): void {
    if (!this.#line.text.trim()) return;
    const question = this.#request?.questions[0];
    if (this.#request && question) this.#answerQuestion(this.#request, question);
    else if (this.#request) this.#answerPermission(this.#request);
    else {
      this.#isSending = true;
      this.#actions.prompt(this.#line.take());
      this.#isSending = false;
    }
  }

  #ask(): void {
    if (!this.#request) return;
    const { questions, description } = this.#request;
    const [question] = questions;
    const lines = question
      ? [visible(question.question), ...question.options.map(optionLine), howToChoose(question)]
      : [visible(description), 'May it do that? Type yes, always or no.'];
    this.#line.print(`\n${YELLOW}${lines.join('\n')}${PLAIN}`);
    this.showPrompt();
  }

  #answerPermission({ requestId, toolName }: OpenRequest): void {
    const permission = typedPermission(this.#line.text);
    if (!permission) {
      this.#askAgain('Type yes, always or no.');
      return;
    }
    this.#line.take();
    const always = { updatedPermissions: [{ rules: [{ tool: toolName }] }] };
    this.#actions.answer(requestId, {
      approved: permission !== 'no',
      ...(permission === 'always' ? { updatedInput: always } : {}),
    });
  }

  #answerQuestion(request: OpenRequest, question: Question): void {
    const choice = typedChoice(question, this.#line.text);
    if (choice === undefined) {
      this.#askAgain(howToChoose(question));
      return;
    }
    this.#line.take();
    const questions = request.questions.slice(1);
    const answers = { ...request.answers, [question.question]: choice };
    this.#request = { ...request, questions, answers };
    if (choice === 'skip') this.#actions.answer(request.requestId, { approved: false });
    else if (questions.length > 0) this.#ask();
    else this.#actions.answer(request.requestId, { approved: true, updatedInput: { answers } });
  }

  /** What was typed stays, to be corrected. */
  #askAgain(hint: string): void {
    this.#line.hide();
    this.#line.print(`${YELLOW}${hint}${PLAIN}`);
    this.showPrompt();
  }
}

/**
 * A line may be longer than the terminal is wide, and its last characters are erased all the same. Line breaks in text that
 * is pasted belong to the text: the terminal says where it begins and ends.
 */
const EDITING_MODES = '\x1b[?45h\x1b[?2004h';
const PASTE_BEGINS = '\x1b[200~';
const PASTE_ENDS = '\x1b[201~';

// Arrows and the like arrive as several characters, of which all but the first could be text.
// biome-ignore lint/suspicious/noControlCharactersInRegex: that is how they begin
const KEYS = /\x1b(?:\[[\d;?<]*[ -/]*[@-~]|O.)?|[^\x1b]/gsu;

/**
 * The user decides by this text, so nothing in it may be hidden: characters that move, hide or reverse text are shown
 * as their numbers.
 */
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
