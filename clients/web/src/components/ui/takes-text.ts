// Keys that are pressed in a text or a choice are meant for it, and for nothing around it.

export function takesText(place: EventTarget | null): boolean {
  return (
    place instanceof HTMLElement && (place.isContentEditable || place.matches('input, textarea, select'))
  );
}
