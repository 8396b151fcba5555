// Whether this is a touch screen.

export function isTouchPrimaryInput(): boolean {
  return typeof window !== 'undefined' && window.matchMedia('(pointer: coarse)').matches;
}
