// What the user told the agent.

export function UserInstruction({ text }: { text: string }) {
  // A command such as `/clear` is set in monospace. Only the very first character counts: with a
  // space before the slash it's ordinary text.
  return (
    <div className="flex gap-2 py-1">
      <span aria-hidden className="select-none text-muted-foreground">
        &gt;
      </span>
      {text.startsWith('/') ? (
        <p className="min-w-0 whitespace-pre-wrap break-words font-mono text-info">{text}</p>
      ) : (
        <p className="min-w-0 whitespace-pre-wrap break-words text-muted-foreground">{text}</p>
      )}
    </div>
  );
}
