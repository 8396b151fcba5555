// Shows Markdown text. Raw HTML is never rendered. An address becomes a link only if it may be opened in the browser. Only
// pictures from the service's own store are loaded: others become links. Text that would block the parser is shown plain.
import { isDeepMarkdown } from '@corvantile/host-contract/deep-markdown.ts';
import { type ComponentProps, memo } from 'react';
import ReactMarkdown from 'react-markdown';
import remarkGfm from 'remark-gfm';
import { isStoredFile } from '@/lib/files/upload-image.ts';
import { cn } from './class-names.ts';
import { TextBoundary } from './ErrorBoundary.tsx';
import { mentionLook, splitMentions } from './mentions.ts';
import { OutsideLink } from './OutsideLink.tsx';
import { tabLook, textParts } from './wrapped-text.tsx';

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

/** The part of the renderer's tree that mentions need. */
interface TreeNode {
  type: string;
  tagName?: string;
  value?: string;
  properties?: Record<string, unknown>;
  children?: TreeNode[];
}

/** Elements whose text isn't searched for mentions. */
const VERBATIM = new Set(['a', 'code', 'pre']);

function markMentions(node: TreeNode): void {
  if (!node.children || VERBATIM.has(node.tagName ?? '')) return;
  node.children = node.children.flatMap((child) => {
    if (child.type !== 'text') {
      markMentions(child);
      return child;
    }
    return splitMentions(child.value ?? '').map(({ text, isMention }): TreeNode => {
      const words = { type: 'text', value: text };
      if (!isMention) return words;
      return { type: 'element', tagName: 'span', properties: { className: mentionLook }, children: [words] };
    });
  });
}

function wrapText(node: TreeNode): void {
  if (node.tagName === 'pre') return;
  node.children = node.children?.flatMap((child): TreeNode | TreeNode[] => {
    if (child.type !== 'text') {
      wrapText(child);
      return child;
    }
    return textParts(child.value ?? '').map((part): TreeNode => {
      if (part === 'break') return { type: 'element', tagName: 'wbr', children: [] };
      if ('words' in part) return { type: 'text', value: part.words };
      const tabs = { type: 'text', value: part.tabs };
      return { type: 'element', tagName: 'span', properties: { className: tabLook }, children: [tabs] };
    });
  });
}

function linkPictures(node: TreeNode, mayLoad: (address: string) => boolean, isInLink = false): void {
  node.children = node.children?.map((child) => {
    const { src, alt } = child.properties ?? {};
    if (child.tagName !== 'img' || mayLoad(String(src))) {
      linkPictures(child, mayLoad, isInLink || child.tagName === 'a');
      return child;
    }
    const words = { type: 'text', value: String(alt || src) };
    if (isInLink) return words;
    return { type: 'element', tagName: 'a', properties: { href: src }, children: [words] };
  });
}

const remarkPlugins = [remarkGfm];
const wrapTextPlugin = () => wrapText;
const markMentionsPlugin = () => markMentions;
const linkPicturesPlugin = () => (tree: TreeNode) => linkPictures(tree, () => false);
const linkForeignPicturesPlugin = () => (tree: TreeNode) => linkPictures(tree, isStoredFile);
const components = {
  a: ({ href, children }: ComponentProps<'a'>) => <OutsideLink href={href}>{children}</OutsideLink>,
};

/** Memoized, since parsing a text costs much more than comparing it. */
export const Markdown = memo(function Markdown({
  content,
  className,
  compact = false,
  highlightMentions = false,
  picturesAsLinks = false,
}: MarkdownProps) {
  const rehypePlugins = [
    picturesAsLinks ? linkPicturesPlugin : linkForeignPicturesPlugin,
    wrapTextPlugin,
    ...(highlightMentions ? [markMentionsPlugin] : []),
  ];
  return (
    <div className={cn('rich-text', compact && 'rich-text-compact', className)}>
      {isDeepMarkdown(content) ? (
        <p className="whitespace-pre-wrap">{content}</p>
      ) : (
        <TextBoundary of={content} text={content}>
          <ReactMarkdown remarkPlugins={remarkPlugins} rehypePlugins={rehypePlugins} components={components}>
            {content}
          </ReactMarkdown>
        </TextBoundary>
      )}
    </div>
  );
});
