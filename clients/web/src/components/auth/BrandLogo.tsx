// The product's mark and name, as a link to the start.
import { cn } from '@/components/ui/class-names.ts';
import { Logo } from '@/components/ui/Logo.tsx';
import { Link } from '@/lib/navigation/Link.tsx';

export function BrandLogo({ className }: { className?: string }) {
  return (
    <Link
      href="/"
      className={cn('focus-ring inline-flex items-center gap-3 rounded-md font-bold text-title', className)}
    >
      <Logo className="size-10 rounded-lg" />
      Corvantile
    </Link>
  );
}
