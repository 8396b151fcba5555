// The look of the fields of a record, in its editor and in tables.

import { cn } from '@/components/ui/class-names.ts';
import { fieldLook } from '@/components/ui/Input.tsx';

/** Table cells have a border of their own. */
export const recordFieldLook = cn(
  fieldLook,
  'h-8 px-2 in-[td]:rounded-none in-[td]:border-transparent in-[td]:text-sm in-[td]:-outline-offset-2',
);
