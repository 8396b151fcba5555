// One kind of notification with its switch, and more options below it.
import type { ReactNode } from 'react';
import { Label } from '@/components/ui/Label.tsx';
import { Switch } from '@/components/ui/Switch.tsx';

/**
 * Renders a controlled row: `checked` comes from the parent, and a flip is only reported through
 * `onChange`. The `id` ties the label to the switch and, with "-description" added, the switch to
 * its explanation for screen readers, so it must be unique on the page.
 */
export interface NotificationPreferenceItemProps {
  id: string;
  label: string;
  description: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
  /** Before the switch. */
  mark?: ReactNode;
  children?: ReactNode;
}

export function NotificationPreferenceItem({
  id,
  label,
  description,
  checked,
  onChange,
  mark,
  children,
}: NotificationPreferenceItemProps) {
  return (
    <li className="px-4 py-3">
      <div className="flex items-center gap-4">
        <div className="min-w-0 flex-1">
          <Label htmlFor={id}>{label}</Label>
          <p id={`${id}-description`} className="mt-1 text-muted-foreground text-xs">
            {description}
          </p>
        </div>
        {mark}
        <Switch id={id} checked={checked} onCheckedChange={onChange} aria-describedby={`${id}-description`} />
      </div>
      {children}
    </li>
  );
}
