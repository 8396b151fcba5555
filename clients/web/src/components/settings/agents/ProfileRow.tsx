// One row of a list in which at most one entry is the default, with its actions.
import { Check, Pencil, Star } from 'lucide-react';
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { DeleteButton } from '@/components/ui/DeleteButton.tsx';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';

/**
 * Shows a named entry with its default tag and with buttons for the actions it was given. The
 * button that sets the default is there only while the row isn't the default, so a successful
 * press removes the very button that has the focus. A ref remembers the press until `isDefault`
 * changes, and a layout effect then repairs the focus.
 */
export interface ProfileRowProps {
  icon: ReactNode;
  name: string;
  isDefault: boolean;
  /** Under the name. */
  children?: ReactNode;
  /** Actions that are left out have no button. */
  onSetDefault?: () => void;
  onEdit?: () => void;
  onDelete?: () => void;
  deleting?: boolean;
  t: Translator;
}

export function ProfileRow({
  icon,
  name,
  isDefault,
  children,
  onSetDefault,
  onEdit,
  onDelete,
  deleting,
  t,
}: ProfileRowProps) {
  // The row can take the focus from code only: `tabIndex={-1}` allows that without adding a stop
  // for the Tab key.
  const row = useRef<HTMLLIElement>(null);
  // A ref, as nothing shown depends on it and setting it needs no render.
  const wasPressed = useRef(false);
  // The button that makes a row the default disappears then: its focus moves to the row.
  useLayoutEffect(() => {
    // Three conditions guard the move. A row that became the default without a press here leaves
    // the focus alone, and so does one whose user has gone on to another element: the browser
    // falls back to the body only if the focused button was removed.
    if (isDefault && wasPressed.current && document.activeElement === document.body) row.current?.focus();
    // Cleared on each change, so that one press moves the focus once at most.
    wasPressed.current = false;
  }, [isDefault]);
  return (
    <li
      ref={row}
      tabIndex={-1}
      aria-label={name}
      className="focus-ring-inset flex items-center gap-3 px-4 py-3 [&>svg]:size-4 [&>svg]:shrink-0 [&>svg]:text-muted-foreground"
    >
      {icon}
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <span className="min-w-0 break-words font-medium">{name}</span>
          {isDefault && (
            <StateTag tone="info" icon={<Star />}>
              {t('settings.agentCredentials.default')}
            </StateTag>
          )}
        </p>
        {children}
      </div>
      <div className="flex shrink-0 items-center gap-1">
        {!isDefault && onSetDefault && (
          <IconButton
            label={t('settings.agentCredentials.setAsDefault')}
            onClick={() => {
              // Set before the callback, so the press is known even if the owner updates
              // `isDefault` at once.
              wasPressed.current = true;
              onSetDefault();
            }}
          >
            <Check />
          </IconButton>
        )}
        {onEdit && (
          <IconButton label={t('common.edit')} onClick={onEdit}>
            <Pencil />
          </IconButton>
        )}
        {onDelete && <DeleteButton busy={deleting} onClick={onDelete} />}
      </div>
    </li>
  );
}
