// Joins class names. Of two that set the same property the later one wins, so that a caller's `className` can override.
import { type ClassValue, clsx } from 'clsx';
import { extendTailwindMerge } from 'tailwind-merge';

const merge = extendTailwindMerge({ extend: { theme: { text: ['control', 'title'] } } });

export function cn(...classes: ClassValue[]): string {
  return merge(clsx(classes));
}
