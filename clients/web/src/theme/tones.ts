// The colours that mean something. What has a state names its tone; how that looks stands here alone.

export type Tone = 'neutral' | 'info' | 'success' | 'warning' | 'attention' | 'takeover' | 'destructive';

export interface ToneLook {
  readonly tone: Tone;
  /** Text, and glyphs beside it. */
  readonly color: string;
  /** The pale ground of a tag or a bar, for text in `color`. */
  readonly bgColor: string;
  readonly dotColor: string;
  /** The full colour with its text on it. */
  readonly fill: string;
}

export const TONES: Readonly<Record<Tone, ToneLook>> = {
  neutral: {
    tone: 'neutral',
    color: 'text-muted-foreground',
    bgColor: 'bg-muted-foreground/10',
    dotColor: 'bg-muted-foreground',
    fill: 'bg-neutral-fill text-fill-foreground',
  },
  info: {
    tone: 'info',
    color: 'text-info',
    bgColor: 'bg-info/10',
    dotColor: 'bg-info',
    fill: 'bg-info-fill text-fill-foreground',
  },
  success: {
    tone: 'success',
    color: 'text-success',
    bgColor: 'bg-success/10',
    dotColor: 'bg-success',
    fill: 'bg-success-fill text-fill-foreground',
  },
  warning: {
    tone: 'warning',
    color: 'text-warning',
    bgColor: 'bg-warning/10',
    dotColor: 'bg-warning',
    fill: 'bg-warning-fill text-fill-foreground',
  },
  /** Someone has to look now. */
  attention: {
    tone: 'attention',
    color: 'text-attention',
    bgColor: 'bg-attention/10',
    dotColor: 'bg-attention',
    fill: 'bg-attention-fill text-fill-foreground',
  },
  /** A person holds what an agent usually drives. */
  takeover: {
    tone: 'takeover',
    color: 'text-takeover',
    bgColor: 'bg-takeover/10',
    dotColor: 'bg-takeover',
    fill: 'bg-takeover-fill text-fill-foreground',
  },
  destructive: {
    tone: 'destructive',
    color: 'text-destructive',
    // By its variable: the name alone is the fill of a button.
    bgColor: 'bg-(--destructive)/10',
    dotColor: 'bg-(--destructive)',
    fill: 'bg-destructive text-destructive-foreground',
  },
};
