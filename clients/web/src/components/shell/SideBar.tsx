// The panel beside the activity bar: it collapses, and its right edge can be dragged.
import { PanelLeft, PanelLeftClose } from 'lucide-react';
import {
  type KeyboardEvent,
  type MouseEvent as ReactMouseEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useRef,
  useState,
} from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { clampSidebarWidth, MAX_SIDEBAR_WIDTH, MIN_SIDEBAR_WIDTH } from './sidebar-width.ts';

const KEY_STEP = 16;

export interface SideBarProps {
  children?: ReactNode;
  /** Stands at the right end of the header. */
  headerAction?: ReactNode;
  className?: string;
}

export function SideBar({ children, headerAction, className }: SideBarProps) {
  const t = useTranslations();
  const open = useIDEStore((state) => state.sidebarOpen);
  const width = useIDEStore((state) => state.sidebarWidth);
  const activity = useIDEStore((state) => state.activeActivity);
  const toggleSidebar = useIDEStore((state) => state.toggleSidebar);
  const cardRef = useRef<HTMLElement>(null);
  // Each of the two buttons goes when it is pressed; whoever pressed it by keyboard is then on the other one.
  const pressedByKey = useRef(false);
  useEffect(() => {
    pressedByKey.current = false;
  });
  const toggle = (event: ReactMouseEvent) => {
    pressedByKey.current = event.detail === 0;
    toggleSidebar();
  };

  if (!open) {
    return (
      <div className="relative -mr-2 w-0 shrink-0">
        {/* Over the free end of the activity bar's first row, so that it covers nothing of the page. */}
        <IconButton
          label="Expand sidebar"
          side="right"
          autoFocus={pressedByKey.current}
          onClick={toggle}
          className="absolute top-0.5 right-3 bg-chrome"
        >
          <PanelLeft />
        </IconButton>
      </div>
    );
  }

  const titleKey = `ide.activities.${activity}`;
  const title = t.has(titleKey) ? t(titleKey) : '';
  return (
    <aside
      ref={cardRef}
      style={{ width }}
      className={cn('relative flex shrink-0 flex-col rounded-md border bg-background', className)}
    >
      {activity !== 'settings' && (
        <header className="flex h-12 shrink-0 items-center gap-1 border-b px-2">
          <IconButton label={t('ide.sidebar.collapse')} autoFocus={pressedByKey.current} onClick={toggle}>
            <PanelLeftClose />
          </IconButton>
          <h2 className="min-w-0 flex-1 truncate font-semibold text-base">{title}</h2>
          {headerAction}
        </header>
      )}
      <div className="min-h-0 flex-1 overflow-y-auto">{children}</div>
      <ResizeGrip label={title} cardRef={cardRef} />
    </aside>
  );
}

/** `label` names what it resizes. */
function ResizeGrip({ label, cardRef }: { label: string; cardRef: RefObject<HTMLElement | null> }) {
  const width = useIDEStore((state) => state.sidebarWidth);
  const setWidth = useIDEStore((state) => state.setSidebarWidth);
  const [dragging, setDragging] = useState(false);

  useEffect(() => {
    if (!dragging) return;
    const follow = (event: MouseEvent) => {
      const left = cardRef.current?.getBoundingClientRect().left ?? 0;
      setWidth(clampSidebarWidth(event.clientX - left));
    };
    const end = () => setDragging(false);
    document.addEventListener('mousemove', follow);
    document.addEventListener('mouseup', end);
    return () => {
      document.removeEventListener('mousemove', follow);
      document.removeEventListener('mouseup', end);
    };
  }, [dragging, cardRef, setWidth]);

  const followKeys = (event: KeyboardEvent) => {
    const step = { ArrowLeft: -KEY_STEP, ArrowRight: KEY_STEP }[event.key];
    if (!step) return;
    event.preventDefault();
    setWidth(clampSidebarWidth(width + step));
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule cannot be dragged
    <div
      role="separator"
      aria-label={label}
      aria-orientation="vertical"
      aria-valuenow={width}
      aria-valuemin={MIN_SIDEBAR_WIDTH}
      aria-valuemax={MAX_SIDEBAR_WIDTH}
      tabIndex={0}
      onMouseDown={(event) => {
        event.preventDefault();
        setDragging(true);
      }}
      onKeyDown={followKeys}
      className={cn(
        '-right-0.5 focus-ring absolute inset-y-0 z-10 w-1 cursor-col-resize rounded-full hover:bg-ring/60',
        dragging && 'bg-ring/60',
      )}
    />
  );
}
