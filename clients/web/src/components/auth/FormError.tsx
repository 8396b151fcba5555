// Why a form did not go through. It stands above the form, and comes into view for whoever is further down.
import { cn } from '@/components/ui/class-names.ts';
import { Notice, type NoticeProps } from '@/components/ui/Notice.tsx';

const bringIntoView = (box: HTMLElement | null) => box?.scrollIntoView({ block: 'nearest' });

export function FormError({ className, children }: Pick<NoticeProps, 'className' | 'children'>) {
  if (!children) return null;
  return (
    <div ref={bringIntoView} className={cn('scroll-my-4', className)}>
      <Notice>{children}</Notice>
    </div>
  );
}
