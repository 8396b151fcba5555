// A small picture of a user, an organisation, a pod and so on: users in a circle, everything else in a tile. Without a
// picture it shows the first letter of the name, for pods and agents an icon. `className` sets size and colour.
import { Bot, SquareTerminal } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { outsideAddress } from '@/lib/window/outside-address.ts';
import { cn } from './class-names.ts';

export interface AvatarProps {
  name?: string | null;
  kind?: 'person' | 'organization' | 'pod' | 'agent';
  /** The picture's address. While it loads, and when that fails, the letter is shown. */
  picture?: string | null;
  /** Set it where the name isn't shown beside the picture: assistive technology and a tooltip give it then. */
  named?: boolean;
  className?: string;
  /** Replaces the letter or the icon. */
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
