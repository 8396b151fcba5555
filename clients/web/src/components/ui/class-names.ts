// Joins class names; of two that set the same property the later one wins, so a caller's `className` beats the control's own look.
import { type ClassValue, clsx } from 'clsx';
import { extendTailwindMerge } from 'tailwind-merge';

const merge = extendTailwindMerge({ extend: { theme: { text: ['control', 'title'] } } });

export function cn(...classes: ClassValue[]): string {
  return merge(clsx(classes));
}
