// Stands behind a text that is still being written.
export function StreamingCaret() {
  return (
    <span
      aria-hidden
      className="ml-0.5 inline-block h-3.5 w-[7px] animate-pulse rounded-[1px] bg-foreground align-text-bottom"
    />
  );
}
