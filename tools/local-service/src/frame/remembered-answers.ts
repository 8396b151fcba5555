// Requests with an `Idempotency-Key` are carried out once: a client that lost the answer sends the same request again, and
// gets the answer that it would have got. Answers are kept for a day. They may hold a new secret, so the data file has them
// encrypted with a key that is made from the header, of which it holds only a hash.
import { createCipheriv, createDecipheriv, createHash, randomBytes } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import type { Sessions } from './sessions.ts';
import type { Store, StoredRecord } from './store.ts';
import type { Timers } from './timers.ts';

export interface Answer {
  status: number;
  headers: Headers;
  body: Buffer;
}

interface AnswerRecord extends StoredRecord {
  requestHash: string;
  answeredAt: number;
  contentType: string;
  /** In base64. */
  encryptedBody: string;
}

const HOUR_MS = 3_600_000;
const KEPT_MS = 24 * HOUR_MS;

export class RememberedAnswers {
  readonly #store: Store;
  readonly #sessions: Sessions;
  readonly #timers: Timers;
  /** By request hash. */
  readonly #underWay = new Map<string, Promise<Answer>>();

  constructor(store: Store, sessions: Sessions, timers: Timers) {
    this.#store = store;
    this.#sessions = sessions;
    this.#timers = timers;
    this.#removeOld();
  }

  get #records() {
    return this.#store.collection<AnswerRecord>('remembered_answers');
  }

  /** Gives the answer that the user has got to the same request before, or else that of `carryOut`. */
  async answerOnce(
    { headers }: IncomingMessage,
    path: string,
    carryOut: () => Promise<Answer>,
  ): Promise<Answer> {
    const key = headers['idempotency-key'];
    const userId = key && this.#userOf(headers.authorization);
    if (!userId) return carryOut();
    const request = `${userId} ${path} ${key}`;
    const hash = digest('request', request).toString('base64url');
    const record = this.#records.find(({ requestHash }) => requestHash === hash);
    if (record) return decrypted(record, request);
    const underWay = this.#underWay.get(hash);
    if (underWay) return underWay;
    const answering = carryOut();
    this.#underWay.set(hash, answering);
    try {
      const answer = await answering;
      if (answer.status === 200) {
        this.#records.add({ requestHash: hash, answeredAt: Date.now(), ...encrypted(answer, request) });
      }
      return answer;
    } finally {
      this.#underWay.delete(hash);
    }
  }

  #userOf(authorization: string | undefined): bigint | undefined {
    try {
      return this.#sessions.userOfHeader(authorization).id;
    } catch {
      return undefined;
    }
  }

  #removeOld(): void {
    this.#records.removeWhere(({ answeredAt }) => answeredAt < Date.now() - KEPT_MS);
    this.#timers.after(HOUR_MS, () => this.#removeOld());
  }
}

const CIPHER = 'aes-256-gcm';
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

function digest(purpose: 'request' | 'encryption', request: string): Buffer {
  return createHash('sha256').update(`${purpose} ${request}`).digest();
}

function encrypted({ headers, body }: Answer, request: string) {
  const nonce = randomBytes(NONCE_BYTES);
  const cipher = createCipheriv(CIPHER, digest('encryption', request), nonce);
  const text = Buffer.concat([cipher.update(body), cipher.final()]);
  const encryptedBody = Buffer.concat([nonce, cipher.getAuthTag(), text]).toString('base64');
  return { contentType: headers.get('content-type') ?? '', encryptedBody };
}

function decrypted({ contentType, encryptedBody }: AnswerRecord, request: string): Answer {
  const bytes = Buffer.from(encryptedBody, 'base64');
  const textAt = NONCE_BYTES + TAG_BYTES;
  const decipher = createDecipheriv(CIPHER, digest('encryption', request), bytes.subarray(0, NONCE_BYTES));
  decipher.setAuthTag(bytes.subarray(NONCE_BYTES, textAt));
  const body = Buffer.concat([decipher.update(bytes.subarray(textAt)), decipher.final()]);
  return { status: 200, headers: new Headers({ 'content-type': contentType }), body };
}
