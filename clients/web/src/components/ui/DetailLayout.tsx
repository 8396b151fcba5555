// The page of a single record: its content, and beside it a rail with its details. On a narrow page the rail moves below the
// content or, if the content has no end, becomes a drawer that `DetailRailToggle` opens.
import { PanelRight, X } from 'lucide-react';
import { createContext, type ReactNode, useContext, useEffect, useId, useRef, useState } from 'react';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { cn } from './class-names.ts';
import { IconButton } from './IconButton.tsx';

interface RailState {
  id: string;
  isOpen: boolean;
  setOpen: (open: boolean) => void;
}

const RailContext = createContext<RailState | undefined>(undefined);

export interface DetailLayoutProps {
  /** Sections of the rail: `RailSection`. */
  rail: ReactNode;
  railLabel: string;
  whenNarrow?: 'below' | 'drawer';
  /** The rest of the content, which comes after the rail on a narrow page. Content and rail scroll together then. */
  after?: ReactNode;
  className?: string;
  children: ReactNode;
}

/** Content and rail scroll separately while they are side by side. */
export function DetailLayout({
  rail,
  railLabel,
  whenNarrow = 'below',
  after,
  className,
  children,
}: DetailLayoutProps) {
  const id = useId();
  const [isOpen, setOpen] = useState(false);
  const isDrawer = whenNarrow === 'drawer';
  return (
    <RailContext value={isDrawer ? { id, isOpen, setOpen } : undefined}>
      <div className={cn('@container relative h-full min-h-0', className)}>
        <div
          className={cn(
            'h-full overflow-y-auto @min-[46rem]:grid @min-[46rem]:grid-cols-[minmax(0,1fr)_18rem]',
            after ? '@min-[46rem]:grid-rows-[auto_1fr]' : '@min-[46rem]:overflow-hidden',
          )}
        >
          <div className={cn('min-w-0', !after && '@min-[46rem]:overflow-y-auto')}>{children}</div>
          {isDrawer ? (
            <Drawer label={railLabel}>{rail}</Drawer>
          ) : (
            <aside
              aria-label={railLabel}
              className={cn(
                'flex flex-col gap-3 border-t p-4 @min-[46rem]:border-t-0 @min-[46rem]:border-l',
                after ? '@min-[46rem]:row-span-2' : '@min-[46rem]:overflow-y-auto',
              )}
            >
              {rail}
            </aside>
          )}
          {after && <div className="min-w-0 border-t @min-[46rem]:border-t-0">{after}</div>}
        </div>
      </div>
    </RailContext>
  );
}

function Drawer({ label, children }: { label: string; children: ReactNode }) {
  const t = useTranslations('common');
  const { id, isOpen, setOpen } = useContext(RailContext)!;
  const drawer = useRef<HTMLElement>(null);
  useEffect(() => {
    if (!isOpen) return;
    const opener = document.activeElement;
    drawer.current?.focus();
    return () => {
      // Unless the user has moved the focus elsewhere meanwhile.
      const isLost =
        document.activeElement === document.body || drawer.current?.contains(document.activeElement);
      if (isLost && opener instanceof HTMLElement) opener.focus();
    };
  }, [isOpen]);
  return (
    <>
      {isOpen && (
        <div
          aria-hidden="true"
          onClick={() => setOpen(false)}
          className="absolute inset-0 z-20 animate-fade bg-overlay @min-[46rem]:hidden"
        />
      )}
      <aside
        ref={drawer}
        id={id}
        aria-label={label}
        tabIndex={-1}
        onKeyDown={(event) => {
          // React passes on events of menus that were opened from here, which close by themselves.
          const isHere = event.target instanceof Node && drawer.current?.contains(event.target);
          if (event.key !== 'Escape' || !isOpen || !isHere) return;
          event.stopPropagation();
          setOpen(false);
        }}
        className={cn(
          'absolute inset-y-0 right-0 z-20 w-80 max-w-[90%] flex-col gap-3 overflow-y-auto border-l bg-background p-4 outline-none @min-[46rem]:static @min-[46rem]:flex @min-[46rem]:w-auto @min-[46rem]:max-w-none',
          isOpen ? 'flex' : 'hidden',
        )}
      >
        <div className="flex items-center justify-between @min-[46rem]:hidden">
          <h2 className="font-semibold text-base">{label}</h2>
          <IconButton label={t('close')} onClick={() => setOpen(false)}>
            <X />
          </IconButton>
        </div>
        {children}
      </aside>
    </>
  );
}

/** Opens the drawer, if there is one. Put it among the actions of the page's header. */
export function DetailRailToggle({ label }: { label: string }) {
  const rail = useContext(RailContext);
  if (!rail) return null;
  return (
    <IconButton
      label={label}
      size="lg"
      aria-expanded={rail.isOpen}
      aria-controls={rail.id}
      onClick={() => rail.setOpen(!rail.isOpen)}
      className="@min-[46rem]:hidden"
    >
      <PanelRight />
    </IconButton>
  );
}
