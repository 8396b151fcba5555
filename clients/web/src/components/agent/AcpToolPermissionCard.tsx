// The agent wants to use a tool. Without an answer in time it is denied.
import { Check, type LucideIcon, ShieldAlert, ShieldCheck, Timer, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Button, type ButtonProps } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import type { AcpPermissionRequest } from '@/lib/acp/acp-session.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { showDirectionMarks } from './direction-marks.ts';
import type { Respond } from './respond-to-agent.ts';

export const PERMISSION_TIMEOUT_SEC = 60;

/** The seconds that are left; calls back once when they are over. */
function useCountdown(requestId: string, onOver: () => void): number {
  const [seconds, setSeconds] = useState(PERMISSION_TIMEOUT_SEC);
  const whenOver = useRef(onOver);
  whenOver.current = onOver;
  // biome-ignore lint/correctness/useExhaustiveDependencies: every request has its own time
  useEffect(() => {
    let left = PERMISSION_TIMEOUT_SEC;
    setSeconds(left);
    const timer = setInterval(() => {
      left--;
      setSeconds(left);
      if (left > 0) return;
      clearInterval(timer);
      whenOver.current();
    }, 1000);
    return () => clearInterval(timer);
  }, [requestId]);
  return seconds;
}

/** Asks the agent to allow the tool for the rest of its session. */
const allowAlways = (tool: string) => ({
  updatedPermissions: [{ type: 'addRules', destination: 'session', rules: [{ tool, permission: 'allow' }] }],
});

export interface AcpToolPermissionCardProps {
  request: AcpPermissionRequest;
  onRespond: Respond;
}

export function AcpToolPermissionCard({ request, onRespond }: AcpToolPermissionCardProps) {
  const t = useTranslations('acp.permissionCard');
  const { requestId, toolName } = request;
  const description = showDirectionMarks(request.description);
  const seconds = useCountdown(requestId, () => void onRespond(requestId, false));
  return (
    <section
      aria-label={`${t('title')}: ${description}`}
      className="relative flex flex-col gap-2 rounded-md border border-warning/50 bg-background p-3 low:p-2 flat:flex-row flat:items-center flat:rounded-none flat:border-0 flat:px-2 flat:py-0.5 @max-[125px]:p-1 @max-[180px]:p-2 @max-[125px]:[&_button]:text-xs @max-[180px]:[&_button]:h-auto @max-[180px]:[&_button]:min-h-8 @max-[180px]:[&_button]:whitespace-normal @max-[180px]:[&_button]:px-1"
    >
      <div role="alert" className="flex min-w-0 flex-col gap-2 flat:flex-1">
        {/* A low pane has room for the question and its answers alone. */}
        <div className="flex items-center gap-2 pr-12 @max-[100px]:sr-only @max-[180px]:pr-0 low:sr-only">
          <ShieldAlert className="size-4 shrink-0 text-warning @max-[180px]:hidden" />
          <h3 className="min-w-0 flex-1 break-words font-medium">{t('title')}</h3>
        </div>
        <div className="min-w-0 low:pr-12 flat:pr-0">
          <p
            className="max-h-40 overflow-y-auto whitespace-pre-wrap break-words low:max-h-none flat:max-h-[min(40px,100cqh-6px)] [@container_(max-height:100px)]:max-h-[min(60px,100cqh-6px)]"
            title={description}
          >
            {description}
          </p>
          <p className="truncate font-mono text-muted-foreground text-xs flat:hidden">
            {showDirectionMarks(toolName)}
          </p>
        </div>
      </div>
      {/* Outside the alert: a screen reader would read it again each second. */}
      <span className="absolute top-3 right-3 flex h-5 items-center gap-1 text-muted-foreground text-xs tabular-nums flat:static @max-[180px]:static">
        <Timer className="size-3.5 tight:hidden @max-[180px]:hidden" />
        {seconds}s
      </span>
      {/* In sight while a long command scrolls in a low pane. Stacked where the pane is too narrow for a row. */}
      <div className="sticky -bottom-2 -my-1 flex flex-wrap gap-2 bg-background py-1 low:gap-1 low:[&_button]:h-7 flat:flex-nowrap flat:[&_button]:h-6 low:[&_button]:px-1.5 tight:[&_button]:px-1 @max-[280px]:not-low:flex-col @max-[280px]:not-low:flex-nowrap">
        <Answer
          icon={Check}
          variant="success"
          label={t('approve')}
          onClick={() => onRespond(requestId, true)}
        />
        <Answer
          hasIcon
          icon={ShieldCheck}
          variant="outline"
          className="border-success/60 text-success hover:bg-success/10 hover:text-success"
          label={t('alwaysAllow')}
          onClick={() => onRespond(requestId, true, allowAlways(toolName))}
        />
        <Answer
          icon={X}
          variant="destructive"
          label={t('deny')}
          onClick={() => onRespond(requestId, false)}
        />
      </div>
    </section>
  );
}

interface AnswerProps extends Pick<ButtonProps, 'variant' | 'className' | 'onClick'> {
  label: string;
  icon: LucideIcon;
  /** Shows the icon beside the label, where there is room for both. */
  hasIcon?: boolean;
}

/** In a pane that has no room for the label, the icon takes its place. */
function Answer({ label, icon: Icon, hasIcon = false, ...rest }: AnswerProps) {
  return (
    <Button size="sm" title={label} {...rest}>
      <Icon
        className={cn(
          '@min-[100px]:@max-[180px]:hidden @min-[100px]:low:hidden',
          !hasIcon && '@min-[100px]:hidden',
          'tight:block',
        )}
      />
      <span className="@max-[100px]:sr-only tight:sr-only">{label}</span>
    </Button>
  );
}
