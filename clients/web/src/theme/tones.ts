// The colours with a meaning. Code for states chooses a tone; only this file defines how tones look.

export type Tone = 'neutral' | 'info' | 'success' | 'warning' | 'attention' | 'takeover' | 'destructive';

export interface ToneLook {
  readonly tone: Tone;
  /** For text and icons. */
  readonly color: string;
  /** The pale background of a tag or a bar, for text in `color`. The same on every surface, so that it stays readable. */
  readonly bgColor: string;
  readonly dotColor: string;
  /** The full colour as a background, with its text colour. */
  readonly fill: string;
}

export const TONES: Readonly<Record<Tone, ToneLook>> = {
  neutral: {
    tone: 'neutral',
    color: 'text-muted-foreground',
    bgColor: 'bg-tint-muted-foreground',
    dotColor: 'bg-muted-foreground',
    fill: 'bg-neutral-fill text-fill-foreground',
  },
  info: {
    tone: 'info',
    color: 'text-info',
    bgColor: 'bg-tint-info',
    dotColor: 'bg-info',
    fill: 'bg-info-fill text-fill-foreground',
  },
  success: {
    tone: 'success',
    color: 'text-success',
    bgColor: 'bg-tint-success',
    dotColor: 'bg-success',
    fill: 'bg-success-fill text-fill-foreground',
  },
  warning: {
    tone: 'warning',
    color: 'text-warning',
    bgColor: 'bg-tint-warning',
    dotColor: 'bg-warning',
    fill: 'bg-warning-fill text-fill-foreground',
  },
  /** The user has to act now. */
  attention: {
    tone: 'attention',
    color: 'text-attention',
    bgColor: 'bg-tint-attention',
    dotColor: 'bg-attention',
    fill: 'bg-attention-fill text-fill-foreground',
  },
  /** The user controls what an agent usually does. */
  takeover: {
    tone: 'takeover',
    color: 'text-takeover',
    bgColor: 'bg-tint-takeover',
    dotColor: 'bg-takeover',
    fill: 'bg-takeover-fill text-fill-foreground',
  },
  destructive: {
    tone: 'destructive',
    color: 'text-destructive',
    // By its variable, since `bg-destructive` is the background of buttons.
    bgColor: 'bg-tint-(color:--destructive)',
    dotColor: 'bg-(--destructive)',
    fill: 'bg-destructive text-destructive-foreground',
  },
};
