// How the host's texts arrive: each is the comment in a function that does nothing. Stands alone, because its own text is
// handed to a worker.

export function deliveredText(delivered: () => void): string {
  return String(delivered).slice(7, -3); // "()=>{/*" and "*/}"
}
