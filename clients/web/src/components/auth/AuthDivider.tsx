// A rule across the column with a word on it, between two ways of doing the same.
export function AuthDivider({ text }: { text: string }) {
  return (
    <div className="my-6 flex items-center gap-3 text-muted-foreground text-xs uppercase tracking-wide">
      <span className="h-px flex-1 bg-border" />
      {text}
      <span className="h-px flex-1 bg-border" />
    </div>
  );
}
