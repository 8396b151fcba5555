// Programs ask their terminal what it can do and where the cursor is, and take a second answer for typed keys. A pod may
// stand in several windows, each with a terminal that would answer: the one into which somebody typed last does.

const CHANNEL = 'corvantile.answering-terminals';

interface Notice {
  podKey: string;
  /** False when the terminal that has answered so far is gone. */
  isAnswered: boolean;
}

export class ProgramAnswers {
  readonly #podKey: string;
  readonly #channel = new BroadcastChannel(CHANNEL);
  #isReading = false;
  /** Until somebody types, nobody knows of the others. */
  #answers: 'always' | 'for all' | 'never' = 'always';

  constructor(podKey: string, ends: DisposableStack) {
    this.#podKey = podKey;
    this.#channel.onmessage = ({ data }: MessageEvent<Notice>) => {
      if (data.podKey === podKey) this.#answers = data.isAnswered ? 'never' : 'always';
    };
    const leave = () => {
      if (this.#answers === 'for all') this.#tell(false);
      this.#answers = 'always';
    };
    // A window that closes ends nothing by itself.
    window.addEventListener('pagehide', leave);
    ends.defer(() => {
      window.removeEventListener('pagehide', leave);
      leave();
      this.#channel.close();
    });
  }

  /** What the emulator says while it reads output answers a program. */
  reading(write: (output: Uint8Array) => void): (output: Uint8Array) => void {
    return (output) => {
      this.#isReading = true;
      try {
        write(output);
      } finally {
        this.#isReading = false;
      }
    };
  }

  /** Whether what the emulator says now is for the pod: keys always are. */
  isWanted(): boolean {
    if (this.#isReading) return this.#answers !== 'never';
    if (this.#answers !== 'for all') {
      this.#answers = 'for all';
      this.#tell(true);
    }
    return true;
  }

  #tell(isAnswered: boolean): void {
    this.#channel.postMessage({ podKey: this.#podKey, isAnswered } satisfies Notice);
  }
}
