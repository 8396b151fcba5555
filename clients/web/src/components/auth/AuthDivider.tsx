// A horizontal line with a word on it, between two alternatives such as two ways to sign in.
export function AuthDivider({ text }: { text: string }) {
  return (
    <div className="my-6 flex items-center gap-3 text-muted-foreground text-xs uppercase tracking-wide">
      <span className="h-px flex-1 bg-border" />
      {text}
      <span className="h-px flex-1 bg-border" />
    </div>
  );
}
