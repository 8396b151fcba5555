// A link to a web address from a record. It opens in the browser; anything but a web address is shown as text.
import type { ReactNode } from 'react';
import { webAddress } from '@/lib/window/outside-address.ts';
import { cn } from './class-names.ts';
import { OutsideLink } from './OutsideLink.tsx';

export interface WebLinkProps {
  address: string | null | undefined;
  title?: string;
  className?: string;
  children: ReactNode;
}

export function WebLink({ address, className, ...rest }: WebLinkProps) {
  const page = webAddress(address);
  if (!page) return <span {...rest} className={className} />;
  return <OutsideLink {...rest} href={page} className={cn('focus-ring', className)} />;
}
