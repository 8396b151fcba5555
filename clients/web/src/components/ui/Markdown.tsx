// Shows Markdown text. HTML in it stays text. An address becomes a link only if it may be opened in the browser. Only pictures
// from the service's own store are loaded: others become links.
import {
  type MarkdownElement,
  type MarkdownNode,
  parseMarkdown,
} from '@corvantile/host-contract/markdown.ts';
import { createElement, Fragment, memo, type ReactNode } from 'react';
import { isStoredFile } from '@/lib/files/upload-image.ts';
import { isTangled } from '@/lib/text-layout/text-boxes.ts';
import { cn } from './class-names.ts';
import { TextBoundary } from './ErrorBoundary.tsx';
import { mentionLook, splitMentions, type TextPart } from './mentions.ts';
import { OutsideLink } from './OutsideLink.tsx';
import { wrappedText } from './wrapped-text.tsx';

export interface MarkdownProps {
  content: string;
  className?: string;
  /** Small text and narrow spacing, for text inside a list or panel. */
  compact?: boolean;
  /** Shows "@name" as a highlighted chip. */
  highlightMentions?: boolean;
  /** Loads no pictures. For texts of a program, which could send out what it has read in the address of a picture. */
  picturesAsLinks?: boolean;
}

interface Drawing extends Pick<MarkdownProps, 'highlightMentions' | 'picturesAsLinks'> {
  isInLink?: boolean;
}

/** So many are drawn in about a third of a second. Longer texts are shown as they were typed. */
const MOST_PARTS = 40_000;

/** Memoized, since drawing a text costs much more than comparing it. */
export const Markdown = memo(function Markdown({ content, className, compact, ...how }: MarkdownProps) {
  const nodes = isTangled(content) ? undefined : parseMarkdown(content, MOST_PARTS);
  return (
    <div className={cn('rich-text', compact && 'rich-text-compact', className)}>
      {nodes ? (
        <TextBoundary of={content} text={content}>
          {drawAll(nodes, how)}
        </TextBoundary>
      ) : (
        <p className="whitespace-pre-wrap">{content}</p>
      )}
    </div>
  );
});

/** The parts of a text never move, so they need no keys. */
const inOrder = (parts: readonly ReactNode[]): ReactNode => createElement(Fragment, null, ...parts);

const drawAll = (nodes: readonly MarkdownNode[], how: Drawing): ReactNode =>
  inOrder(nodes.map((node) => (typeof node === 'string' ? drawText(node, how) : draw(node, how))));

const drawText = (text: string, { highlightMentions }: Drawing): ReactNode =>
  highlightMentions ? inOrder(splitMentions(text).map(drawPart)) : wrappedText(text);

const drawPart = ({ text, isMention }: TextPart): ReactNode =>
  isMention ? <span className={mentionLook}>{text}</span> : wrappedText(text);

function draw({ tag: Tag, children, ...node }: MarkdownElement, how: Drawing): ReactNode {
  switch (Tag) {
    case 'br':
      return (
        <>
          <br />
          {'\n'}
        </>
      );
    case 'hr':
      return <hr />;
    case 'pre':
      return <pre>{String(children)}</pre>;
    case 'code':
      return <code>{drawAll(children, {})}</code>;
    case 'img':
      return drawPicture(node.address!, String(children), how);
    case 'a': {
      const text = drawAll(children, { ...how, highlightMentions: false, isInLink: true });
      return <OutsideLink href={node.address}>{text}</OutsideLink>;
    }
    case 'li':
      return (
        <li>
          {node.checked !== undefined && (
            <>
              <input type="checkbox" checked={node.checked} disabled />
              <span className="whitespace-normal"> </span>
            </>
          )}
          {drawAll(children, how)}
        </li>
      );
    default: {
      const inner = drawAll(children, how);
      if (node.isTight) return inner;
      return (
        <Tag start={node.start} style={{ textAlign: node.align }}>
          {inner}
        </Tag>
      );
    }
  }
}

function drawPicture(address: string, text: string, { picturesAsLinks, isInLink }: Drawing): ReactNode {
  if (!picturesAsLinks && isStoredFile(address)) return <img src={address} alt={text} />;
  return isInLink ? text || address : <OutsideLink href={address}>{text || address}</OutsideLink>;
}
