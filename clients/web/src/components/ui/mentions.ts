// Finds "@name" in plain text.

export interface TextPart {
  text: string;
  isMention: boolean;
}

/** Splits the text where a mention starts or ends. */
export function splitMentions(text: string): TextPart[] {
  return text
    .split(/(@[\w.-]*[\w-])/)
    .map((part, index) => ({ text: part, isMention: index % 2 === 1 }))
    .filter((part) => part.text);
}

/** The look of a mentioned user or pod, in any text. */
export const mentionLook = 'rounded-sm bg-primary/10 px-1 font-medium text-primary';
