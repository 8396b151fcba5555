// The kind of a git credential as an icon.
import { KeyRound, type LucideIcon, Server, TerminalSquare, UserRound } from 'lucide-react';

const ICONS: Readonly<Record<string, LucideIcon>> = {
  runner_local: Server,
  oauth: UserRound,
  ssh_key: TerminalSquare,
};

export function CredentialTypeIcon({ type, className }: { type: string; className?: string }) {
  const Icon = (Object.hasOwn(ICONS, type) && ICONS[type]) || KeyRound;
  return <Icon aria-hidden="true" className={className} />;
}
