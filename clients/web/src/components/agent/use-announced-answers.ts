// An agent's answer is announced when it is finished, together with whose it is: several agents may work side by side.
import { useAnnouncedEntries } from '@/components/ui/Announcer.tsx';
import type { AcpSession } from '@/lib/acp/acp-session.ts';

export function useAnnouncedAnswers(session: AcpSession | undefined, name: string): void {
  const answers = session?.messages.filter(({ role, complete }) => role !== 'user' && complete !== false);
  useAnnouncedEntries(answers?.length, (known) =>
    (answers ?? []).slice(known).map(({ text }) => `${name}: ${text}`),
  );
}
