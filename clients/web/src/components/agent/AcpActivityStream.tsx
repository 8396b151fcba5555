// The conversation with an agent as it happens. Only what is in view is drawn, so that a long one costs no more than a
// short one.
import { useVirtualizer } from '@tanstack/react-virtual';
import { memo, useCallback, useMemo, useRef, useState } from 'react';
import { TextBoundary } from '@/components/ui/ErrorBoundary.tsx';
import { usePodTitle } from '@/components/workspace/use-pod-title.ts';
import { type AcpSession, EMPTY_SESSION } from '@/lib/acp/acp-session.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { AcpToolCallCard } from './AcpToolCallCard.tsx';
import { AssistantOutput } from './AssistantOutput.tsx';
import { type TimelineEntry, timelineAfter, timelineOf, worksWithoutOutput } from './activity-timeline.ts';
import { LogEntry } from './LogEntry.tsx';
import { ThinkingIndicator } from './ThinkingIndicator.tsx';
import { UserInstruction } from './UserInstruction.tsx';
import { useAnnouncedAnswers } from './use-announced-answers.ts';
import { useFollowEnd } from './use-follow-end.ts';
import { useLiveSession } from './use-live-session.ts';
import { WorkingPlaceholder } from './WorkingPlaceholder.tsx';

/** Pixels; the real height counts as soon as a row was drawn. */
const ROW_ESTIMATE = 40;
/**
 * In pixels, like the margin. The gap also counts in the offset at which the list starts.
 */
const GAP = 8;
const MARGIN = 16;

const noticeLook = 'flex min-h-0 flex-1 items-center justify-center p-4 text-center text-muted-foreground';

/**
 * All hooks run before the branch, because React needs them in the same order on each render;
 * `useAnnouncedAnswers` therefore also gets a session that isn't there yet.
 */
export function AcpActivityStream({ podKey }: { podKey: string }) {
  const t = useTranslations('acp.activityStream');
  const session = useLiveSession(podKey);
  const title = usePodTitle(podKey);
  useAnnouncedAnswers(session, title);
  if (session) return <Timeline session={session} title={title} />;
  return <p className={noticeLook}>{t('waitingSession')}</p>;
}

function Timeline({ session, title }: { session: AcpSession; title: string }) {
  const t = useTranslations('acp.activityStream');
  const scrollRef = useRef<HTMLElement>(null);
  // Carries the last timeline from one session to the next, since `timelineAfter` takes the
  // previous result together with the new session. It starts from the empty session.
  const timeline = useRef(timelineOf(EMPTY_SESSION));
  const { entries } = useMemo(() => {
    timeline.current = timelineAfter(timeline.current, session);
    return timeline.current;
  }, [session]);
  const showsWorking = worksWithoutOutput(session);
  // Kept here and not in the rows: a row that scrolls out of view is unmounted and would forget
  // that it was open.
  const [openEntries, setOpenEntries] = useState<ReadonlySet<string>>(new Set());
  // `delete` returns false when the id wasn't there, and only then is it added. The copy is needed
  // because React ignores a set that is the same object. The callback stays the same between
  // renders, so that `memo` on `Row` has an effect.
  const toggle = useCallback((id: string) => {
    setOpenEntries((before) => {
      const after = new Set(before);
      if (!after.delete(id)) after.add(id);
      return after;
    });
  }, []);

  // The placeholder for a working agent is one more row after the entries: 3 entries and a working
  // agent make 4 rows, and index 3 has no entry.
  const rows = useVirtualizer({
    count: entries.length + (showsWorking ? 1 : 0),
    getScrollElement: () => scrollRef.current,
    estimateSize: () => ROW_ESTIMATE,
    paddingStart: MARGIN,
    paddingEnd: MARGIN,
    gap: GAP,
    overscan: 4,
    // Starts near the end, so that the newest rows are drawn first: 100 entries at 40 + 8 pixels
    // give 4800. It is an estimate, as no row has been measured yet.
    initialOffset: () => entries.length * (ROW_ESTIMATE + GAP),
    directDomUpdates: true,
    useFlushSync: false,
  });

  const counts = [session.messages, session.toolCalls, session.thinkings, session.logs].map(
    (list) => list.length,
  );
  // Changes when one of the lists changes its length or the placeholder comes or goes, for example
  // from "4,2,1,0,true" to "5,2,1,0,false". Text that grows within a message leaves it as it was.
  const added = `${counts.join()},${showsWorking}`;
  const onScroll = useFollowEnd({ rows, area: scrollRef, content: entries, added });

  return (
    <section
      ref={scrollRef}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
      tabIndex={0}
      onScroll={onScroll}
      aria-label={t('conversation', { title })}
      className="focus-ring-inset flex min-h-0 flex-1 flex-col overflow-y-auto"
    >
      {entries.length === 0 && !showsWorking && <p className={noticeLook}>{t('empty')}</p>}
      <div ref={rows.containerRef} className="relative shrink-0">
        {rows.getVirtualItems().map(({ index }) => {
          // Undefined for the row after the last entry, which then shows the placeholder.
          const entry = entries[index];
          return (
            <div
              key={index}
              ref={rows.measureElement}
              data-index={index}
              className="absolute inset-x-4 top-0 contain-layout"
            >
              {entry ? (
                <TextBoundary text={textOf(entry)} of={entry}>
                  <Row entry={entry} isOpen={openEntries.has(entry.id)} onToggle={toggle} />
                </TextBoundary>
              ) : (
                <WorkingPlaceholder label={t('agentWorking')} />
              )}
            </div>
          );
        })}
      </div>
    </section>
  );
}

/** The plain text that stands for an entry that can't be drawn. */
function textOf({ kind, record }: TimelineEntry): string {
  // This runs for each row in view, also for those that draw well. `String` makes sure that a text
  // comes out even if the record lacks the field.
  if (kind === 'toolCall') return String(record.toolName);
  return String(kind === 'log' ? record.message : record.text);
}

interface RowProps {
  entry: TimelineEntry;
  isOpen: boolean;
  onToggle: (id: string) => void;
}

/**
 * Draws again only when the entry is another object, its folding changes or the callback does.
 * `folding` is built inside, since a new object passed as a prop would defeat the comparison.
 */
const Row = memo(function Row({ entry, isOpen, onToggle }: RowProps) {
  const folding = { isOpen, onToggle: () => onToggle(entry.id) };
  switch (entry.kind) {
    case 'message': {
      // A message that doesn't say whether it is complete counts as complete; only an explicit
      // false shows it as still being written.
      const { role, text, complete = true } = entry.record;
      return role === 'user' ? (
        <UserInstruction text={text} />
      ) : (
        <AssistantOutput text={text} complete={complete} />
      );
    }
    case 'toolCall':
      return <AcpToolCallCard toolCall={entry.record} {...folding} />;
    case 'thinking':
      return <ThinkingIndicator thinking={entry.record} {...folding} />;
    case 'log':
      return <LogEntry entry={entry.record} />;
  }
});
