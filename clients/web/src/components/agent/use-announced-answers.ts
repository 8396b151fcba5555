// Announces an agent's answer to screen readers once it is finished, with the pod's name: several agents may be open.
import { useAnnouncedEntries } from '@/components/ui/announcements.ts';
import type { AcpSession } from '@/lib/acp/acp-session.ts';

export function useAnnouncedAnswers(session: AcpSession | undefined, name: string): void {
  const answers = session?.messages.filter(({ role, complete }) => role !== 'user' && complete !== false);
  useAnnouncedEntries(answers?.length, (known) =>
    (answers ?? []).slice(known).map(({ text }) => `${name}: ${text}`),
  );
}
