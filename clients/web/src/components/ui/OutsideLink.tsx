// An address in a text that somebody wrote. It becomes a link only if it may be opened outside, and never opens here.
import type { ComponentProps } from 'react';
import { openOutside, outsideAddress } from '@/lib/window/outside-address.ts';

export function OutsideLink({ href, children, ...rest }: ComponentProps<'a'>) {
  const address = outsideAddress(href);
  if (!address) return children;
  return (
    <a
      {...rest}
      href={address}
      rel="noreferrer"
      onClick={(event) => {
        event.preventDefault();
        openOutside(address);
      }}
    >
      {children}
    </a>
  );
}
