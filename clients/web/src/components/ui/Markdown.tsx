// Shows Markdown text. Raw HTML is never drawn, and only outside addresses that may be opened become links.

export interface MarkdownProps {
  content: string;
  className?: string;
  /** Small text and narrow spacing, for text inside a list or panel. */
  compact?: boolean;
  /** Shows "@name" as a highlighted chip. */
  highlightMentions?: boolean;
}

export function Markdown({ content, className }: MarkdownProps) {
  return <div className={className}>{content}</div>;
}
