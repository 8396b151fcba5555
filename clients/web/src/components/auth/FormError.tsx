// The reason why a form was refused, shown above the form. It is scrolled into view.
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
