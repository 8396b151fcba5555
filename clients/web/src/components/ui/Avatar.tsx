// Who or what something is about, in a small picture: people in a circle, everything else in a tile. Without a picture
// it is the first letter of the name; pods and agents have their glyph. Its size and colour come from `className`.
import { Bot, SquareTerminal } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { outsideAddress } from '@/lib/window/outside-address.ts';
import { cn } from './class-names.ts';

export interface AvatarProps {
  name?: string | null;
  kind?: 'person' | 'organization' | 'pod' | 'agent';
  /** The address of a picture. While it loads, and when it can't be shown, the letter stands there. */
  picture?: string | null;
  /** The name doesn't stand beside it: tells it to assistive technology and in a tooltip. */
  named?: boolean;
  className?: string;
  /** Stands in place of the letter or the glyph. */
  children?: ReactNode;
}

const GLYPHS = { pod: <SquareTerminal />, agent: <Bot />, person: undefined, organization: undefined };

export function Avatar({ name, kind = 'person', picture, named = false, className, children }: AvatarProps) {
  const [letter = '?'] = name?.trim() ?? '';
  return (
    <span
      {...(named && name ? { role: 'img', 'aria-label': name, title: name } : { 'aria-hidden': true })}
      className={cn(
        '@container relative flex size-7 shrink-0 select-none items-center justify-center overflow-hidden bg-secondary font-semibold',
        kind === 'person' ? 'rounded-full' : 'rounded-md',
        className,
      )}
    >
      <span className="text-[max(10px,44cqi)]/none [&>svg]:size-[58cqi]">
        {children ?? GLYPHS[kind] ?? letter.toUpperCase()}
      </span>
      <Picture key={picture} address={picture} />
    </span>
  );
}

function Picture({ address }: { address: string | null | undefined }) {
  const [isShown, setShown] = useState(false);
  const source = outsideAddress(address);
  if (!source?.startsWith('http')) return null;
  return (
    <img
      src={source}
      alt=""
      referrerPolicy="no-referrer"
      onLoad={() => setShown(true)}
      onError={() => setShown(false)}
      className={cn('absolute inset-0 size-full bg-background object-cover', !isShown && 'invisible')}
    />
  );
}
