// Whether people point with a finger here.

export function isTouchPrimaryInput(): boolean {
  return typeof window !== 'undefined' && window.matchMedia('(pointer: coarse)').matches;
}
