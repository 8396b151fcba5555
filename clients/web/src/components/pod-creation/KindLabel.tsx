// The kind of an environment bundle, as small text beside its name.
import type { Translator } from '@/lib/i18n/translations.tsx';
import { kindLabel } from './bundle-kinds.tsx';

export function KindLabel({ kind, t }: { kind: string; t: Translator }) {
  return (
    <span className="shrink-0 text-[11px] text-muted-foreground uppercase tracking-wide">
      {kindLabel(kind, t)}
    </span>
  );
}
