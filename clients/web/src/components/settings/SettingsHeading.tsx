// The heading of a settings page.

export function SettingsHeading({ title, description }: { title: string; description?: string }) {
  return (
    <header>
      <h1 className="font-semibold text-lg">{title}</h1>
      {description && <p className="text-muted-foreground">{description}</p>}
    </header>
  );
}
