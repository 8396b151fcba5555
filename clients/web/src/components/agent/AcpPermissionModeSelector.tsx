// What the agent may do without asking, and the menu that changes it. Shows a new mode once the agent has taken it.
import { ChevronDown, Shield } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@/components/ui/DropdownMenu.tsx';
import { sendToAgent } from '@/lib/acp/acp-commands.ts';
import { useAcpSessionField } from '@/lib/acp/acp-session-store.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { modeTexts, offeredModes } from './permission-modes.ts';

/**
 * Shows the permission mode held in the pod's session configuration and offers the supported ones
 * in a menu. Both the button and the entries read from the session store, and no chosen mode is
 * kept here. Picking an entry only sends a set_permission_mode command to the agent, so the label
 * and the marked entry move when the configuration in the store changes, not on the click.
 */
export function AcpPermissionModeSelector({ podKey }: { podKey: string }) {
  const t = useTranslations('acp.modeSelector');
  const named = useTranslations('acp.promptInput');
  const { permissionMode, supportedPermissionModes } = useAcpSessionField(
    podKey,
    (session) => session.configuration,
  );
  const modes = offeredModes(supportedPermissionModes);
  // A mode that is not among the offered ones is shown with the texts for 'unknown', so the button
  // doesn't name a mode the menu lacks. The menu then has no marked entry either.
  const current = modeTexts(t, modes.includes(permissionMode) ? permissionMode : 'unknown');
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button
          variant="outline"
          title={current.description}
          aria-label={named('permissionMode', { mode: current.label })}
          className="h-9 gap-1.5 px-2 text-xs"
        >
          <Shield className="size-3.5 text-muted-foreground" />
          <span className="max-w-28 truncate @max-[180px]:hidden @min-[280px]:@max-xs:hidden low:hidden">
            {current.label}
          </span>
          <ChevronDown className="size-3.5 text-muted-foreground @max-[125px]:hidden" />
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent side="top" align="start" className="w-48">
        {modes.map((mode) => {
          const { label, description } = modeTexts(t, mode);
          // Compared with the mode from the store, not with the one shown on the button. Below,
          // false becomes undefined so that the other entries carry no aria-current attribute at
          // all.
          const isCurrent = mode === permissionMode;
          return (
            <DropdownMenuItem
              key={mode}
              aria-current={isCurrent || undefined}
              onSelect={() => void sendToAgent(podKey, { type: 'set_permission_mode', mode })}
              className={cn(
                'h-auto flex-col items-start gap-0 py-1.5',
                isCurrent && 'bg-primary/10 font-semibold',
              )}
            >
              {label}
              <span className="font-normal text-muted-foreground text-xs">{description}</span>
            </DropdownMenuItem>
          );
        })}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
