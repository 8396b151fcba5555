// A member's role, in the service's own word.
import { StateTag } from '@/components/ui/StateTag.tsx';
import type { Tone } from '@/theme/tones.ts';

/**
 * Picks the tone of a role's tag from a small table, while the tag's text stays the role as it
 * came.
 */
const TONES: Readonly<Record<string, Tone>> = { owner: 'attention', admin: 'info' };

/**
 * A role without an entry, such as 'member', becomes 'neutral'.
 */
function getRoleBadgeColor(role: string): Tone {
  return TONES[role] ?? 'neutral';
}

export function RoleBadge({ role }: { role: string }) {
  return (
    <StateTag tone={getRoleBadgeColor(role)} className="shrink-0">
      {role}
    </StateTag>
  );
}
