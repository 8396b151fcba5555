// A link that looks like a button and fills its column.
import type { VariantProps } from 'class-variance-authority';
import { buttonLook } from '@/components/ui/button-look.ts';
import { cn } from '@/components/ui/class-names.ts';
import { Link, type LinkProps } from '@/lib/navigation/Link.tsx';

export interface ButtonLinkProps extends LinkProps, Pick<VariantProps<typeof buttonLook>, 'variant'> {}

export function ButtonLink({ variant, className, ...rest }: ButtonLinkProps) {
  return <Link {...rest} className={cn(buttonLook({ variant }), 'w-full', className)} />;
}
