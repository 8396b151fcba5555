// Renders the structured text of a message. Blocks that this version doesn't know are left out.
import { Fragment, type ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { mentionLook } from '@/components/ui/mentions.ts';
import { OutsideLink } from '@/components/ui/OutsideLink.tsx';
import { wrappedText } from '@/components/ui/wrapped-text.tsx';
import { getPodDisplayName } from '@/lib/pods/pod-display-name.ts';
import { usePod } from '@/lib/pods/pod-store.ts';
import {
  type ContentBlock,
  type InlineElement,
  listOf,
  type StructuredMessageContent,
  SUPPORTED_SCHEMA_VERSION,
  type TableRow,
  type TextStyle,
} from './message-content.ts';

export interface StructuredContentProps {
  content: StructuredMessageContent;
  className?: string;
}

/**
 * Draws the blocks recursively: Blocks calls Block for each entry, and Block calls Blocks again
 * for children and list items. The text inside a block is drawn by Inline.
 */
export function StructuredContent({ content, className }: StructuredContentProps) {
  const blocks = listOf(content.blocks);
  if (blocks.length === 0) return null;
  // Content without a version counts as version 0. The check comes after the one for empty
  // content, so a newer message without any blocks shows nothing, not even this notice.
  if ((content.schema_version ?? 0) > SUPPORTED_SCHEMA_VERSION) {
    return (
      <p className="text-muted-foreground text-xs italic">
        This message uses a newer format. Please update your client.
      </p>
    );
  }
  return (
    <div className={cn('rich-text rich-text-compact [&_p]:whitespace-pre-wrap', className)}>
      <Blocks blocks={blocks} />
    </div>
  );
}

/** The parts of a message are identified by their position, since they never move. */
function inOrder<Item>(items: readonly Item[], draw: (item: Item, index: number) => ReactNode): ReactNode {
  // biome-ignore lint/suspicious/noArrayIndexKey: see above
  return items.map((item, index) => <Fragment key={index}>{draw(item, index)}</Fragment>);
}

/**
 * Accepts undefined, so Block can pass on children without checking them. The recursion ends at a
 * block that has none.
 */
function Blocks({ blocks }: { blocks: readonly ContentBlock[] | undefined }) {
  return inOrder(listOf(blocks), (block) => <Block block={block} />);
}

/**
 * Both elements are created before the type is known, but React renders them only where a case
 * uses them. Code blocks and tables use neither, so children of such a block are not shown.
 */
function Block({ block }: { block: ContentBlock }) {
  const inline = <Inline elements={block.elements} />;
  const children = <Blocks blocks={block.children} />;
  switch (block.type) {
    case 'paragraph':
      return (
        <>
          <p>{inline}</p>
          {children}
        </>
      );
    case 'code_block':
      return <pre>{String(block.text ?? '')}</pre>;
    case 'heading': {
      // Levels above 3 are drawn as 3: level 5 becomes index 2, which is h3. A missing level
      // counts as 1. Level 0 gives index -1, where the array has nothing, so the fallback h1
      // applies.
      const Heading = (['h1', 'h2', 'h3'] as const)[Math.min(block.level ?? 1, 3) - 1] ?? 'h1';
      return (
        <>
          <Heading>{inline}</Heading>
          {children}
        </>
      );
    }
    case 'quote':
      return (
        <blockquote>
          {inline}
          {children}
        </blockquote>
      );
    case 'list': {
      const List = block.ordered ? 'ol' : 'ul';
      // An item is itself a list of blocks, so it can hold paragraphs as well as nested lists.
      return (
        <>
          <List start={block.start}>
            {inOrder(listOf(block.items), (item) => (
              <li>
                <Blocks blocks={item} />
              </li>
            ))}
          </List>
          {children}
        </>
      );
    }
    case 'table':
      return <Table rows={listOf(block.rows)} />;
    default:
      return null;
  }
}

/** Header rows are always shown at the top. */
function Table({ rows }: { rows: readonly TableRow[] }) {
  if (rows.length === 0) return null;
  // Filtering keeps the order within both groups. With the rows A, header B, C, the table shows B
  // at the top and then A and C.
  const [heads, others] = [rows.filter((row) => row.header), rows.filter((row) => !row.header)];
  return (
    <table>
      {heads.length > 0 && <thead>{inOrder(heads, (row) => drawRow(row, 'th'))}</thead>}
      {others.length > 0 && <tbody>{inOrder(others, (row) => drawRow(row, 'td'))}</tbody>}
    </table>
  );
}

/**
 * Any other alignment, or none, finds no entry here, and the cell gets no class.
 */
const ALIGNED: Record<string, string | undefined> = { center: 'text-center', right: 'text-right' };

/**
 * Called as a plain function and not used as a component, so it must not use hooks itself. The
 * keys come from inOrder.
 */
function drawRow(row: TableRow, Cell: 'th' | 'td') {
  return (
    <tr>
      {inOrder(listOf(row.cells), ({ align, elements }) => (
        <Cell className={ALIGNED[align ?? '']}>
          <Inline elements={elements} />
        </Cell>
      ))}
    </tr>
  );
}

function Inline({ elements }: { elements: readonly InlineElement[] | undefined }) {
  return inOrder(listOf(elements), (element) => {
    switch (element.type) {
      case 'text':
        // Formatting can be set on the element itself or in its style, and the style wins because
        // it is spread last. An element with bold set to true and a style with bold set to false
        // is not bold; if the style doesn't mention bold, the element's own flag counts.
        return styled(wrappedText(String(element.text ?? '')), { ...flagsOf(element), ...element.style });
      case 'mention':
        return <Mention element={element} />;
      case 'link':
        // The address stands in for a missing text only. An empty text is kept as it is.
        return <OutsideLink href={element.url}>{String(element.text ?? element.url ?? '')}</OutsideLink>;
      case 'linebreak':
        return <br />;
      default:
        return null;
    }
  });
}

/**
 * Picks the four flags, so that the element's other fields don't get mixed into the style.
 */
const flagsOf = ({ bold, italic, strike, code }: TextStyle) => ({ bold, italic, strike, code });

/**
 * Wraps from the inside out: code is innermost, then bold, italic and strike. Text without flags
 * is returned unchanged.
 */
function styled(text: ReactNode, { bold, italic, strike, code }: TextStyle): ReactNode {
  let drawn = text;
  if (code) drawn = <code>{drawn}</code>;
  if (bold) drawn = <strong>{drawn}</strong>;
  if (italic) drawn = <em>{drawn}</em>;
  return strike ? <s>{drawn}</s> : drawn;
}

function Mention({ element }: { element: InlineElement }) {
  const { entity_type, entity_key, display, style } = element;
  // Hooks can't be called conditionally, so mentions of anything but a pod pass undefined instead
  // of skipping the call.
  const pod = usePod(entity_type === 'pod' ? entity_key : undefined);
  // The pod's current name comes before the one stored in the message, so a renamed pod shows its
  // new name. Empty strings are skipped as well as missing values.
  const name = (pod && getPodDisplayName(pod)) || display || entity_key || 'unknown';
  // Code is switched off after the style is spread, so it stays off even if the style asks for it.
  // The other flags still apply.
  return <span className={mentionLook}>{styled(`@${name}`, { ...style, code: false })}</span>;
}
