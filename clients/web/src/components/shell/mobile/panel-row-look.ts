// The look of a row in a panel that slides in.
import { cn } from '@/components/ui/class-names.ts';
import { rowLook } from '@/components/ui/row-look.ts';

export const panelRowLook = cn(rowLook, 'h-10 w-full gap-3');
