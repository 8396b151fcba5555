// A link within a line of text.
import { cn } from '@/components/ui/class-names.ts';
import { Link, type LinkProps } from '@/lib/navigation/Link.tsx';

export function TextLink({ className, ...rest }: LinkProps) {
  return (
    <Link
      {...rest}
      className={cn('focus-ring rounded-sm font-medium text-primary hover:underline', className)}
    />
  );
}
