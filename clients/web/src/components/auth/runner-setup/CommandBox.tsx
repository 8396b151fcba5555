// Terminal commands with a description. Their text can be selected.
export function CommandBox({ caption, command }: { caption: string; command: string }) {
  return (
    <div className="rounded-md bg-muted px-3 py-2">
      <p className="text-muted-foreground text-xs">{caption}</p>
      <pre className="mt-1 select-text whitespace-pre-wrap wrap-anywhere font-mono text-sm">{command}</pre>
    </div>
  );
}
