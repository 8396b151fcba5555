// The toast area at the window's top right. Screens raise a toast with `toast` of "sonner".
import type { CSSProperties } from 'react';
import { Toaster } from 'sonner';

/** A kind of toast is tinted with its state's colour, over the popover's own. */
function kind(name: string, colour: string): Record<string, string> {
  return {
    [`--${name}-bg`]: `color-mix(in srgb, var(${colour}) 10%, var(--popover))`,
    [`--${name}-border`]: `color-mix(in srgb, var(${colour}) 35%, var(--popover))`,
    [`--${name}-text`]: `var(${colour})`,
  };
}

const style = {
  fontFamily: 'inherit',
  '--width': '320px',
  '--border-radius': '6px',
  '--normal-bg': 'var(--popover)',
  '--normal-border': 'var(--border)',
  '--normal-text': 'var(--foreground)',
  ...kind('success', '--success'),
  ...kind('error', '--destructive'),
  ...kind('warning', '--warning'),
  ...kind('info', '--info'),
} as CSSProperties;

/** As low as their text allows: they lie over the buttons of whatever is at the top right. */
const toastOptions = { style: { padding: '8px 12px' } };

export function Toasts() {
  return (
    <Toaster
      position="top-right"
      richColors
      closeButton
      offset={12}
      gap={8}
      style={style}
      toastOptions={toastOptions}
    />
  );
}
