// Registers the renderers of all block types. Large or rarely used ones are loaded when they are first drawn:
//
//   document: guarded(onDemand(() => import('./document/DocumentRenderer.tsx'))),
//
// Renderers that draw more than text are `guarded`. Only the page imports this module: renderers that did would import
// each other in a circle.

import { createElement } from 'react';
import { onDemand } from '@/components/ui/on-demand.tsx';
import { Skeleton } from '@/components/ui/Skeleton.tsx';
import { ChartRenderer } from './chart/ChartRenderer.tsx';
import { EquationRenderer } from './equation/EquationRenderer.tsx';
import { guarded } from './guarded-renderer.tsx';
import { ColumnListRenderer, ColumnRenderer } from './layout/ColumnListRenderer.tsx';
import { MentionRenderer } from './layout/MentionRenderer.tsx';
import { SyncedBlockRenderer } from './layout/SyncedBlockRenderer.tsx';
import { BookmarkRenderer, LinkToPageRenderer } from './media/linked-blocks.tsx';
import { EmbedRenderer, VideoRenderer } from './media/played-blocks.tsx';
import { AudioRenderer, FileRenderer, ImageRenderer } from './media/uploaded-blocks.tsx';
import { PageRenderer } from './PageRenderer.tsx';
import { RecordEditor } from './records/RecordEditor.tsx';
import { registerBlockRenderers, registerRecordRenderer } from './renderer-table.ts';
import { TableBlockRenderer } from './TableBlockRenderer.tsx';
import { CalloutRenderer } from './text/CalloutRenderer.tsx';
import { CodeRenderer } from './text/CodeRenderer.tsx';
import { TaskRenderer } from './text/TaskRenderer.tsx';
import { ToggleRenderer } from './text/ToggleRenderer.tsx';
import {
  DividerRenderer,
  HeadingRenderer,
  ListItemRenderer,
  ListRenderer,
  ParagraphRenderer,
  QuoteRenderer,
} from './text/text-blocks.tsx';
import { ViewRenderer } from './views/ViewRenderer.tsx';

// Runs once, as a side effect of importing this module. The wrappers are called here and not while
// rendering, because a wrapper created on each render would be a new component type to React,
// which would then unmount the block and lose its state. For `document` the guard is outermost, so
// it is in place before the imported module has arrived; until then the skeleton takes the space.
// The skeleton is built with `createElement` because a `.ts` file can't contain JSX. Both kinds of
// list item share one component.
registerBlockRenderers({
  page: PageRenderer,
  paragraph: ParagraphRenderer,
  task: TaskRenderer,
  list: ListRenderer,
  heading: HeadingRenderer,
  divider: DividerRenderer,
  code: CodeRenderer,
  quote: QuoteRenderer,
  callout: CalloutRenderer,
  bulleted_list_item: ListItemRenderer,
  numbered_list_item: ListItemRenderer,
  toggle: ToggleRenderer,
  table: guarded(TableBlockRenderer),
  link_to_page: guarded(LinkToPageRenderer),
  image: guarded(ImageRenderer),
  file: guarded(FileRenderer),
  video: guarded(VideoRenderer),
  audio: guarded(AudioRenderer),
  embed: guarded(EmbedRenderer),
  bookmark: guarded(BookmarkRenderer),
  equation: guarded(EquationRenderer),
  document: guarded(
    onDemand(
      () => import('./document/DocumentRenderer.tsx'),
      createElement(Skeleton, { className: 'my-1 h-16 w-full' }),
    ),
  ),
  chart: guarded(ChartRenderer),
  view: guarded(ViewRenderer),
  synced_block: guarded(SyncedBlockRenderer),
  mention: guarded(MentionRenderer),
  column_list: ColumnListRenderer,
  column: ColumnRenderer,
});

// Records are not one of the block types above, so their renderer has no key in that table and is
// registered through a function of its own. It is wrapped once here for the same reason as the
// others.
registerRecordRenderer(guarded(RecordEditor));
