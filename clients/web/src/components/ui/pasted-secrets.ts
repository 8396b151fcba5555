// Cleans secrets that were pasted with spaces around them, with invisible characters, with the line ends of another system,
// or without line ends.

/** Chats and web pages add zero-width characters to long words. */
const UNSEEN = /\p{Cf}/gu;

export function cleanSecret(pasted: string): string {
  return pasted.replace(UNSEEN, '').trim();
}

/** Without white space around the token; undefined when there is some within it. */
export function cleanToken(pasted: string): string | undefined {
  const token = cleanSecret(pasted);
  return /\s/.test(token) ? undefined : token;
}

const PRIVATE_KEY = /^(-----BEGIN ([A-Z ]*)PRIVATE KEY-----)\s+([\s\S]+?)\s+(-----END \2PRIVATE KEY-----)$/;
const KEY_TEXT = /^[A-Za-z\d+/=\s]+$/;
const LINE_LENGTH = /.{1,70}/g;

/** The key with the line ends that it needs; undefined when this is not a complete private key. */
export function cleanPrivateKey(pasted: string): string | undefined {
  const [, begin, , body = '', end] = PRIVATE_KEY.exec(cleanSecret(pasted)) ?? [];
  if (!begin || !end) return undefined;
  // Encrypted keys in the older format start with header lines, which contain more than the key's characters.
  const lines = KEY_TEXT.test(body)
    ? body.replace(/\s+/g, '').match(LINE_LENGTH)
    : body.split(/\r\n?|\n/).map((line) => line.trim());
  return `${[begin, ...(lines ?? []), end].join('\n')}\n`;
}
