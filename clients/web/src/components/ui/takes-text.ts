// Whether an element uses the keys that are pressed in it, such as a text field: surrounding elements must ignore them.

export function takesText(place: EventTarget | null): boolean {
  return (
    place instanceof HTMLElement && (place.isContentEditable || place.matches('input, textarea, select'))
  );
}
