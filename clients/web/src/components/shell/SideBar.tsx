// The panel beside the activity bar: it collapses, and its right edge can be dragged.
import { PanelLeft, PanelLeftClose } from 'lucide-react';
import { type MouseEvent, type ReactNode, useEffect, useRef } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { EdgeGrip } from '@/components/ui/EdgeGrip.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useIDEStore } from '@/lib/layout/ide-store.ts';

const WIDTH_LIMITS = { min: 200, max: 400 };

export interface SideBarProps {
  children?: ReactNode;
  /** Shown at the right end of the header. */
  headerAction?: ReactNode;
  className?: string;
}

export function SideBar({ children, headerAction, className }: SideBarProps) {
  const t = useTranslations();
  const open = useIDEStore((state) => state.sidebarOpen);
  const width = useIDEStore((state) => state.sidebarWidth);
  const setWidth = useIDEStore((state) => state.setSidebarWidth);
  const activity = useIDEStore((state) => state.activeActivity);
  const toggleSidebar = useIDEStore((state) => state.toggleSidebar);
  // Each of the two buttons disappears when it is pressed. If that was done with the keyboard, the other one gets the focus;
  // after a click the focus stays where it was.
  const pressedByKey = useRef(false);
  useEffect(() => {
    pressedByKey.current = false;
  });
  const toggle = (event: MouseEvent) => {
    pressedByKey.current = event.detail === 0;
    toggleSidebar();
  };

  if (!open) {
    return (
      <div className="relative -mr-2 w-0 shrink-0">
        {/* Over the empty end of the activity bar's first row, so that it covers nothing of the page. */}
        <IconButton
          label={t('ide.sidebar.expand')}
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
      aria-label={title}
      style={{ width }}
      className={cn('relative isolate flex shrink-0 flex-col rounded-md border bg-background', className)}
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
      <EdgeGrip edge="right" label={title} size={width} limits={() => WIDTH_LIMITS} onResize={setWidth} />
    </aside>
  );
}
