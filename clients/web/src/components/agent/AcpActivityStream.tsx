// The conversation with an agent as it happens. Only what is in view is drawn, so that a long one costs no more than a
// short one.
import { useVirtualizer } from '@tanstack/react-virtual';
import { memo, useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { type AcpSession, EMPTY_SESSION } from '@/lib/acp/acp-session.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { AcpToolCallCard } from './AcpToolCallCard.tsx';
import { AssistantOutput } from './AssistantOutput.tsx';
import { type TimelineEntry, timelineAfter, timelineOf, worksUnseen } from './activity-timeline.ts';
import { LogEntry } from './LogEntry.tsx';
import { ThinkingIndicator } from './ThinkingIndicator.tsx';
import { UserInstruction } from './UserInstruction.tsx';
import { useSessionEachFrame } from './use-session-each-frame.ts';
import { WorkingPlaceholder } from './WorkingPlaceholder.tsx';

/** Pixels; the real height counts as soon as a row was drawn. */
const ROW_ESTIMATE = 40;
const GAP = 8;
const MARGIN = 16;

export function AcpActivityStream({ podKey }: { podKey: string }) {
  const t = useTranslations('acp.activityStream');
  const session = useSessionEachFrame(podKey);
  if (session) return <Timeline session={session} />;
  return (
    <p className="flex min-h-0 flex-1 items-center justify-center p-4 text-muted-foreground">
      {t('waitingSession')}
    </p>
  );
}

function Timeline({ session }: { session: AcpSession }) {
  const t = useTranslations('acp.activityStream');
  const scrollRef = useRef<HTMLElement>(null);
  const timeline = useRef(timelineOf(EMPTY_SESSION));
  const { entries } = useMemo(() => {
    timeline.current = timelineAfter(timeline.current, session);
    return timeline.current;
  }, [session]);
  const showsWorking = worksUnseen(session);
  const [openEntries, setOpenEntries] = useState<ReadonlySet<string>>(new Set());
  const toggle = useCallback((id: string) => {
    setOpenEntries((before) => {
      const after = new Set(before);
      if (!after.delete(id)) after.add(id);
      return after;
    });
  }, []);

  const rows = useVirtualizer({
    count: entries.length + (showsWorking ? 1 : 0),
    getScrollElement: () => scrollRef.current,
    estimateSize: () => ROW_ESTIMATE,
    paddingStart: MARGIN,
    paddingEnd: MARGIN,
    gap: GAP,
    overscan: 4,
    initialOffset: () => entries.length * (ROW_ESTIMATE + GAP),
    directDomUpdates: true,
  });

  // Follows what is new, not what grows: whoever reads a long answer keeps the line.
  const counts = [session.messages, session.toolCalls, session.thinkings, session.logs].map(
    (list) => list.length,
  );
  const scrollKey = `${counts.join()},${showsWorking}`;
  const shownKey = useRef<string>(undefined);
  useLayoutEffect(() => {
    if (shownKey.current === scrollKey) return;
    // A long way is a jump: nobody wants to see thousands of entries fly by.
    const isNear = shownKey.current !== undefined && rows.getDistanceFromEnd() < window.innerHeight;
    rows.scrollToEnd({ behavior: isNear ? 'smooth' : 'auto' });
    shownKey.current = scrollKey;
  }, [rows, scrollKey]);

  // What takes room from the conversation, such as a question, doesn't cover its end.
  useLayoutEffect(() => {
    const area = scrollRef.current;
    if (!area) return;
    let height = area.clientHeight;
    const observer = new ResizeObserver(() => {
      const wasAtEnd = area.scrollHeight - area.scrollTop - height <= 1;
      height = area.clientHeight;
      if (wasAtEnd) area.scrollTop = area.scrollHeight;
    });
    observer.observe(area);
    return () => observer.disconnect();
  }, []);

  return (
    <section
      ref={scrollRef}
      aria-label="Conversation"
      className="focus-ring-inset min-h-0 flex-1 overflow-y-auto"
    >
      <div ref={rows.containerRef} className="relative">
        {rows.getVirtualItems().map(({ index }) => {
          const entry = entries[index];
          return (
            <div
              key={index}
              ref={rows.measureElement}
              data-index={index}
              className="absolute inset-x-4 top-0 contain-layout"
            >
              {entry ? (
                <Row entry={entry} isOpen={openEntries.has(entry.id)} onToggle={toggle} />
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

interface RowProps {
  entry: TimelineEntry;
  isOpen: boolean;
  onToggle: (id: string) => void;
}

const Row = memo(function Row({ entry, isOpen, onToggle }: RowProps) {
  const folding = { isOpen, onToggle: () => onToggle(entry.id) };
  switch (entry.kind) {
    case 'message': {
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
