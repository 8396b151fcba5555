// The frame of the pages before the workspace: one centred column under the product's name.
import type { ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import './light.css';
import { BrandLogo } from './BrandLogo.tsx';

const WIDTHS = {
  narrow: 'max-w-[420px]',
  /** For fields side by side. */
  form: 'max-w-[500px]',
  /** For commands. */
  wide: 'max-w-2xl',
};

/** From the top, not centred: nothing moves from one page to the next, or when a message appears. */
const PLACE = 'pt-[max(32px,calc(12vh-32px))] pb-6';

export interface AuthPageProps {
  title?: ReactNode;
  subtitle?: ReactNode;
  width?: keyof typeof WIDTHS;
  children?: ReactNode;
}

export function AuthPage({ title, subtitle, width = 'narrow', children }: AuthPageProps) {
  return (
    <div className="auth-light h-full overflow-y-auto bg-chrome [scrollbar-gutter:stable_both-edges]">
      <main className={cn('flex flex-col items-center px-6', PLACE)}>
        <BrandLogo />
        <div
          className={cn(
            'mt-6 w-full wrap-break-word rounded-md border bg-background px-8 py-8',
            WIDTHS[width],
          )}
        >
          {title && <h1 className="text-center font-semibold text-lg">{title}</h1>}
          {subtitle && <p className="mt-1 text-center text-control text-muted-foreground">{subtitle}</p>}
          {children}
        </div>
      </main>
    </div>
  );
}

/** The line below a form that links to a related page. */
export function AuthFooterLine({ children }: { children: ReactNode }) {
  return <p className="mt-6 text-center text-control text-muted-foreground">{children}</p>;
}
