// An address in a text from outside. It becomes a link only if it may be opened, and opens in the browser.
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
