// A group of rows with a heading.
import { Command as Menu } from 'cmdk';
import type { ReactNode } from 'react';

/**
 * cmdk renders the heading in an element of its own, so the group styles it from outside through
 * the cmdk-group-heading attribute.
 */
export function PaletteGroup({ heading, children }: { heading: string; children?: ReactNode }) {
  return (
    <Menu.Group
      heading={heading}
      className="px-2 pb-2 [&_[cmdk-group-heading]]:px-2 [&_[cmdk-group-heading]]:py-1.5 [&_[cmdk-group-heading]]:font-medium [&_[cmdk-group-heading]]:text-muted-foreground [&_[cmdk-group-heading]]:text-xs"
    >
      {children}
    </Menu.Group>
  );
}
