// A link to a web page that a record names. It opens outside of the application; what is no web address is just text.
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
