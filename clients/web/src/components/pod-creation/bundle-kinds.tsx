// The texts and icons of the two kinds of environment bundles.
import { KeyRound, Server, SlidersHorizontal } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Translator } from '@/lib/i18n/translations.tsx';

/**
 * A kind other than the two, or undefined, gets the server icon.
 */
export function renderKindIcon(kind: string | undefined): ReactNode {
  if (kind === 'runtime') return <SlidersHorizontal className="size-3.5 shrink-0 text-muted-foreground" />;
  if (kind === 'credential') return <KeyRound className="size-3.5 shrink-0 text-muted-foreground" />;
  return <Server className="size-3.5 shrink-0 text-muted-foreground" />;
}

/**
 * Translates just the two known kinds, since the key is built from the kind. Another one, say
 * "other", is returned as it is.
 */
export function kindLabel(kind: string, t: Translator): string {
  return kind === 'runtime' || kind === 'credential' ? t(`ide.createPod.bundleKind.${kind}`) : kind;
}
