// Plain text in which "@name" stands out.
import { mentionLook, splitMentions } from './mentions.ts';

export function TextWithMentions({ text }: { text: string }) {
  return splitMentions(text).map((part, index) =>
    part.isMention ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts have no identity but their place
      <span key={index} className={mentionLook}>
        {part.text}
      </span>
    ) : (
      part.text
    ),
  );
}
