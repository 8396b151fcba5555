// A link: to a route of the application, or to an address outside of it.
import type { ComponentProps } from 'react';
import { Link as RouteLink } from 'react-router';

export interface LinkProps extends Omit<ComponentProps<'a'>, 'href'> {
  href: string;
  /** Accepted for compatibility, without effect. */
  prefetch?: boolean;
  /** Accepted for compatibility, without effect. */
  scroll?: boolean;
}

export function Link({ href, prefetch: _prefetch, scroll: _scroll, ...rest }: LinkProps) {
  if (/^(https?:\/\/|mailto:)/i.test(href)) return <a {...rest} href={href} />;
  return <RouteLink {...rest} to={href} />;
}
