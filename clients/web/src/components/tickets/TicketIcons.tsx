// The icons of ticket statuses and priorities, in their colours.
import { cn } from '@/components/ui/class-names.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { TONES } from '@/theme/tones.ts';
import { type Look, lookOf, PRIORITIES, STATUSES } from './ticket-looks.ts';

const SIZES = { xs: 'size-3', sm: 'size-3.5', md: 'size-4', lg: 'size-5' };
export type TicketIconSize = keyof typeof SIZES;

interface GlyphProps {
  size?: TicketIconSize;
  className?: string;
}

interface LookGlyphProps extends GlyphProps {
  look: Look;
  /** Shown while the pointer is over it. Screen readers read the label beside the glyph. */
  tooltip?: string;
}

function Glyph({ look: { icon: Icon, tone }, size = 'sm', className, tooltip }: LookGlyphProps) {
  return (
    <Icon aria-hidden className={cn('shrink-0', SIZES[size], TONES[tone].color, className)}>
      {tooltip && <title>{tooltip}</title>}
    </Icon>
  );
}

export function TicketStatusIcon({ status, ...rest }: GlyphProps & { status: string }) {
  return <Glyph look={lookOf(STATUSES, status) ?? STATUSES.backlog!} {...rest} />;
}

/** Two priorities have the same glyph, and differ in its colour alone. */
export function PriorityIcon({ priority, ...rest }: GlyphProps & { priority: string }) {
  const t = useTranslations('tickets.priority');
  const look = lookOf(PRIORITIES, priority);
  return <Glyph look={look ?? PRIORITIES.none!} tooltip={look ? t(priority) : priority} {...rest} />;
}
