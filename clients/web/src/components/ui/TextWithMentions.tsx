// Plain text with "@name" highlighted.
import { mentionLook, splitMentions } from './mentions.ts';

export function TextWithMentions({ text }: { text: string }) {
  return splitMentions(text).map((part, index) =>
    part.isMention ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts have no identity but their position
      <span key={index} className={mentionLook}>
        {part.text}
      </span>
    ) : (
      part.text
    ),
  );
}
